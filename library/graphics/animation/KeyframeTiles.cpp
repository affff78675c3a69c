/*
 * Draws one animation part over a rectangle by tiling, stretching or extending it, and on top of
 * that builds bars from three pieces and boxes from nine. DrawPartInRect samples the part and
 * walks the area in rows and columns, asking GetStep how far each step reaches and what it shows.
 * Pieces hides whether the pieces are tracks or frames and turns the axes for upright bars, so
 * that one DrawBar serves them all, and DrawBox reuses it for its top and bottom edges. Each
 * public bar or box method makes a Pieces for that one call, so no state stays behind.
 */
#include <algorithm>
#include <optional>
#include <utility>

#include "library/foundation/maths/Matrix3x3.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

namespace {

/// One step along an axis of the area to fill.
struct Step {
    // The loops in DrawPartInRect advance by this, so it has to be above zero or they would not
    // end.
    int32_t length;
    int32_t source, sourceLength;  // what of the part is shown there
};

Step GetStep(Fit fit, int32_t offset, int32_t length, int32_t size) {
    // The caller keeps offset below length and size above zero, so both values are at least 1.
    const int32_t left = length - offset, tile = std::min(left, size);
    switch (fit) {
        case Fit::Tile:
            // An area of 25 over a part of 10 takes steps of 10, 10 and 5. The last shows the
            // first 5 pixels of the part at their own scale.
            return {tile, 0, tile};
        case Fit::Stretch:
            return {left, 0, size};
        case Fit::Extend:
            // Only the first step shows the part itself. With 25 over 10, the second starts at 10
            // and spreads the last pixel, source 9, over the remaining 15.
            if (offset > 0) return {left, size - 1, 1};
            return {tile, 0, tile};
        case Fit::Single:
        case Fit::Percent:
            break;
    }
    // Takes all that is left at once, so the loop ends after this step.
    return {left, 0, tile};
}

int32_t GetLength(Fit fit, int32_t length, int32_t size) {
    // With any fit, -1 asks for the part's own size. A computed length must therefore not come out
    // as -1 by accident.
    if (length == -1) return size;
    // The division drops the fraction: 150 percent of 25 is 37.
    return fit == Fit::Percent ? length * size / 100 : length;
}

/// The pieces of a bar or a box: neighbouring tracks at one time, or neighbouring frames. Everything is
/// reckoned along and across; for an upright bar, that is down and to the right.
class Pieces {
public:
    // The kind of pieces is told by `first` alone: AnimationTrack::All passed here would make them
    // frames.
    Pieces(const KeyframeSpriteAnimation& animation, int32_t time, AnimationTrack first)
        : animation(animation), time(time), first(first) {}
    // AnimationTrack::All marks the pieces as frames, and `time` is then the frame of piece 0.
    Pieces(const KeyframeSpriteAnimation& animation, int32_t firstFrame)
        : animation(animation), time(firstFrame), first(AnimationTrack::All) {}

    Pieces Upright() const {
        Pieces pieces = *this;
        pieces.isUpright = true;
        return pieces;
    }
    // Gives a copy whose piece 0 is the given piece of this one. A frame may run past the end
    // here, since TimeOf wraps it on use.
    Pieces From(int32_t piece) const {
        Pieces pieces = *this;
        (AreFrames() ? pieces.time : pieces.first.index) += piece;
        return pieces;
    }

    // For an upright bar the result is turned: x and width lie along the bar, y and height across
    // it. Code that uses it must turn back before it draws.
    IntRect GetBox(int32_t piece) const {
        const IntRect box =
            AreFrames() ? animation.GetFrameBounds(TimeOf(piece)) : animation.GetPartBox(time, first + piece);
        return isUpright ? IntRect{box.y, box.x, box.height, box.width} : box;
    }
    void Fill(Graphics2D& g, float along, float across, int32_t length, int32_t thickness, int32_t piece,
              Fit fitAlong = Fit::Tile, Fit fitAcross = Fit::Tile) const {
        // Back from along and across to x and y. The fits have to turn too, or an upright bar
        // would be stretched along its length instead of its thickness.
        if (isUpright) {
            std::swap(along, across);
            std::swap(length, thickness);
            std::swap(fitAlong, fitAcross);
        }
        // DrawPartInRect adds the part's own offset to the place, so callers that want the part to
        // start exactly there subtract it first. Of a frame, only track 0 is used to fill.
        animation.DrawPartInRect(g,
                                 along,
                                 across,
                                 length,
                                 thickness,
                                 TimeOf(piece),
                                 AreFrames() ? AnimationTrack(0) : first + piece,
                                 fitAlong,
                                 fitAcross);
    }

