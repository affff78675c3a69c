/*
 * Draws a text in a speech balloon above a place. Draw measures the text in its fitted font,
 * builds the box around it, moves the box aside to stay in view and lets the obstacles cut it,
 * then paints frame, tail and content in that order. When the graphics object has a text carrier,
 * nothing is painted: a copy of the label joins the carrier's queue instead. Measures inside Draw
 * count from the place, in units that are already scaled.
 */
#include "library/presentation/BalloonLabel.h"

#include <algorithm>
#include <cmath>

#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/graphics/ImageTexture.h"
#include "library/presentation/KeyframeSpriteAnimation.h"
#include "library/presentation/TextBox.h"

namespace vorel {
namespace {

constexpr int32_t Tail = 9;                         // time in the frame's animation
constexpr int32_t TailWidth = 6, TailHeight = 3;    // beneath the balloon
constexpr int32_t Gap = 2;                          // between the balloon and the place
constexpr int32_t MarginTop = 4, MarginBottom = 3;  // between the balloon's edges and the letters

/// How far the box must move aside to be seen whole, in its own units.
float FindShift(const Graphics2D& g, const FloatRect& box) {
    const FloatRect seen = g.GetClipRect(), placed = g.TransformRect(box.x, box.y, box.width, box.height);
    const float unit = placed.width / box.width;
    // Written this way round so that a box without width, whose unit is not a number, also ends
    // here.
    if (!(unit > 0)) return 0;
    const float fromRight = std::floor((seen.Right() - placed.Right()) / unit);
    const float fromLeft = std::ceil((seen.x - placed.x) / unit);
    // A box that stands out by 4.5 units on the right moves by -5, in whole units. The left border
    // wins: a box too wide for the view has its left edge brought in and stays cut on the right.
    return std::max(std::min(fromRight, 0.0f), fromLeft);
}

}  // namespace

BalloonLabel::BalloonLabel(const Text& text, ColorArgb color) : text(text), color(color) {
    constexpr int32_t Balloon = 3;
    // Without the pack the frame stays null, and Draw then counts the caps as empty and paints
    // just the content.
    if (AnchoredImageDrawing::GetPack()) frame = AnchoredImageDrawing::GetPattern(Balloon);
}

BalloonLabel::Side BalloonLabel::MakeIcon(const Ref<KeyframeSpriteAnimation>& animation, int32_t time) {
    const auto draw = [=](Graphics2D& g, const FloatRect& area) {
        const FloatVector3 middle = area.Center();
        animation->DrawAnchoredAtTime(g, middle.x, middle.y, time, Anchor::Center);
    };
    // The icon is drawn around the middle of its area, so the 2 extra units leave one free on each
    // side.
    return {animation->GetFrameBounds(time).width + 2, draw};
}

void BalloonLabel::Draw(Graphics2D& g, float x, float y) const {
    if (g.textCarrier) return Queue(g, *g.textCarrier, x, y);

    const FloatVector2 point = {x, y};
    const DrawingGuard grown = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    const DrawingGuard place = g.PushLocalTransform(x, y);
    // The fitted style has to be in place before the text is measured, or the box would be sized
    // for other letters than those drawn.
    const DrawingGuard font = g.PushTextStyle(FitText(g.GetTextStyle()));

    const IntRect firstCap = frame ? frame->GetFrameBounds(0) : IntRect();
    const IntRect lastCap = frame ? frame->GetFrameBounds(8) : IntRect();
    const int32_t textWidth = g.GetTextStyle().MeasureWidthInt(text);
    const int32_t letters = g.GetTextStyle().GetPixelSize() + MarginTop + MarginBottom;
    // The text reaches a little into the caps, but there is always room for the tail
    const int32_t between = left.width + std::max((textWidth - 3) / 2 * 2, TailWidth) + right.width;
    const int32_t width = firstCap.width + between + lastCap.width;
    const int32_t height = std::max(firstCap.height + lastCap.height, letters) + padTop + padBottom;

    FloatRect box = IntRect(-width / 2, -Gap - height, width, height).ToFloatRect();
    // The tail doesn't move with the box, so the box may go only as far as the middle part still
    // reaches over it. With 36 between the caps that is 15 to either side.
    const auto slack = static_cast<float>((between - TailWidth) / 2);
    box.x += std::clamp(FindShift(g, box), -slack, slack);
    // Tested after the shift, because the obstacles must be compared with the box where it will
    // really stand.
    const std::optional<FloatRect> space = FindSpace(box, point);
    if (!space) return;
    const DrawingGuard cut =
        obstacles.empty() ? DrawingGuard() : g.ClipRect(space->x, space->y, space->width, space->height);

    if (frame) {
        frame->DrawFrameBox(g, box.x, box.y, width, height, 0);
        if (hasTail) frame->DrawAtTime(g, 0, 0, Tail);
    }
    // Takes the measured width, not the rounded one: a text of 40 over a middle part of 36 reaches
    // 2 into each cap.
    const auto inner = static_cast<float>(left.width + textWidth + right.width);
    DrawContent(g,
                {box.Center().x - inner / 2,
                 box.y + static_cast<float>(padTop + MarginTop),
                 inner,
                 static_cast<float>(height - padTop - padBottom - MarginTop - MarginBottom)});
}

void BalloonLabel::DrawContent(Graphics2D& g, const FloatRect& area) const {
    const auto leftWidth = static_cast<float>(left.width), rightWidth = static_cast<float>(right.width);
    if (left.draw) left.draw(g, {area.x, area.y, leftWidth, area.height});
    if (right.draw) right.draw(g, {area.Right() - rightWidth, area.y, rightWidth, area.height});

    // The text is centred in what the sides leave: with 12 on the left and 0 on the right it moves
    // 6 to the right.
    const float x = area.Center().x + (leftWidth - rightWidth) / 2, y = area.Center().y;
    const ColorGuard oldColor(g);
    if (shadow) {
        const TextSilhouette silhouette;
        g.SetColor(*shadow);
        // The text itself is drawn last, over both copies of its shadow.
        for (const float distance : {0.5f, 0.25f}) g.DrawString(text, x, y + distance, Anchor::Center);
    }
    g.SetColor(color);
    g.DrawString(text, x, y, Anchor::Center);
}

TextStyle BalloonLabel::FitText(TextStyle style) const {
    constexpr int32_t SmallestSize = 5;
    int32_t size = fontSize;
    style.SetFontSize(size);
    // Goes down one size at a time and measures again. At the smallest size it stops, even if the
    // text is still too wide.
    while (maxWidth > 0 && size > SmallestSize && style.MeasureWidthInt(text) > maxWidth)
        style.SetFontSize(--size);
    return style;
}

/// What the obstacles leave of the box; nothing: it isn't drawn.
std::optional<FloatRect> BalloonLabel::FindSpace(const FloatRect& box, FloatVector2 point) const {
    FloatRect space = box;
    if (hasTail) space.height += TailHeight;
    for (const FloatRect& obstacle : obstacles) {
        // Brings the obstacle into the box's units: at scale 2, one at 110 with the place at 100
        // begins at 5.
        const float areaLeft = (obstacle.x - point.x) / scale, areaTop = (obstacle.y - point.y) / scale;
        const float areaRight = areaLeft + obstacle.width / scale;
        const float areaBottom = areaTop + obstacle.height / scale;
        const float spaceRight = space.Right(), spaceBottom = space.Bottom();
        // Areas that merely share an edge don't count as touching.
        if (areaLeft >= spaceRight || areaRight <= space.x || areaTop >= spaceBottom || areaBottom <= space.y)
            continue;

        const bool coversLeft = areaLeft <= space.x, coversRight = areaRight >= spaceRight;
        const bool coversTop = areaTop <= space.y, coversBottom = areaBottom >= spaceBottom;
        // Three covered sides leave one straight strip. Four leave nothing, and fewer would leave
        // a corner or a hole that a single rectangle can't describe. Example: a space from -20 to
        // 20 and an obstacle from 10 outward over the full height leave -20 to 10. The next
        // obstacle is then tested against that remainder.
        if (coversLeft + coversRight + coversTop + coversBottom != 3) return std::nullopt;
        if (!coversLeft) space.SetRight(areaLeft);
        // Cutting on the left or the top moves the origin, so the size is taken anew from the old
        // far edge, which stays where it was.
        if (!coversRight) space = {areaRight, space.y, spaceRight - areaRight, space.height};
        if (!coversTop) space.SetBottom(areaTop);
        if (!coversBottom) space = {space.x, areaBottom, space.width, spaceBottom - areaBottom};
    }
    return space;
}

/// A copy rides on the image. Its obstacles count from its place, wherever that is shown.
void BalloonLabel::Queue(Graphics2D& g, ImageTexture& carrier, float x, float y) const {
    // The copy keeps this label free to change or go before the carrier is shown, and lets the
    // obstacles be moved in a const method.
    const auto copy = MakeRef<BalloonLabel>(*this);
    for (FloatRect& obstacle : copy->obstacles) {
        obstacle.x -= x;
        obstacle.y -= y;
    }
    const DrawingGuard place = g.PushLocalTransform(x, y);
    const FloatRect unit = g.TransformRect(x, y, 1, 1), clip = g.GetClipRect();
    // Place, size and clip are divided by the same density to turn pixels into the carrier's
    // units. If the axes are stretched differently, the smaller one sets the scale: a unit of 3 by
    // 2 pixels at density 2 gives 1.
    const float pixels = carrier.GetTexelsPerUnit().x;
    carrier.queuedNodes.push_back(
        {.node = copy,
         .x = unit.x / pixels,
         .y = unit.y / pixels,
         .scale = std::min(unit.width, unit.height) / pixels,
         .clip = {clip.x / pixels, clip.y / pixels, clip.width / pixels, clip.height / pixels}});
}

}  // namespace vorel
