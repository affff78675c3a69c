/*
 * Draws a text in a balloon above a point, with a slot on either side for icons or for the
 * caller's own painting. Drawing either happens at once or puts a copy on the image that carries
 * the texts, to be drawn with it. Drawing at once fits the font, sizes the box from the text and
 * slots, and then asks where the clip and the obstacles leave room; the balloon may be cut there
 * or hidden altogether. The clip and obstacles use the coordinates of the place given to `Draw`,
 * while the box is worked out relative to that place.
 */
#include "library/graphics/textboxes/BalloonLabel.h"

#include <algorithm>
#include <utility>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/textboxes/TextBox.h"

namespace vorel {
namespace {

constexpr int32_t Tail = 9;  // time in the frame's animation
constexpr int32_t TailWidth = 6;
constexpr IntPair FootOffset = {-1, -2};  // from the place to the middle of the balloon's lower edge
constexpr int32_t MarginTop = 4;          // between the balloon's edge and letters of the usual size
constexpr int32_t UsualFontSize = 9;

/// From one edge to the other along an axis; both belong to it.
struct Span {
    float from, to;

    bool Holds(float position) const { return from <= position && position <= to; }
    // Sharing just an edge counts as touching.
    bool Touches(const Span& other) const { return from <= other.to && other.from <= to; }
    // The far end is limited first and the near end is then held at or before it, so a span never
    // turns inside out. Without any overlap it shrinks to a point: 0 to 10 kept inside 20 to 30
    // becomes 10 to 10.
    void KeepInside(const Span& other) {
        to = std::min(to, other.to);
        from = std::min(std::max(from, other.from), to);
    }
};

/// The balloon along an axis, and the space in which it and its painter may draw.
struct Extent {
    Extent(float from, float to) : body{from, to}, space{from - Slack, to + Slack} {}

    void KeepInside(const Span& clip) {
        // The space is narrowed first, since the body must stay within it.
        space.KeepInside(clip);
        body.KeepInside(space);
    }
    /// Gives way to what lies beside it or over one of its ends.
    void KeepOff(const Span& obstacle) {
        // With a body from 0 to 40, an obstacle from -10 to 5 makes both start at 5, and one from
        // 30 to 60 makes both end at 30.
        if (obstacle.from <= body.from)
            KeepInside({obstacle.to, space.to});
        else
            KeepInside({space.from, obstacle.from});
    }
    // 0, 1 or 2. An obstacle that lies wholly between the ends covers none.
    int CountCoveredEnds(const Span& obstacle) const {
        return obstacle.Holds(body.from) + obstacle.Holds(body.to);
    }