    /// Without a thickness the pieces keep their own.
    void DrawBar(Graphics2D& g, float along, float across, int32_t length,
                 std::optional<int32_t> thickness = std::nullopt) const;
    // Pieces run row by row: 0 to 2 are the top edge, 3 to 5 the middle, 6 to 8 the bottom edge.
    void DrawBox(Graphics2D& g, float x, float y, int32_t width, int32_t height) const;

private:
    void DrawCap(Graphics2D& g, float along, float across, std::optional<int32_t> thickness,
                 int32_t piece) const;

    bool AreFrames() const { return first == AnimationTrack::All; }
    int32_t TimeOf(int32_t piece) const { return AreFrames() ? animation.WrapTime(time + piece) : time; }

    // Only a reference, so the animation has to outlive the pieces.
    const KeyframeSpriteAnimation& animation;
    int32_t time;
    AnimationTrack first;
    bool isUpright = false;
};

// Draws an end piece in its own length, with its box starting at the given place. A thickness
// changes only its size across.
void Pieces::DrawCap(Graphics2D& g, float along, float across, std::optional<int32_t> thickness,
                     int32_t piece) const {
    const IntRect box = GetBox(piece);
    // Drawing adds the piece's offset again, so it comes off here: a box at -8 that shall appear
    // at 0 is drawn at 8.
    along -= box.x;
    across -= box.y;
    // A track is a single part, which DrawPartInRect can stretch by itself; -1 keeps its length. A
    // frame is drawn whole and needs the transform below.
    if (thickness && !AreFrames()) {
        Fill(g, along, across, -1, *thickness, piece, Fit::Stretch, Fit::Stretch);
        return;
    }
    float x = isUpright ? across : along, y = isUpright ? along : across;
    // For frames `first` is still AnimationTrack::All and is passed on as it is; for tracks it
    // picks the one piece.
    if (!thickness) {
        animation.DrawAtTime(g, x, y, TimeOf(piece), AreFrames() ? first : first + piece);
        return;
    }
    // The height is the divisor below.
    if (box.height <= 0) return;
    // A thickness of 30 over a box of 20 gives 1.5. The box is already turned, so for an upright
    // bar this is its width on the target, and the factor goes to x.
    const float factor = static_cast<float>(*thickness) / box.height;
    const float left = isUpright ? box.y : box.x, top = isUpright ? box.x : box.y;
    const DrawingGuard scale = g.PushTransform(isUpright ? Matrix3x3::ScalingAbout(factor, 1, left, top)
                                                         : Matrix3x3::ScalingAbout(1, factor, left, top));
    const DrawingGuard cap = g.PushLocalTransform(x, y);
    animation.DrawAtTime(g, x, y, TimeOf(piece));
}

void Pieces::DrawBar(Graphics2D& g, float along, float across, int32_t length,
                     std::optional<int32_t> thickness) const {
    const DrawingGuard whole =
        isUpright ? g.PushLocalTransform(across, along) : g.PushLocalTransform(along, across);
    const IntRect start = GetBox(0), middle = GetBox(1), end = GetBox(2);
    // A start piece that begins before the origin tells that the caps stand outside. Then `length`
    // is only the stretch between them; otherwise it includes both caps and is raised to at least
    // their sum.
    const bool capsOutside = start.x < 0;
    if (!capsOutside) length = std::max(length, start.width + end.width);
    // Here -1 is replaced by the middle piece's own thickness, so that the caps are scaled to
    // match it.
    if (thickness == -1) thickness = middle.height;

    // With caps of 8 inside a length of 50, the middle gets 34 and starts 8 after `along`.
    const int32_t between = capsOutside ? length : length - start.width - end.width;
    const float from = capsOutside ? along + start.x + start.width : along + start.width - middle.x;
    // Besides skipping an empty middle, this keeps a length of -1 from reaching GetLength, where
    // it would mean the part's own size.
    if (between > 0)
        Fill(g,
             from,
             across - middle.y,
             between,
             thickness.value_or(-1),
             1,
             Fit::Tile,
             thickness ? Fit::Stretch : Fit::Tile);
    // The caps come after the middle and so cover it where they overlap.
    DrawCap(g, capsOutside ? along + start.x : along, across, thickness, 0);
    DrawCap(g, capsOutside ? along + length : along + length - end.width, across, thickness, 2);
}

void Pieces::DrawBox(Graphics2D& g, float x, float y, int32_t width, int32_t height) const {
    const DrawingGuard whole = g.PushLocalTransform(x, y);
    const IntRect topLeft = GetBox(0), topRight = GetBox(2), bottomLeft = GetBox(6);
    if (topLeft.x < 0) {  // the frame stands around the given area
        width = std::max(width, 0);
        if (height > 0) {
            // The sides start where the top corners end: a corner at -8 with a height of 8 puts
            // them at y itself. Their width of -1 keeps their own.
            Fill(g, x, y + topLeft.y + topLeft.height, -1, height, 3);
            Fill(g, x, y, width, height, 4);
            Fill(g, x + width - topRight.x, y + topRight.y + topRight.height, -1, height, 5);
        }
        // DrawBar looks at the first corner's box again and so also puts the corners outside of
        // `width`.
        DrawBar(g, x, y + topLeft.y, width);
        From(6).DrawBar(g, x, y + height, width);
        return;
    }
    // Corners are not shrunk; a box too small for them grows until they just touch.
    width = std::max(width, topLeft.width + topRight.width);
    height = std::max(height, topLeft.height + bottomLeft.height);
    const int32_t innerWidth = width - topLeft.width - topRight.width;
    const int32_t innerHeight = height - topLeft.height - bottomLeft.height;
    if (innerWidth > 0 && innerHeight > 0) {
        // Pieces 3 and 4 keep their own offsets, which carry them past the corner.
        Fill(g, x, y, -1, innerHeight, 3);
        Fill(g, x, y, innerWidth, innerHeight, 4);
        // Takes off the offset that drawing adds again. With a width of 100, a corner of 10 and a
        // piece at 30, it passes x + 60, and the piece appears at x + 90.
        Fill(g, x + width - GetBox(5).x - topRight.width, y, -1, innerHeight, 5);
    }
    DrawBar(g, x, y, width);
    From(6).DrawBar(g, x, y + height - bottomLeft.height, width);
}

}  // namespace

