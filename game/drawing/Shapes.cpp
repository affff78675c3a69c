/*
 * Holds the simple fills, frames, gradients and bars that other drawings are built from, and the
 * arithmetic that places boxes in the view. Translucent fills go through SetAlpha, whose guard
 * must live in a local variable while the drawing is done. Placing starts from GetViewSize and
 * AnchorBox and mostly just answers a corner; only ShiftOriginY and CentreOrigin240 leave the
 * origin changed.
 */
#include "game/drawing/Shapes.h"

#include <algorithm>

#include "game/drawing/Palette.h"
#include "game/screens/views/MainView.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;

namespace {

constexpr int HalfAlpha = 128;

// At 0 percent this is `from`, at 100 `to`; from 200 to 100 at 25 percent gives 175. The alpha of
// both colours is dropped.
ColorArgb Mix(ColorArgb from, ColorArgb to, int percent) {
    const auto mix = [&](int a, int b) { return a + (b - a) * percent / 100; };
    return {mix(from.R(), to.R()), mix(from.G(), to.G()), mix(from.B(), to.B())};
}

}  // namespace

DrawingGuard SetAlpha(Graphics2D& g, int alpha) {
    return g.PushOpacity(std::clamp(alpha, 0, 255));
}

void FillRectAlpha(Graphics2D& g, ColorArgb color, const IntRect& box, int alpha) {
    if (alpha <= 0) return;
    const DrawingGuard blend = SetAlpha(g, alpha);
    // Rebuilt without its own alpha, so that `alpha` alone decides the opacity.
    FillRectColor(g, box, {color.R(), color.G(), color.B()});
}

void FillRectHalfAlpha(Graphics2D& g, ColorArgb color, const IntRect& box) {
    FillRectAlpha(g, color, box, HalfAlpha);
}

void PaleRect(Graphics2D& g, const IntRect& box) {
    const DrawingGuard blend = SetAlpha(g, 128);
    g.SetColor(Palette::Parchment);
    FillRoundedRect(g, box, 3);
}

void ShadeRect(Graphics2D& g, const IntRect& box) {
    const DrawingGuard blend = SetAlpha(g, HalfAlpha);
    g.SetColor(Palette::Black);
    FillRoundedRect(g, box, 3);
}

void FillView(Graphics2D& g, ColorArgb color, int alpha) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    const IntPair view = GetViewSize();
    FillRectAlpha(g, color, {0, 0, view.x + 1, view.y + 1}, alpha);  // the size is rounded down
}

void DrawTwoToneFrame(Graphics2D& g, const IntRect& box, ColorArgb rim, ColorArgb shadow) {
    // The order matters: the rim, one unit shorter each way, covers the shadow's left and upper
    // sides. Drawn the other way round, the shadow would hide them.
    DrawRectColor(g, box, shadow);
    DrawRectColor(g, {box.x, box.y, box.width - 1, box.height - 1}, rim);
}

void DrawFramedBox(Graphics2D& g, const IntRect& box, ColorArgb rim, ColorArgb fill, ColorArgb shadow) {
    // One unit larger, so that the rim falls on the box's own edge and the shadow just outside.
    DrawTwoToneFrame(g, {box.x, box.y, box.width + 1, box.height + 1}, rim, shadow);
    FillRectColor(g, Inset(box, 1), fill);
}

void FillVerticalGradient(Graphics2D& g, const IntRect& box, const VerticalGradient& gradient) {
    if (box.width <= 0 || box.height <= 0) return;

    // A band of 0 would keep the loop from advancing.
    const int band = std::max(gradient.band, 1);
    ColorArgb color = Mix(gradient.top, gradient.bottom, 0);
    int offset = 0;
    for (; offset < box.height - band; offset += band) {
        color = Mix(gradient.top, gradient.bottom, offset * 100 / box.height);
        FillRectColor(g, {box.x, box.y + offset, box.width, band}, color);
    }
    // The last 1 to `band` rows repeat the colour before them. With a height of 10 and bands of 4,
    // rows 0 to 3 get 0 percent, 4 to 7 get 40, and the last two 40 again.
    FillRectColor(g, {box.x, box.y + offset, box.width, box.height - offset}, color);
}

