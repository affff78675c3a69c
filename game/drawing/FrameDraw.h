#pragma once

#include <initializer_list>
#include <span>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {
class Graphics2D;
}

namespace game {

/// The colours of a frame from the outside in; the last one fills it. An array, or a list in braces that
/// lasts for the call.
struct FrameColors : std::span<const vorel::ColorArgb> {
    using span::span;
    FrameColors(std::initializer_list<vorel::ColorArgb> colors) : span(colors.begin(), colors.size()) {}
};

/// Smaller by so much on each side; larger if negative.
constexpr vorel::IntRect Inset(const vorel::IntRect& box, int units) {
    return {box.x + units, box.y + units, box.width - 2 * units, box.height - 2 * units};
}

// Each of these leaves the colour that it used last.

void FillRectColor(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb color);
/// One unit wide, inside the box.
void DrawRectColor(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb color);
/// Outlines within each other, then the fill, unless that is wholly transparent.
void DrawLayeredFrame(vorel::Graphics2D& g, const vorel::IntRect& box, FrameColors colors);
/// In the current colour.
void FillRoundedRect(vorel::Graphics2D& g, const vorel::IntRect& box, int radius);

/// The frames and bands of the online screens. Their boxes are layered frames.
namespace FrameDraw {

void Line(vorel::Graphics2D& g, vorel::IntPair from, vorel::IntPair to, vorel::ColorArgb color);
void DashedLine(vorel::Graphics2D& g, vorel::IntPair from, vorel::IntPair to, vorel::ColorArgb color);
/// Shows as much of itself as its height has room for, so that it can unfold.
void ThickBand(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb rim, vorel::ColorArgb line,
               vorel::ColorArgb fill);
/// In bands of four rows. `phase`: the rows by which it has begun above the box.
void Gradient(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb top, vorel::ColorArgb bottom,
              int phase = 0);

// Nothing asks for these now

/// An outline for each colour. The first reaches one unit beyond the right and the lower edge.
void Outline(vorel::Graphics2D& g, const vorel::IntRect& box, FrameColors colors);
void BevelBox(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb rim, vorel::ColorArgb shadow,
              vorel::ColorArgb fill);
/// With a rim above and below only.
void Band(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb rim, vorel::ColorArgb fill);

}  // namespace FrameDraw

}  // namespace game