void KeyframeSpriteAnimation::DrawPartInRect(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                                             int32_t time, AnimationTrack track, Fit fitX, Fit fitY) const {
    const auto part = SampleTrack(time, track);
    // A size of zero would give steps of zero length and loops without end.
    if (!part || part->width <= 0 || part->height <= 0) return;
    const bool isBox = part->kind == AnimationPart::Box;
    // The kind doubles as the number of the image, so other negative kinds have nothing to draw.
    if (part->kind < 0 && !isBox) return;

    const DrawingGuard whole = g.PushLocalTransform(x, y);
    if (isBox) g.SetColor(part->GetOpaqueColor());
    const Ref<ImageTexture> image = isBox ? nullptr : GetPackImage(part->kind);
    width = GetLength(fitX, width, part->width);
    height = GetLength(fitY, height, part->height);
    // A height or width of zero or less simply runs no steps.
    for (int32_t top = 0; top < height;) {
        const Step row = GetStep(fitY, top, height, part->height);
        for (int32_t left = 0; left < width;) {
            const Step column = GetStep(fitX, left, width, part->width);
            const FloatRect target{x + part->x + left,
                                   y + part->y + top,
                                   static_cast<float>(column.length),
                                   static_cast<float>(row.length)};
            if (isBox)
                g.FillRect(target.x, target.y, target.width, target.height);
            else
                g.DrawRegionScaled(image,
                                   target,
                                   {part->sourceX + column.source,
                                    part->sourceY + row.source,
                                    column.sourceLength,
                                    row.sourceLength});
            left += column.length;
        }
        top += row.length;
    }
}

