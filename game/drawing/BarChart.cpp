/*
 * Draws a small bar chart that grows in over time. Tick moves a shared clock on, GrowPercent turns
 * it into how much of a bar shows, and DrawBar scales the bar's full length by that. SetValues
 * fixes the scale, and the constructor goes through it, so the scale is at least 10 before a bar
 * is measured.
 */
#include "game/drawing/BarChart.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/drawing/FrameDraw.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::ColorArgb;
using vorel::IntCurveMath;

namespace {

constexpr int Width = 184, Height = 47, BaselineY = 31;
constexpr int BarWidth = 12, BarPitch = 15;
constexpr int LongestUp = 27, LongestDown = 13;
constexpr int32_t SmallestScale = 10;
constexpr int TicksBetweenBars = 3;
constexpr int SelectedWaitTicks = 20, SelectedGrowTicks = 20, GrowTicks = 10;

constexpr ColorArgb Translucent(int red, int green, int blue) {
    return {red, green, blue, 192};
}

ColorArgb BarColour(int32_t value, bool isSelected) {
    if (value < 0) return isSelected ? Translucent(231, 6, 6) : Translucent(164, 80, 56);
    return isSelected ? Translucent(89, 237, 156) : Translucent(62, 197, 104);
}

}  // namespace

BarChart::BarChart(std::vector<int32_t> values, vorel::IntPair place) : place(place) {
    SetValues(std::move(values));
}

int32_t BarChart::SetValues(std::vector<int32_t> newValues) {
    values = std::move(newValues);
    scale = SmallestScale;
    for (const int32_t value : values) scale = std::max(scale, value);
    return scale;
}

BarChart& BarChart::SetSelected(int index) {
    selected = index;
    return *this;
}

BarChart& BarChart::Restart() {
    time = 0;
    return *this;
}

void BarChart::Tick() {
    if (time < INT32_MAX) ++time;
}

void BarChart::Finish() {
    // Late enough for a selected last bar: with 12 bars it needs 3 * 11 + 40 = 73 ticks, and this
    // sets 76.
    time = TicksBetweenBars * static_cast<int>(values.size()) + SelectedWaitTicks + SelectedGrowTicks;
}

int BarChart::GrowPercent(int index) const {
    // Negative until the bar's turn: bar 4 starts at tick 12, or 32 when selected.
    const int ticks = time - TicksBetweenBars * index;
    if (index == selected)
        return IntCurveMath::EaseValue(0, 100, SelectedGrowTicks, ticks - SelectedWaitTicks, 80);
    return IntCurveMath::EaseValue(0, 100, GrowTicks, ticks, 10);
}

int BarChart::BarLength(int32_t value) const {
    if (value == 0) return 0;
    // Widened first, as the smallest int32_t has no positive counterpart in 32 bits.
    const int64_t percent = std::abs(int64_t{value}) * 100 / scale;
    const int64_t longest = value > 0 ? LongestUp : LongestDown;
    // Negative values don't raise the scale, so they can exceed it: at a scale of 50, -80 would be
    // 20 long and is cut to 13. A tiny value still shows 1.
    return static_cast<int>(std::clamp<int64_t>(percent * longest / 100, 1, longest));
}

void BarChart::DrawAt(vorel::Graphics2D& g, int x, int y) const {
    DrawLayeredFrame(g, {x, y, Width, Height}, {Translucent(117, 117, 117), Translucent(164, 199, 187)});
    // 16 wide against a bar's 12, which leaves 2 on either side of the selected bar.
    FillRectColor(g, {x + 2 + BarPitch * selected, y + 1, 16, Height - 2}, Translucent(209, 237, 239));
    const int baseline = y + BaselineY;
    FrameDraw::Line(g, {x + 1, baseline}, {x + Width - 1, baseline}, Translucent(150, 150, 150));
    for (int i = 0; i < std::ssize(values); ++i) DrawBar(g, i, x + 4 + BarPitch * i, baseline);
}

void BarChart::DrawBar(vorel::Graphics2D& g, int index, int x, int baseline) const {
    const int32_t value = values[index];
    const int length = GrowPercent(index) * BarLength(value) / 100;
    // A bar upwards leaves the row above the baseline free; one downwards starts on the baseline.
    const int top = value < 0 ? baseline : baseline - 1 - length;
    FillRectColor(g, {x, top, BarWidth, length}, BarColour(value, index == selected));
}

}  // namespace game