void DrawGradientBox(Graphics2D& g, const IntRect& box, FrameColors outlines,
                     const VerticalGradient& gradient) {
    int depth = 0;
    for (const ColorArgb color : outlines) DrawRectColor(g, Inset(box, depth++), color);
    FillVerticalGradient(g, Inset(box, depth), gradient);
}

// 1 percent of 50 rounds down to 0 and is raised to 1; 150 percent gives 50. A length of 0 stays
// 0.
int FilledLength(int length, int percent) {
    if (percent <= 0) return 0;
    return std::min(length, std::max(length * std::min(percent, 100) / 100, 1));
}

void DrawPercentBar(Graphics2D& g, const IntRect& box, int percent, ColorArgb color) {
    FillRectColor(g, {box.x, box.y, FilledLength(box.width, percent), box.height}, color);
}

void DrawGauge(Graphics2D& g, const IntRect& box, int percent, ColorArgb upper, ColorArgb lower,
               GaugeFrame frame) {
    const bool isFramed = frame == GaugeFrame::Framed;
    if (isFramed) DrawRectColor(g, box, {60, 60, 60});
    const IntRect trough = Inset(box, isFramed ? 1 : 0);
    FillRectColor(g, trough, {43, 15, 9});
    DrawPercentBar(g, {trough.x, trough.y, trough.width, 1}, percent, upper);
    DrawPercentBar(g, {trough.x, trough.y + 1, trough.width, 1}, percent, lower);
}

IntPair GetViewSize() {
    const MainView& view = MainView::GetInstance();
    return {view.GetLogicalWidth(), view.GetLogicalHeight()};
}

// Later tests override earlier ones, so an edge beats a centre, Right beats Left and Bottom beats
// Top. Without a flag an axis stays at the left or top. A box of 20 x 10 in 100 x 60 with Center |
// Bottom gets the offset (40, 50). A box larger than the area gets a negative offset when centred.
IntPair AnchorBox(IntPair size, const IntRect& area, int32_t align) {
    const IntPair room = {area.width - size.x, area.height - size.y};
    IntPair offset;
    if (align & (Align::Center | Align::HCenter)) offset.x = room.x / 2;
    if (align & (Align::Center | Align::VCenter)) offset.y = room.y / 2;
    if (align & Align::Top) offset.y = 0;
    if (align & Align::Bottom) offset.y = room.y;
    if (align & Align::Left) offset.x = 0;
    if (align & Align::Right) offset.x = room.x;
    return {area.x + offset.x, area.y + offset.y};
}

IntPair CentreInPlayArea(IntPair size) {
    const IntPair view = GetViewSize();
    return AnchorBox(size, {0, 0, view.x, view.y}, Align::Center);
}

void ShiftOriginY(Graphics2D& g, int dy) {
    g.SetOrigin(g.GetOrigin().x, g.GetOrigin().y + dy);
}

void CentreOrigin240(Graphics2D& g) {
    const IntPair corner = CentreInPlayArea({240, 240});
    g.SetOrigin(corner.x, corner.y);
}

std::optional<IntRect> IntersectRects(const IntRect& a, const IntRect& b) {
    IntRect both = {std::max(a.x, b.x), std::max(a.y, b.y)};
    both.SetRight(std::min(a.Right(), b.Right()));
    both.SetBottom(std::min(a.Bottom(), b.Bottom()));
    // Boxes that merely touch share a width or height of 0 and count as apart.
    if (both.width <= 0 || both.height <= 0) return std::nullopt;
    return both;
}

std::optional<IntRect> ClipToCurrent(const Graphics2D& g, const IntRect& box) {
    IntRect clip = (g.GetClipRect() * (100 / g.GetZoom())).ToIntRect();
    // The box is relative to the origin, so the clip must be too: one starting at 50 with the
    // origin at 30 starts at 20.
    clip.x -= g.GetOriginX();
    clip.y -= g.GetOriginY();
    return IntersectRects(clip, box);
}

DrawingGuard ClipTo(Graphics2D& g, const IntRect& box) {
    return g.ClipRect(box.x, box.y, box.width, box.height);
}

}  // namespace game
