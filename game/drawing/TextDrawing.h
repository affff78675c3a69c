#pragma once

#include <cstdint>
#include <span>

#include "game/drawing/FrameDraw.h"
#include "game/drawing/Palette.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
class TextStyle;
}  // namespace vorel

namespace game {

// All texts are translated as they are drawn. A function that is given a colour leaves it set; the others
// draw in the current one. Anchors are those of `vorel::Anchor`.

void DrawTextColoured(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int32_t anchor,
                      vorel::ColorArgb color);
/// By itself white in ink, as texts stand on pictures and dark ground.
void DrawTextOutlined(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int32_t anchor,
                      vorel::ColorArgb color = Palette::White, vorel::ColorArgb outline = Palette::Ink);
/// At the anchor's point of the box.
void DrawTextOutlinedInBox(vorel::Graphics2D& g, const vorel::Text& text, const vorel::IntRect& box,
                           int32_t anchor, vorel::ColorArgb color, vorel::ColorArgb outline);
/// A text with an icon is centred on x, the icon first and without an outline. Any other goes by the anchor.
void DrawSplitOutlinedText(vorel::Graphics2D& g, const vorel::Text& text, int x, int y,
                           vorel::ColorArgb outline, int32_t anchor);

// Made smaller until they fit. With a line spacing above 0 they are wrapped too.

void DrawTextInBox(vorel::Graphics2D& g, const vorel::Text& text, const vorel::IntRect& box, int32_t anchor,
                   int lineSpacing = 0);
void DrawTextInBoxColoured(vorel::Graphics2D& g, const vorel::Text& text, const vorel::IntRect& box,
                           int32_t anchor, vorel::ColorArgb color, int lineSpacing = 0);

// In the middle of a layered frame

void DrawFramedCentredText(vorel::Graphics2D& g, const vorel::Text& text, vorel::ColorArgb color,
                           const vorel::IntRect& box, FrameColors frame);

// Columns

/// Where the lines of a column stand.
struct Column {
    constexpr int GetY(int line) const { return y + line * step; }

    int x, y;  // of the first
    int step;  // down to the next
    int32_t anchor = vorel::Anchor::LeftTop;
};
/// An empty or null line keeps its step.
void DrawTextLines(vorel::Graphics2D& g, std::span<const vorel::Text> lines, const Column& column,
                   vorel::ColorArgb color, int fontSize);
/// Lines to write on.
void DrawRules(vorel::Graphics2D& g, int count, const Column& column, int width, vorel::ColorArgb color);

// Sizes

/// As it would be drawn now.
int TextWidth(const vorel::Graphics2D& g, const vorel::Text& text);

// Nothing asks for these now

/// At the corner of a box of this size that is anchored at (x, y).
void DrawTextOutlinedShifted(vorel::Graphics2D& g, const vorel::Text& text, const vorel::IntRect& box,
                             int32_t anchor, vorel::ColorArgb outline);
void DrawOutlinedTextWithStyle(vorel::Graphics2D& g, const vorel::TextStyle& style, const vorel::Text& text,
                               int x, int y, vorel::ColorArgb outline);

// Made smaller until they fit

/// Lines at that spacing, in a box without limits.
void DrawTextAt(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int32_t anchor, int lineSpacing);

// In the middle of a layered frame
void DrawFramedCentredMarkupText(vorel::Graphics2D& g, const vorel::Text& text, vorel::ColorArgb color,
                                 const vorel::IntRect& box, FrameColors frame);

// Columns
void DrawTextLinesColoured(vorel::Graphics2D& g, std::span<const vorel::Text> lines, const Column& column,
                           std::span<const vorel::ColorArgb> colors, int fontSize);

// Sizes

/// Changes the style, and draws in it from now on. A size below 0 changes nothing.
void SetFontSize(vorel::Graphics2D& g, vorel::TextStyle& style, int size);
bool IsHalfWidthChar(char16_t unit);
/// A half-width letter counts 1, any other 2.
int TextWidthUnits(const vorel::Text& text);

}  // namespace game
