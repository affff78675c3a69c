/*
 * Draws poses with the pictures of an image set. The methods that draw at the current time
 * register the animation and then call their counterparts that take a time. DrawAtTime wraps the
 * time and passes the animation's own images to DrawWithImages, which samples one track or all of
 * them and gives each part to DrawPart. Transforms and blending are held by guards, so they end
 * with the scope that pushed them.
 */
#include <algorithm>
#include <string>

#include "library/foundation/maths/Matrix3x3.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/Numbers.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {

namespace {

DrawingGuard PushBlend(Graphics2D& g, const AnimationPart& part) {
    // The empty guard leaves the blending that is already set in force.
    if (part.blend == 0) return {};
    const BlendState& outer = g.GetBlend();
    int32_t alpha = part.color.A();
    // Under an outer blending of mode 0 the two alphas multiply: 128 and 128 give 64. In other
    // modes the part's own alpha is used as it is.
    if (outer.mode == 0) alpha = std::min(255, outer.alpha * alpha / 255);
    // Blending 1 is opacity alone; 2 and 3 become the modes 1 and 2.
    return part.blend == 1 ? g.PushOpacity(alpha) : g.PushBlend(part.blend - 1, alpha, 255);
}

}  // namespace

Ref<ImageTexture> KeyframeSpriteAnimation::GetCellImage(const ImageSet& images, int32_t index) const {
    // Negative kinds are shapes and markers, so they give null without a log entry.
    if (index < 0) return nullptr;
    // Replacements come first and may have an index beyond the end of the list.
    if (const auto found = images.replacements.find(index); found != images.replacements.end())
        return found->second;
    if (static_cast<size_t>(index) < images.images.size()) return images.images[static_cast<size_t>(index)];
    DebugLog::Log(Text::FromUtf8("\"" + name.ToUtf8() + "\" shows picture " + std::to_string(index) + " of " +
                                 std::to_string(images.images.size())),
                  *this);
    return nullptr;
}

Ref<ImageTexture> KeyframeSpriteAnimation::GetPackImage(int32_t index) const {
    return GetCellImage(*packImages, index);
}

ColorArgb KeyframeSpriteAnimation::PixelAt(int32_t time, AnimationTrack track, int32_t dx, int32_t dy) const {
    const auto part = SampleTrack(time, track);
    const Ref<ImageTexture> image = part ? GetPackImage(part->kind) : nullptr;
    if (!image) return {};
    image->EnsureLoaded();
    const FloatVector2 texels = image->GetTexelsPerUnit();
    // Converts from units to texels: at 2 texels per unit, a source of 10 and a dx of 3 give texel
    // 26.
    return image->GetPixelColor(TruncateToInt(static_cast<float>(part->sourceX + dx) * texels.x),
                                TruncateToInt(static_cast<float>(part->sourceY + dy) * texels.y));
}

void KeyframeSpriteAnimation::DrawPart(Graphics2D& g, float x, float y, const ImageSet& images,
                                       const AnimationPart& part) const {
    if (!part.IsVisible()) return;
    // Under a transform the part's place turns and grows with the figure; the figure's own doesn't.
    const DrawingGuard figure = g.PushLocalTransform(x, y);
    // Added only after the transform was placed at the bare (x, y), so that the offset is subject
    // to it.
    x += static_cast<float>(part.x) + drawOffset.x;
    y += static_cast<float>(part.y) + drawOffset.y;
    const auto width = static_cast<float>(part.width), height = static_cast<float>(part.height);
    const DrawingGuard blend = PushBlend(g, part);
    if (part.kind >= 0) {
        const int32_t flips = (part.flipX ? 1 : 0) | (part.flipY ? 2 : 0);
        // Bit 1 flips across and bit 2 flips down, so both make 3. A flip replaces the transform
        // set on `g` instead of combining with it; without one that transform stays.
        const ScopedValue mirror(g.imageTransform, flips != 0 ? flips : g.imageTransform);
        g.DrawRegion(GetCellImage(images, part.kind), x, y, part.GetSource());
        return;
    }
    // The alpha comes in through PushBlend alone, so a shape with blending 0 is drawn opaque
    // whatever its alpha.
    g.SetColor(part.GetOpaqueColor());
    if (part.kind == AnimationPart::Box) g.FillRect(x, y, width, height);
    if (part.kind == AnimationPart::Frame) g.StrokeRect(x, y, width, height);
    if (part.kind == AnimationPart::Line) g.DrawLine(x, y, x + width, y + height, 1);
}

void KeyframeSpriteAnimation::DrawWithImages(Graphics2D& g, float x, float y, const ImageSet& images,
                                             int32_t time, AnimationTrack track) const {
    // Without this, asking for a single track of an animation that isn't loaded would raise an
    // IndexError.
    if (GetPeriod() == 0) return;
    if (track != AnimationTrack::All) {
        if (const auto part = SampleTrack(time, track)) DrawPart(g, x, y, images, *part);
        return;
    }
    for (const std::optional<AnimationPart>& part : SampleAllTracks(time))
        if (part) DrawPart(g, x, y, images, *part);
}

void KeyframeSpriteAnimation::DrawWithImagesNow(Graphics2D& g, float x, float y, const ImageSet& images,
                                                AnimationTrack track) {
    // Must come before `currentTime` is read, as registering may set it back to 0.
    RegisterForAutoAdvance();
    DrawWithImages(g, x, y, images, currentTime, track);
}

void KeyframeSpriteAnimation::Draw(Graphics2D& g, float x, float y) {
    DrawWithImagesNow(g, x, y, *packImages);
}

void KeyframeSpriteAnimation::DrawAtTime(Graphics2D& g, float x, float y, int32_t time,
                                         AnimationTrack track) const {
    DrawWithImages(g, x, y, *packImages, WrapTime(time), track);
}

FloatVector2 KeyframeSpriteAnimation::AnchorOffset(float x, float y, int32_t time, int32_t anchor) const {
    const FloatRect box = GetFrameBounds(time).ToFloatRect();
    // Takes off the box's corner only along an axis that the anchor names; along the other, the
    // origin stays at the given place. For a box from x = -10, anchored by its left edge at 100,
    // the origin goes to 110.
    if (anchor & Anchor::HorizontalMask) x -= box.x;
    if (anchor & Anchor::VerticalMask) y -= box.y;
    return Graphics2D::AnchorOffset(x, y, box.width, box.height, anchor);
}

void KeyframeSpriteAnimation::DrawAnchored(Graphics2D& g, float x, float y, int32_t anchor) {
    RegisterForAutoAdvance();
    DrawAnchoredAtTime(g, x, y, currentTime, anchor);
}

void KeyframeSpriteAnimation::DrawAnchoredAtTime(Graphics2D& g, float x, float y, int32_t time,
                                                 int32_t anchor, AnimationTrack track) const {
    if (GetPeriod() == 0) return;
    if (anchor == 0) return DrawAtTime(g, x, y, time, track);
    const DrawingGuard figure = g.PushLocalTransform(x, y);
    // The draw offset is taken off because DrawPart adds it again, so an anchored figure isn't
    // shifted: 100 - 5 + 5. The time is wrapped because looking up the box of a frame outside the
    // cycle raises an error.
    const FloatVector2 origin = AnchorOffset(x - drawOffset.x, y - drawOffset.y, WrapTime(time), anchor);
    DrawAtTime(g, origin.x, origin.y, time, track);
}

}  // namespace vorel
