#include "game/drawing/FrameDraw.h"

#include <algorithm>

#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;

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
    int depth = 0;
    for (const ColorArgb color : colors.first(colors.size() - 1))
        DrawRectColor(g, Inset(box, depth++), color);
    if (colors.back().A() > 0) FillRectColor(g, Inset(box, depth), colors.back());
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

    const int steps = box.height / Rows + 1;
    int step = phase / Rows;
    const auto mix = [&](int from, int to) { return (from * steps + (to - from) * step) / steps; };
    int rows = phase % Rows > 0 ? phase % Rows : Rows;
    for (int y = box.y; y < box.Bottom(); y += rows, rows = Rows, ++step) {
        const ColorArgb color(mix(top.R(), bottom.R()), mix(top.G(), bottom.G()), mix(top.B(), bottom.B()));
        FillRectColor(g, {box.x, y, box.width, std::min(rows, box.Bottom() - y)}, color);
    }
}

}  // namespace FrameDraw

}  // namespace game