    static constexpr float Slack = 200;
    Span body, space;
};

}  // namespace

BalloonLabel::BalloonLabel(const Text& text, ColorArgb color) : text(text), color(color) {
    // Without a pack there is no frame: the caps then count as empty, and just the text and slots
    // are drawn.
    if (AnchoredImageDrawing::GetPack())
        frameAnimation = AnchoredImageDrawing::GetPattern(CommonPattern::Balloon);
}

void BalloonLabel::SetSlots(int32_t leftWidth, int32_t rightWidth, int32_t top, int32_t bottom,
                            SlotPainter painter) {
    // Replaces the whole slot, so an icon set earlier is gone.
    left = {leftWidth};
    right = {rightWidth};
    padTop = top;
    padBottom = bottom;
    slotPainter = std::move(painter);
}

void BalloonLabel::SetIcons(const Ref<KeyframeSpriteAnimation>& leftIcon, int32_t leftTime,
                            const Ref<KeyframeSpriteAnimation>& rightIcon, int32_t rightTime, int32_t top,
                            int32_t bottom, SlotPainter painter) {
    // Must come first, as it clears both slots. A missing icon leaves its slot with no width; an
    // icon 8 wide gets 9, one unit of it as a gap.
    SetSlots(0, 0, top, bottom, std::move(painter));
    if (leftIcon) left = {leftIcon->GetFrameBounds(leftTime).width + 1, leftIcon, leftTime};
    if (rightIcon) right = {rightIcon->GetFrameBounds(rightTime).width + 1, rightIcon, rightTime};
}

void BalloonLabel::AddObstacle(int32_t x, int32_t y, int32_t width, int32_t height) {
    obstacles.push_back(IntRect{x, y, width, height}.ToFloatRect());
}

void BalloonLabel::SetClip(int32_t x, int32_t y, int32_t width, int32_t height) {
    clip = IntRect{x, y, width, height}.ToFloatRect();
}

void BalloonLabel::Draw(Graphics2D& g, float x, float y) {
    if (g.CanRide())
        Queue(g, *g.textCarrier, x, y);
    else
        DrawNow(g, x, y);
    // Counted after drawing, so the slot painter sees 0 the first time, and a queued copy takes
    // the count from before this call.
    ++drawCount;
}

void BalloonLabel::DrawNow(Graphics2D& g, float x, float y) const {
    const FloatVector2 point = {x, y};
    const DrawingGuard grown = g.PushTransform(Matrix3x3::ScalingAbout(GetScale(), GetScale()));
    const DrawingGuard place = g.PushLocalTransform(x, y);
    // Pushed before anything is measured, because the text width below is taken from the context's
    // style.
    const DrawingGuard font = g.PushTextStyle(FitText(g.GetTextStyle()));

    const IntRect firstCap = frameAnimation ? frameAnimation->GetFrameBounds(0) : IntRect();
    const IntRect lastCap = frameAnimation ? frameAnimation->GetFrameBounds(8) : IntRect();
    const int32_t textWidth = g.GetTextStyle().MeasureWidthInt(text);
    // The text reaches a little into the caps, but there is always room for the tail
    const int32_t between = left.width + std::max((textWidth - 3) / 2 * 2, TailWidth) + right.width;
    const int32_t width = firstCap.width + between + lastCap.width;
    const int32_t height = firstCap.height + padTop + padBottom + lastCap.height;
    // A box 30 wide and 17 high runs from -16 to 14 across and from -19 to -2 down, with the place
    // at 0.
    const FloatRect box =
        IntRect(FootOffset.x - width / 2, FootOffset.y - height, width, height).ToFloatRect();

    const std::optional<FloatRect> space = FindSpace(box, point);
    if (!space) return;
    // With neither clip nor obstacles nothing is cut, so the slack does not limit the painter
    // either.
    const bool isFree = !clip && obstacles.empty();
    const DrawingGuard cut =
        isFree ? DrawingGuard() : g.ClipRect(space->x, space->y, space->width, space->height);

    if (frameAnimation) {
        frameAnimation->DrawFrameBox(g, box.x, box.y, width, height, 0);
        if (showTail) frameAnimation->DrawAtTime(g, FootOffset.x, 0, Tail);
    }
    // The full text width, centred over the shortened middle. With no slots, a text 20 wide over a
    // middle of 16 starts 2 units inside the left cap.
    const auto innerWidth = static_cast<float>(left.width + textWidth + right.width);
    const FloatRect inner = {
        box.x + static_cast<float>(firstCap.width) + (static_cast<float>(between) - innerWidth) / 2,
        box.y + static_cast<float>(firstCap.height - MarginTop),
        innerWidth,
        static_cast<float>(padTop + UsualFontSize + padBottom)};
    const float textTop = box.y + static_cast<float>(padTop + MarginTop);
    // Placed by its middle line, so letters made smaller to fit stay centred in the balloon's
    // height.
    DrawText(g, inner.x + static_cast<float>(left.width), textTop + UsualFontSize / 2.0f);
    DrawSlots(g, textTop, inner);
}

/// A copy rides on the image. Its obstacles and its clip count from its place, wherever that is shown.
void BalloonLabel::Queue(Graphics2D& g, ImageTexture& carrier, float x, float y) const {
    // Only the copy's areas are moved; the label keeps its own for the next call. For a balloon at
    // 100, an obstacle at 110 is stored as 10.
    const auto copy = MakeRef<BalloonLabel>(*this);
    const auto move = [&](FloatRect& area) { area.Set(area.x - x, area.y - y, area.width, area.height); };
    std::ranges::for_each(copy->obstacles, move);
    if (copy->clip) move(*copy->clip);

    const DrawingGuard place = g.PushLocalTransform(x, y);
    const FloatRect unit = g.TransformRect(x, y, 1, 1);
    const float pixels = carrier.GetTexelsPerUnit().x;
    // The smaller side of the transformed unit square sets the scale, so an uneven transform does
    // not stretch the balloon.
    carrier.queuedNodes.push_back({.node = copy,
                                   .x = unit.x / pixels,
                                   .y = unit.y / pixels,
                                   .scale = std::min(unit.width, unit.height) / pixels,
                                   .clip = g.GetClipRect() / pixels});
}

TextStyle BalloonLabel::FitText(TextStyle style) const {
    constexpr int32_t SmallestSize = 5;
    const float limit = static_cast<float>(maxWidth) * GetScale();
    int32_t size = fontSize;
    style.SetFontSize(size);
    // Tries one size less at a time and stops at 5 even if the text is still too wide. A
    // `maxWidth` of 0 or less means no limit. The label's own `fontSize` stays as it was.
    while (maxWidth > 0 && size > SmallestSize && static_cast<float>(style.MeasureWidthInt(text)) > limit)
        style.SetFontSize(--size);
    return style;
}

/// Where the clip and the obstacles let a balloon in this box draw; nothing: it is hidden.
std::optional<FloatRect> BalloonLabel::FindSpace(FloatRect box, FloatVector2 point) const {
    // Into balloon units: with the place at 100 and a scale of 2, an edge at 120 lies at 10.
    const auto across = [&](const FloatRect& area) {
        return Span{(area.x - point.x) / GetScale(), (area.Right() - point.x) / GetScale()};
    };
    const auto down = [&](const FloatRect& area) {
        return Span{(area.y - point.y) / GetScale(), (area.Bottom() - point.y) / GetScale()};
    };
    // The tail reaches down to the place itself, so with it the body ends at 0 and not at the
    // box's lower edge.
    Extent x(box.x, box.Right()), y(box.y, showTail ? 0 : box.Bottom());
    if (clip) {
        x.KeepInside(across(*clip));
        y.KeepInside(down(*clip));
    }
    // Each obstacle meets the body as the clip and earlier obstacles left it, so their order can
    // matter.
    for (const FloatRect& obstacle : obstacles) {
        const Span wide = across(obstacle), high = down(obstacle);
        const bool meetsX = wide.Touches(x.body), meetsY = high.Touches(y.body);
        if (meetsX && meetsY) {
            const int endsX = x.CountCoveredEnds(wide), endsY = y.CountCoveredEnds(high);
            // Three covered ends mean that the obstacle lies over one whole side, and the balloon
            // can be shortened from there. For a body 0 to 40 across and -20 to 0 down, an
            // obstacle 30 to 60 across and -30 to 10 down covers one end across and both down, so
            // the balloon ends at 30. Any other overlap, such as a corner or the middle, hides it.
            if (endsX + endsY != 3) return std::nullopt;
            endsX == 1 ? x.KeepOff(wide) : y.KeepOff(high);
        } else if (meetsY) {
            // Level with the body but clear of it: this limits the space for painting and leaves
            // the body whole.
            x.KeepOff(wide);
        } else if (meetsX) {
            y.KeepOff(high);
        }
    }
    return FloatRect{x.space.from, y.space.from, x.space.to - x.space.from, y.space.to - y.space.from};
}

/// From the middle of its left edge.
void BalloonLabel::DrawText(Graphics2D& g, float x, float y) const {
    constexpr int32_t LeftMiddle = Anchor::Left | Anchor::VCenter;
    if (shadow) {
        // Lives only for the two shadow passes and ends before the letters are drawn over them in
        // their own colour.
        const TextSilhouette silhouette;
        for (const float distance : {0.5f, 0.25f})
            g.DrawStringColored(text, x, y + distance, LeftMiddle, *shadow);
    }
    g.DrawStringColored(text, x, y, LeftMiddle, color);
}

/// `inner` holds the text and both slots.
void BalloonLabel::DrawSlots(Graphics2D& g, float textTop, const FloatRect& inner) const {
    const auto leftWidth = static_cast<float>(left.width), rightWidth = static_cast<float>(right.width);
    const FloatRect leftSlot = {inner.x, inner.y, leftWidth, inner.height};
    const FloatRect rightSlot = {inner.Right() - rightWidth, inner.y, rightWidth, inner.height};
    const auto drawIcon = [&](const Slot& slot, float x) {
        if (!slot.icon) return;
        const FloatRect box = slot.icon->GetFrameBounds(slot.time).ToFloatRect();
        const float top = textTop + g.GetTextStyle().GetHalfHeight() - box.height / 2;
        // The frame's bounds need not start at 0, so their offset is taken off to put the visible
        // corner in the slot.
        slot.icon->DrawAtTime(g, x - box.x, top - box.y, slot.time);
    };
    drawIcon(left, leftSlot.x);
    // The spare unit of the slot goes to the left of this icon, and for the left icon to its
    // right, so both gaps lie beside the text.
    drawIcon(right, rightSlot.x + 1);
    // Called last, so it paints over the icons, and also when both slots have no width.
    if (slotPainter) slotPainter(g, textTop, leftSlot, rightSlot, drawCount);
}

}  // namespace vorel
