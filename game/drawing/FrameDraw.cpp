/*
 * Draws lines, frames, bands and gradients from plain rectangles, lines and arcs. Apart from
 * DrawRoundedOutline and FillRoundedRect, which paint in the current colour, the functions set the
 * colour themselves and leave it set, so a caller can't count on the colour it had before.
 */
#include "game/drawing/FrameDraw.h"

#include <algorithm>

#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;

namespace {

constexpr float CornerRadius = 3;

/// One unit wide, in the current colour.
void DrawRoundedOutline(Graphics2D& g, const IntRect& box, float radius) {
    const auto left = static_cast<float>(box.x), top = static_cast<float>(box.y);
    const auto width = static_cast<float>(box.width), height = static_cast<float>(box.height);
    // The straight edges stop a radius short of the corners, where the arcs take over. A box of 20
    // by 20 with radius 3 has edges from 3 to 17 and arcs in squares of 6.
    const float size = 2 * radius, right = left + width - size, bottom = top + height - size;
    g.FillRect(left + radius, top, width - size, 1);
    g.FillRect(left + radius, top + height - 1, width - size, 1);
    g.FillRect(left, top + radius, 1, height - size);
    g.FillRect(left + width - 1, top + radius, 1, height - size);
    if (radius <= 0) return;
    g.DrawArc(right, top, size, size, 0, 90, 1);
    g.DrawArc(left, top, size, size, 90, 90, 1);
    g.DrawArc(left, bottom, size, size, 180, 90, 1);
    g.DrawArc(right, bottom, size, size, 270, 90, 1);
}

}  // namespace

void FillRectColor(Graphics2D& g, const IntRect& box, ColorArgb color) {
    g.SetColor(color);
    g.FillRect(box.x, box.y, box.width, box.height);
}

void DrawRectColor(Graphics2D& g, const IntRect& box, ColorArgb color) {
    g.SetColor(color);
    g.DrawRect(box.x, box.y, box.width, box.height);
}

void DrawLayeredFrame(Graphics2D& g, const IntRect& box, FrameColors colors) {
    if (colors.empty()) return;
    const bool isSolid = std::ranges::all_of(colors, [](ColorArgb color) { return color.A() == 255; });
    const int shorter = std::min(box.width, box.height);
    // A quarter of the shorter side in whole units, at most 3: a side of 10 gives 2, and below 4
    // the corners are square.
    float radius = std::min(CornerRadius, static_cast<float>(shorter / 4));
    IntRect layer = box;
    for (const ColorArgb& color : colors) {
        g.SetColor(color);
        // Opaque layers are filled whole, each covering the middle of the one before. Translucent
        // ones would mix there, so just the last is filled and the others are outlines. Addresses
        // are compared because the same colour may occur twice.
        if (isSolid || &color == &colors.back()) {
            if (color.A() > 0) g.FillRoundRect(layer.x, layer.y, layer.width, layer.height, radius);
        } else {
            DrawRoundedOutline(g, layer, radius);
        }
        layer = Inset(layer, 1);
        radius = std::max(radius - 1, 0.0f);
    }
}

void FillRoundedRect(Graphics2D& g, const IntRect& box, int radius) {
    g.FillRoundRect(box.x, box.y, box.width, box.height, radius);
}

namespace FrameDraw {

void Line(Graphics2D& g, IntPair from, IntPair to, ColorArgb color) {
    g.SetColor(color);
    g.DrawLine(from.x, from.y, to.x, to.y, 1);
}

void DashedLine(Graphics2D& g, IntPair from, IntPair to, ColorArgb color) {
    // Steps along x only, so a vertical line draws nothing. From 0 to 10 the dashes start at 0, 3,
    // 6 and 9.
    for (int x = from.x; x < to.x; x += 3) Line(g, {x, from.y}, {x + 1, to.y}, color);
}

void Outline(Graphics2D& g, const IntRect& box, FrameColors colors) {
    IntRect outline = {box.x, box.y, box.width + 1, box.height + 1};
    for (const ColorArgb color : colors) {
        DrawRectColor(g, outline, color);
        outline = Inset(outline, 1);
    }
}

void BevelBox(Graphics2D& g, const IntRect& box, ColorArgb rim, ColorArgb shadow, ColorArgb fill) {
    // In a box 20 wide the shadow runs down column 18 and the fill takes 1 to 17, which leaves 0
    // and 19 to the rim.
    const IntPair corner = {box.Right() - 2, box.Bottom() - 2};
    DrawRectColor(g, box, rim);
    Line(g, {box.x + 1, corner.y}, corner, shadow);
    Line(g, {corner.x, box.y + 1}, corner, shadow);
    FillRectColor(g, {box.x + 1, box.y + 1, box.width - 3, box.height - 3}, fill);
}

void Band(Graphics2D& g, const IntRect& box, ColorArgb rim, ColorArgb fill) {
    FillRectColor(g, {box.x, box.y, box.width, 1}, rim);
    FillRectColor(g, {box.x, box.y + 1, box.width, box.height - 2}, fill);
    FillRectColor(g, {box.x, box.Bottom() - 1, box.width, 1}, rim);
}

void ThickBand(Graphics2D& g, const IntRect& box, ColorArgb rim, ColorArgb line, ColorArgb fill) {
    constexpr int Rim = 5, Edge = Rim + 1;
    // Below 6 rows nothing is drawn. 20 rows give 5 of rim, 1 of line, 8 of fill, 1 of line and 5
    // of rim; 12 leave no fill.
    if (box.height < Edge) return;

    const auto fillRows = [&](int top, int count, ColorArgb color) {
        FillRectColor(g, {box.x, top, box.width, count}, color);
    };
    fillRows(box.y, Rim, rim);
    if (box.height > 2 * Edge) fillRows(box.y + Edge, box.height - 2 * Edge, fill);
    if (box.height > Edge) {
        fillRows(box.y + Rim, 1, line);
        fillRows(box.Bottom() - Edge, 1, line);
    }
    fillRows(box.Bottom() - Rim, Rim, rim);
}

void Gradient(Graphics2D& g, const IntRect& box, ColorArgb top, ColorArgb bottom, int phase) {
    constexpr int Rows = 4;
    if (box.width < 1 || box.height < 1) return;

    // The 1 keeps the divisor above 0 in boxes lower than 4 rows.
    const int steps = box.height / Rows + 1;
    int step = phase / Rows;
    const auto mix = [&](int from, int to) { return (from * steps + (to - from) * step) / steps; };
    // The phase shortens the first band and skips steps: 16 rows from 100 to 200 at phase 6 give 2
    // rows of 120, 4 each of 140, 160 and 180, and 2 of 200.
    int rows = phase % Rows > 0 ? phase % Rows : Rows;
    for (int y = box.y; y < box.Bottom(); y += rows, rows = Rows, ++step) {
        const ColorArgb color(mix(top.R(), bottom.R()), mix(top.G(), bottom.G()), mix(top.B(), bottom.B()));
        FillRectColor(g, {box.x, y, box.width, std::min(rows, box.Bottom() - y)}, color);
    }
}

}  // namespace FrameDraw

}  // namespace game
