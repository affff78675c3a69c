/*
 * Draws pictures, whole or in part, as textured quads. The calls narrow down to an image, a target
 * and a source in the image's display units; both rectangles are cut to the drawing area before
 * mirroring or turning is pushed. An image with cells is put together from parts that may lie in
 * other images, one without them is a single quad. Both ways end in the same quad code, which
 * fills the shared `shape`, submits it and then draws the image's queued labels and nodes on top.
 * Transforms, clips and styles last as long as their guards, so these must stay named locals.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "library/device/pointer/InputEvents.h"
#include "library/foundation/maths/Geometry2D.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/textboxes/BalloonLabel.h"

namespace vorel {

/// The first of the cells in a row or column that a source touches, and the one after the last. A source that
/// rounding has moved a little over an edge doesn't touch the neighbour.
static std::pair<int32_t, int32_t> FindCells(float start, float length, int32_t cellSide, int32_t count) {
    // A fraction of a cell, not a length. With cells of 64, a start at 63.97 gives 0.9995, with
    // the rounding 1.0005, so cell 1 is the first. An end at 128.03 gives 2.0005, less the
    // rounding 1.9995, so the end is 2 and cell 2 stays out.
    constexpr float Rounding = 0.001f;
    const auto side = static_cast<float>(cellSide);
    const int32_t first = TruncateToInt(std::floor(start / side + Rounding));
    const int32_t end = TruncateToInt(std::ceil((start + length) / side - Rounding));
    // A source wholly outside the cells gives a first that isn't below the end, so a loop from one
    // to the other does nothing.
    return {std::max(first, 0), std::min(end, count)};
}

/// How wide and high a pixel of the target is on a turned picture. 0: its edges are upright.
static FloatVector2 GetTurnedPixel(const Matrix3x3& matrix, const FloatRect& picture) {
    const auto& values = matrix.GetValues();
    const FloatVector2 right = {values[0], values[1]}, down = {values[3], values[4]};
    const float area = std::abs(right.x * down.y - right.y * down.x);
    const bool isUpright = IsUpright({right.x * picture.width, right.y * picture.width}) &&
                           IsUpright({down.x * picture.height, down.y * picture.height});
    // Written as a negation so that NaN is caught too. A matrix that flattens the picture has no
    // area and would divide by zero below.
    if (isUpright || !(area > 0)) return {};
    // These are the row lengths of the inverse matrix: how far one pixel reaches in the picture's
    // own units. Turned by 30 degrees and doubled in size, both vectors are 2 long and the area is
    // 4, so a pixel is 0.5 wide and high.
    return {std::hypot(down.x, down.y) / area, std::hypot(right.x, right.y) / area};
}

/// Keeps what lies inside the area, across or down, of a target and of the source that it shows. An area that
/// isn't a number is endless. False: nothing is left.
static bool CutToArea(float areaStart, float areaLength, bool isMirrored, float& start, float& length,
                      float& sourceStart, float& sourceLength) {
    if (std::isnan(areaStart + areaLength)) return true;
    const float before = std::max(areaStart - start, 0.0f);
    const float after = std::max(start + length - (areaStart + areaLength), 0.0f);
    // Also false for a length of zero or NaN, which keeps the division below sound.
    if (!(before + after < length)) return false;

    // Example: a target from 10, 100 long, shows 50 of the source, and the area runs from 30 to
    // 80. Then 20 goes before and 30 after, at a scale of 0.5: the source loses 25 and the target
    // becomes 50 long from 30. The source start moves by 10, or by 15 if mirrored, as its far end
    // is then seen first.
    const float scale = sourceLength / length;
    sourceStart += (isMirrored ? after : before) * scale;
    sourceLength -= (before + after) * scale;
    start += before;
    length -= before + after;
    return true;
}

/// So that what was drawn into the image can be touched where the image is seen.
static void AddTouchRegions(const ImageTexture& image, const FloatRect& target, const FloatRect& source) {
    for (const auto& [owner, region] : image.touchRegions) {
        // The image doesn't keep the view alive, so the view may be gone by now. A region that is
        // already active there isn't added again.
        const Ref<InputEvents> view = owner.lock();
        if (view && !view->HasActiveRegionKey(*region))
            view->AddExistingRegion(
                *region, TruncateToInt(target.x - source.x), TruncateToInt(target.y - source.y));
    }
}

// A missing image goes on with an empty source, so that DrawRegionScaled reports it in one place.
void Graphics2D::DrawImage(const Ref<ImageTexture>& image, float x, float y) {
    if (image) image->PrepareForDraw();  // before that its size may not be known
    DrawRegion(
        image, x, y, image ? IntRect{0, 0, image->GetDisplayWidth(), image->GetDisplayHeight()} : IntRect());
}

// The target takes the size of the source, so one display unit covers one drawing unit before
// transforms.
void Graphics2D::DrawRegion(const Ref<ImageTexture>& image, float x, float y, const IntRect& source) {
    DrawRegionScaled(
        image, {x, y, static_cast<float>(source.width), static_cast<float>(source.height)}, source);
}

void Graphics2D::DrawRegionScaled(const Ref<ImageTexture>& image, const FloatRect& target,
                                  const IntRect& source) {
    if (image)
        DrawImageCore(*image, target, source.ToFloatRect());
    else
        DebugLog::Log(u"there is no picture to draw", *this);
}

// Target and source are taken by value because the cut below changes them.
void Graphics2D::DrawImageCore(ImageTexture& image, FloatRect target, FloatRect source) {
    // Under a transform the target can't be compared with the region as it stands, so this
    // shortcut is left out then.
    if (region.value && !HasTransform() && !Geometry2D::RectsTouch(target, region.value)) return;

    const ProfileGuard sample(u"draw picture");
    // Kept from before the cut: the parts of a frame are looked up by its full rectangle, and
    // their places count from its corner.
    const FloatRect frame = source;
    if (const FloatRect& area = drawArea.value) {
        // Below 4 the value is two flags: 1 mirrors across, 2 mirrors down, 3 does both. From 4 on
        // it stands for a quarter turn and mirrors nothing.
        const int32_t mirror = imageTransform < 4 ? imageTransform : 0;
        if (!CutToArea(area.x, area.width, mirror & 1, target.x, target.width, source.x, source.width) ||
            !CutToArea(area.y, area.height, mirror & 2, target.y, target.height, source.y, source.height))
            return;
    }
    // Must follow the cut, since the pivot is the middle of what is left of the target. The cut
    // has already allowed for mirroring by taking from the opposite end of the source.
    const DrawingGuard turned = PushImageTransform(target);
    image.PrepareForDraw();
    const ImageCells* const cells = image.GetCells();
    if (!cells) return DrawImageQuad(image, target, source);

    const DrawingGuard place = PushLocalTransform(target.x, target.y);  // so that the parts stay joined
    if (!cells->IsGrid())
        return DrawParts(image, cells->GetFrameParts(frame.ToIntRect()), {frame.x, frame.y}, target, source);

    // Cells are measured in pixels, the source in display units. An image 100 pixels wide and
    // shown as 50 has a scale of 2, so a source from 10, 20 wide, becomes 20 to 60. With cells of
    // 32 that touches columns 0 and 1.
    const IntPair pixels = image.GetPixelSize();
    const float scaleX = static_cast<float>(pixels.x) / static_cast<float>(image.GetDisplayWidth());
    const float scaleY = static_cast<float>(pixels.y) / static_cast<float>(image.GetDisplayHeight());
    const FloatRect scaled = {
        source.x * scaleX, source.y * scaleY, source.width * scaleX, source.height * scaleY};
    const auto [left, right] = FindCells(scaled.x, scaled.width, cells->GetCellWidth(), cells->GetColumns());
    const auto [top, bottom] = FindCells(scaled.y, scaled.height, cells->GetCellHeight(), cells->GetRows());
    // The cells share one target and one source; DrawParts works out which piece of them a cell
    // fills.
    for (int32_t row = top; row < bottom; ++row)
        for (int32_t column = left; column < right; ++column)
            DrawParts(image,
                      cells->GetCellParts(column, row),
                      {static_cast<float>(column * cells->GetCellWidth()),
                       static_cast<float>(row * cells->GetCellHeight())},
                      target,
                      scaled);
}

DrawingGuard Graphics2D::PushImageTransform(const FloatRect& target) {
    if (imageTransform == 0) return {};
    // The pivot is half the size, without the target's own x and y.
    const float x = target.width * 0.5f, y = target.height * 0.5f;
    if (imageTransform >= 4) return PushTransform(Matrix3x3::Rotation(-90, x, y));
    return PushTransform(
        Matrix3x3::ScalingAbout(imageTransform & 1 ? -1 : 1, imageTransform & 2 ? -1 : 1, x, y));
}

/// Draws what the source shows of a cell or frame whose corner lies at `origin`.
void Graphics2D::DrawParts(ImageTexture& image, std::span<const ImagePart> parts, FloatVector2 origin,
                           const FloatRect& target, const FloatRect& source) {
    // Target units for one unit of the source. The source must not be empty here.
    const float scaleX = target.width / source.width, scaleY = target.height / source.height;
    for (const ImagePart& part : parts) {
        const Ref<ImageTexture> from = image.GetPartImage(part.image);
        if (!from) continue;

        // The part's corner in the same coordinates as the source, so that the two can be
        // intersected.
        const float x = origin.x + static_cast<float>(part.dx), y = origin.y + static_cast<float>(part.dy);
        // The overlap of part and source. With a source from 20 to 60 and a part from 32 to 64,
        // left is 32 and width 28. On a target 20 wide the scale is 0.5, so the piece starts 6
        // from its left edge and is 14 wide. Without an overlap the width or height isn't
        // positive.
        const float left = std::max(x, source.x), top = std::max(y, source.y);
        const float width = std::min(x + static_cast<float>(part.source.width), source.Right()) - left;
        const float height = std::min(y + static_cast<float>(part.source.height), source.Bottom()) - top;
        if (width <= 0 || height <= 0) continue;
        DrawImageQuad(*from,
                      {target.x + (left - source.x) * scaleX,
                       target.y + (top - source.y) * scaleY,
                       width * scaleX,
                       height * scaleY},
                      {static_cast<float>(part.source.x) + left - x,
                       static_cast<float>(part.source.y) + top - y,
                       width,
                       height});
    }
}

void Graphics2D::DrawImageQuad(ImageTexture& image, const FloatRect& target, const FloatRect& source) {
    // The margins below are divided by the target's width and height.
    if (!image.PrepareForDraw() || target.width == 0 || target.height == 0) return;
    // While a layer is set, no touch regions are passed on from here.
    if (!layer) AddTouchRegions(image, target, source);

    const FloatVector2 scale = image.GetTexelsPerUnit();
    // From display units to texels, counted from the image's own corner and kept inside it.
    const float left = std::max(source.x * scale.x, 0.0f);
    const float top = std::max(source.y * scale.y, 0.0f);
    const float right = std::min(source.Right() * scale.x, static_cast<float>(image.GetWidth()));
    const float bottom = std::min(source.Bottom() * scale.y, static_cast<float>(image.GetHeight()));
    // The negation turns away NaN as well as an empty source.
    if (!(left < right && top < bottom)) return;

    // The image may be just a piece of its texture. The quad needs places in the texture, so this
    // corner is added to them.
    const engine::Box area = image.GetArea();
    const auto areaLeft = static_cast<float>(area.left), areaTop = static_cast<float>(area.top);

    float x = target.x, y = target.y;
    const Matrix3x3 matrix = GetTransformAt(x, y);
    // The picture isn't stretched with the margin: its outermost texels fill that. A turned one fades out
    // there, and needs a pixel
    const FloatVector2 pixel = GetTurnedPixel(matrix, target);
    const bool isTurned = pixel.x > 0;
    const float marginX = isTurned ? pixel.x : lineOffset.value * 0.5f;
    const float marginY = isTurned ? pixel.y : lineOffset.value * 0.5f;
    // The margin in texels, at the same rate as the picture, so that the picture neither moves nor
    // grows. A target 100 wide showing 50 texels with a margin of 0.5 gets 0.25 texels a side: the
    // quad is 101 wide and spans 50.5.
    const float marginU = marginX * (right - left) / target.width;
    const float marginV = marginY * (bottom - top) / target.height;
    shape.AddQuadFromCorners(
        matrix.TransformCorners(
            {x - marginX, y - marginY, target.width + 2 * marginX, target.height + 2 * marginY}),
        {areaLeft + left - marginU,
         areaTop + top - marginV,
         right - left + 2 * marginU,
         bottom - top + 2 * marginV});

    // Rounding must not let in the next texel
    const auto floorTexel = [](float texel) { return TruncateToInt(texel + 0.01f); };
    // Texels covered in part still count, but a hair's breadth doesn't: 20.005 gives 20, while
    // 20.4 gives 21. Likewise 9.995 is floored to 10.
    const auto ceilTexel = [](float texel) { return TruncateToInt(std::ceil(texel - 0.01f)); };
    // These bounds count from the image's corner, unlike the quad's, because DrawPicture adds the
    // area itself.
    DrawPicture(image, {floorTexel(left), floorTexel(top), ceilTexel(right), ceilTexel(bottom)}, isTurned);
    if (GameConfig::CountDrawStatistics)
        GameConfig::PicturePixelsDrawn += TruncateToInt((right - left) * (bottom - top));

    if (!image.queuedLabels.empty() || !image.queuedNodes.empty()) DrawQueuedLabels(image, target, source);
}

// Submits what the caller has already put into `shape`. The source counts from the image's corner
// and is moved to its place in the texture here.
void Graphics2D::DrawPicture(ImageTexture& image, const engine::Box& source, bool fadesOut) {
    const engine::Box area = image.GetArea();
    DrawPrimitive(shape,
                  {.texture = image.GetTexture(),
                   .target = image.GetTarget(),
                   .source = {area.left + source.left,
                              area.top + source.top,
                              area.left + source.right,
                              area.top + source.bottom},
                   .fadesOut = fadesOut,
                   .quality = quality},
                  &image);

    // Called outside the condition on purpose: the image has to be marked even when nothing is
    // counted.
    const bool isFirst = image.MarkDrawn();
    if (GameConfig::CountDrawStatistics) {
        ++GameConfig::PicturesDrawn;
        if (isFirst) GameConfig::PicturePixelsInUse += image.GetWidth() * image.GetHeight();
    }
    if (IsImmediate() && DebugLog::IsCountingEvents()) DebugLog::CountNamedEvent(image.GetName(), 1);
}

/// They are drawn anew, in the size at which the picture is seen, so that they stay sharp.
void Graphics2D::DrawQueuedLabels(const ImageTexture& image, const FloatRect& target,
                                  const FloatRect& source) {
    // One factor for both directions keeps letters in proportion. A source of 100 by 100 on a
    // target of 200 by 100 gives 1, not 2.
    const float scale = std::min(target.width / source.width, target.height / source.height);
    float x = target.x, y = target.y;
    const DrawingGuard place = PushLocalTransform(x, y);
    const DrawingGuard cut = ClipRect(x, y, target.width, target.height);
    // The loop sets a colour for each label; this gives the caller's back at the end.
    const ColorGuard oldColor(*this);
    for (const QueuedLabel& label : image.queuedLabels) {
        const DrawingGuard font = PushTextStyle(label.style);
        // A label queued at a scale of 0.5 in a picture seen at double size is drawn at 1.
        const float growth = label.scale * scale;
        const DrawingGuard grown = PushTransform(Matrix3x3::ScalingAbout(growth, growth));
        SetColor(label.color);
        DrawLetters(label.text.View(),
                    x + (label.x - source.x) * scale,
                    y + (label.y - source.y) * scale,
                    label.anchor);
    }
    for (const QueuedNode& node : image.queuedNodes) {
        // Set before the growth is pushed, because the clip is already multiplied by the scale.
        // The guards of one node end before the next, so clips don't add up.
        const DrawingGuard visible = ClipRect(x + (node.clip.x - source.x) * scale,
                                              y + (node.clip.y - source.y) * scale,
                                              node.clip.width * scale,
                                              node.clip.height * scale);
        const float growth = node.scale * scale;
        const DrawingGuard grown = PushTransform(Matrix3x3::ScalingAbout(growth, growth));
        float nodeX = x + (node.x - source.x) * scale, nodeY = y + (node.y - source.y) * scale;
        const DrawingGuard origin = PushLocalTransform(nodeX, nodeY);
        node.node->Draw(*this, nodeX, nodeY);
    }
}

}  // namespace vorel
