#pragma once

#include <cstdint>
#include <string_view>

#include "game/context/packs/Sheet.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
class KeyframeSpriteAnimation;
}  // namespace vorel

namespace game {

class SpriteQueue;

// Numbers in the fonts of `DigitFont`. Besides digits and spaces these know , x K + - / G % : and the sign
// for people. A comma is narrower than the rest.

/// What becomes of a minus at the start.
enum class Minus { Shown, Dropped };

// Drawn at once. They answer the width.

int DrawNumberBox(vorel::Graphics2D& g, int64_t value, int32_t font, int x, int y,
                  int32_t anchor = vorel::Anchor::LeftTop, int percent = 100, Minus minus = Minus::Shown);
/// With a comma before every three digits: the fonts' own looks as the language wants it.
int DrawGroupedNumber(vorel::Graphics2D& g, int64_t value, int32_t font, int x, int y,
                      int32_t anchor = vorel::Anchor::LeftTop, int percent = 100);
/// Not for texts of `FormatGrouped`, whose separators these fonts don't know.
int DrawTextBoxDefaultFont(vorel::Graphics2D& g, const vorel::Text& text, int32_t font, int x, int y,
                           int32_t anchor = vorel::Anchor::LeftTop, int percent = 100,
                           Minus minus = Minus::Shown);

/// A font of any pack, and how its glyphs are set.
struct GlyphStyle {
    const vorel::KeyframeSpriteAnimation& glyphs;
    int32_t font;  // its entry: some set their signs a little differently
    int percent = 100;
    Minus minus = Minus::Shown;
    int spacing = 0;
    int extraWidth = 0;  // of each glyph, before it is scaled
    int track = 0;
};
int DrawTextBox(vorel::Graphics2D& g, std::u16string_view text, const GlyphStyle& style, int x, int y,
                int32_t anchor);
int DrawNumberBoxOnSheet(vorel::Graphics2D& g, int64_t value, const GlyphStyle& style, int x, int y,
                         int32_t anchor);

// Among the sprites of the map

/// What is queued, and where.
struct SpritePlace {
    Sheet sheet;
    int32_t entry;
    int32_t order;
    int x, y;
};
/// Only the anchor across counts. For the alpha, see `SpriteBlend::FromCode`.
void DrawSpriteNumber(SpriteQueue& sprites, const SpritePlace& place, std::u16string_view text,
                      int32_t anchor = vorel::Anchor::Left, int alpha = 255);
void DrawSpriteNumber(SpriteQueue& sprites, const SpritePlace& place, int64_t value,
                      int32_t anchor = vorel::Anchor::Left, int alpha = 255);
enum class Fills { Rightward, Upward };
/// Time 0 is the trough, time 1 the fill, which takes the next order.
void DrawSpriteGauge(SpriteQueue& sprites, const SpritePlace& place, int percent, Fills fills);

// Widths

// As `DrawTextBox` sets them: all glyphs alike but the comma
int MeasureNumberTextWidth(std::u16string_view text, int32_t font, int percent = 100);
int MeasureNumberWidth(int64_t value, int32_t font, int percent = 100);
// As `DrawSpriteNumber` sets them: each glyph as wide as it is
int GlyphWidth(char16_t letter, int32_t font);
int SpriteDigitsWidth(std::u16string_view text, int32_t font);

// Nothing asks for these now

// The same, but a full stop is 1 wide
int DigitTextWidth(std::u16string_view text, int32_t font);
int DigitTextWidthSpaced(std::u16string_view text, int32_t font, int spacing);  // before, between and after

// As `DrawSpriteNumber` sets them
int SpriteNumberWidth(int64_t value, int32_t font);

}  // namespace game