void KeyframeSpriteAnimation::TileTrack(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                                        int32_t time, AnimationTrack track) const {
    DrawPartInRect(g, x, y, width, height, time, track, Fit::Tile, Fit::Tile);
}

void KeyframeSpriteAnimation::TileScaled(Graphics2D& g, float x, float y, int32_t widthPercent,
                                         int32_t heightPercent, int32_t time, AnimationTrack track) const {
    // Also keeps -1 from arising below: -10 percent of a part of 10 would be -1, which means its
    // full size.
    if (widthPercent <= 0 || heightPercent <= 0) return;
    if (const auto part = SampleTrack(time, track))
        TileTrack(g, x, y, widthPercent * part->width / 100, heightPercent * part->height / 100, time, track);
}

void KeyframeSpriteAnimation::TileAllTracks(Graphics2D& g, float x, float y, int32_t widthPercent,
                                            int32_t heightPercent, int32_t time) const {
    // Later tracks cover earlier ones. The percentages apply to each track's own size, so the
    // areas may differ.
    for (int32_t track = 0; track < GetTrackCount(); ++track)
        TileScaled(g, x, y, widthPercent, heightPercent, time, AnimationTrack(track));
}

void KeyframeSpriteAnimation::DrawBarX(Graphics2D& g, float x, float y, int32_t width, int32_t time,
                                       AnimationTrack first) const {
    Pieces(*this, time, first).DrawBar(g, x, y, width);
}
void KeyframeSpriteAnimation::DrawBarY(Graphics2D& g, float x, float y, int32_t height, int32_t time,
                                       AnimationTrack first) const {
    // An upright bar takes y as along and x as across, hence the swapped order.
    Pieces(*this, time, first).Upright().DrawBar(g, y, x, height);
}
void KeyframeSpriteAnimation::DrawBarXScaled(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                                             int32_t time, AnimationTrack first) const {
    Pieces(*this, time, first).DrawBar(g, x, y, width, height);
}
void KeyframeSpriteAnimation::DrawBarYScaled(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                                             int32_t time, AnimationTrack first) const {
    // Length first, then thickness: here the height is the length and the width the thickness.
    Pieces(*this, time, first).Upright().DrawBar(g, y, x, height, width);
}
void KeyframeSpriteAnimation::DrawBox(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                                      int32_t time, AnimationTrack first) const {
    Pieces(*this, time, first).DrawBox(g, x, y, width, height);
}

void KeyframeSpriteAnimation::DrawFrameBarX(Graphics2D& g, float x, float y, int32_t width,
                                            int32_t firstFrame) const {
    // Uses three frames in a row, starting at firstFrame and wrapped by TimeOf.
    Pieces(*this, firstFrame).DrawBar(g, x, y, width);
}
void KeyframeSpriteAnimation::DrawFrameBarY(Graphics2D& g, float x, float y, int32_t height,
                                            int32_t firstFrame) const {
    Pieces(*this, firstFrame).Upright().DrawBar(g, y, x, height);
}
void KeyframeSpriteAnimation::DrawFrameBarXScaled(Graphics2D& g, float x, float y, int32_t width,
                                                  int32_t height, int32_t firstFrame) const {
    Pieces(*this, firstFrame).DrawBar(g, x, y, width, height);
}
void KeyframeSpriteAnimation::DrawFrameBarYScaled(Graphics2D& g, float x, float y, int32_t width,
                                                  int32_t height, int32_t firstFrame) const {
    Pieces(*this, firstFrame).Upright().DrawBar(g, y, x, height, width);
}
void KeyframeSpriteAnimation::DrawFrameBox(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                                           int32_t firstFrame) const {
    // Needs nine frames in a row, in the same order as the tracks of DrawBox.
    Pieces(*this, firstFrame).DrawBox(g, x, y, width, height);
}

}  // namespace vorel
