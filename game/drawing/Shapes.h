#pragma once

#include <cstdint>
#include <optional>

#include "game/drawing/FrameDraw.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {
class DrawingGuard;
class Graphics2D;
}  // namespace vorel

namespace game {

// Colours and blending

/// Ordinary opacity until the guard goes; at 0 or less nothing is seen.
vorel::DrawingGuard SetAlpha(vorel::Graphics2D& g, int alpha);

// Fills and frames. For outlines around a plain fill, see `DrawLayeredFrame`.

void FillRectAlpha(vorel::Graphics2D& g, vorel::ColorArgb color, const vorel::IntRect& box, int alpha);
/// A veil over what can't be chosen. It stays readable.
void PaleRect(vorel::Graphics2D& g, const vorel::IntRect& box);
/// Half-transparent black: not available.
void ShadeRect(vorel::Graphics2D& g, const vorel::IntRect& box);
/// The whole view, wherever the origin is.
void FillView(vorel::Graphics2D& g, vorel::ColorArgb color, int alpha = 255);
/// The shadow lies along the right and the lower edge.
void DrawTwoToneFrame(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb rim,
                      vorel::ColorArgb shadow);

struct VerticalGradient {
    vorel::ColorArgb top, bottom;
    int band = 2;  // rows of one colour
};
void FillVerticalGradient(vorel::Graphics2D& g, const vorel::IntRect& box, const VerticalGradient& gradient);
/// Inside an outline for each of the colours.
void DrawGradientBox(vorel::Graphics2D& g, const vorel::IntRect& box, FrameColors outlines,
                     const VerticalGradient& gradient);

// Bars

/// How much of a length a percentage fills: never more than all, and something for anything above 0.
int FilledLength(int length, int percent);
void DrawPercentBar(vorel::Graphics2D& g, const vorel::IntRect& box, int percent, vorel::ColorArgb color);

// Placing

/// Where a box lies in an area. An edge counts over a centre.
namespace Align {
constexpr int32_t Left = 1, Center = 2, Right = 4, Top = 16, Bottom = 64, HCenter = 256, VCenter = 512;
}

/// In the units in which it is being drawn.
vorel::IntPair GetViewSize();
/// The upper left corner of a box of this size.
vorel::IntPair AnchorBox(vorel::IntPair size, const vorel::IntRect& area, int32_t align);
/// The upper left corner of a box of this size in the middle of the view.
vorel::IntPair CentreInPlayArea(vorel::IntPair size);
/// Nothing: they don't overlap.
std::optional<vorel::IntRect> IntersectRects(const vorel::IntRect& a, const vorel::IntRect& b);
/// What the present clip leaves of the box.
std::optional<vorel::IntRect> ClipToCurrent(const vorel::Graphics2D& g, const vorel::IntRect& box);
/// Narrows the clip until the guard goes.
vorel::DrawingGuard ClipTo(vorel::Graphics2D& g, const vorel::IntRect& box);

// Nothing asks for these now

// Colours and blending

/// Opaque, whatever the colour was.
constexpr vorel::ColorArgb AddToRgb(vorel::ColorArgb color, int red, int green, int blue) {
    return {color.R() + red, color.G() + green, color.B() + blue};
}

// Fills and frames
void FillRectHalfAlpha(vorel::Graphics2D& g, vorel::ColorArgb color, const vorel::IntRect& box);
/// A rim around a fill, with the shadow outside the box.
void DrawFramedBox(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb rim,
                   vorel::ColorArgb fill, vorel::ColorArgb shadow);

// Bars
enum class GaugeFrame { Framed, None };
/// Two lines in a dark trough.
void DrawGauge(vorel::Graphics2D& g, const vorel::IntRect& box, int percent, vorel::ColorArgb upper,
               vorel::ColorArgb lower, GaugeFrame frame = GaugeFrame::Framed);

// Placing
void ShiftOriginY(vorel::Graphics2D& g, int dy);
/// Sets the origin for a layout of 240 x 240 in the middle of the view.
void CentreOrigin240(vorel::Graphics2D& g);

}  // namespace game
