/*
 * Sets numbers and short texts in picture fonts, where a font is an animation and each glyph is
 * one point of its time. DrawTextBox draws at once and moves its pen by a common width, taken from
 * the digit 0 and corrected by SetLetter for single letters. DrawSpriteNumber queues sprite
 * commands instead and steps by each glyph's own width. Both add up the whole width before the
 * first glyph, because the anchor decides where the pen starts.
 */
#include "game/drawing/SpriteNumbers.h"

#include <algorithm>
#include <array>
#include <optional>

#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/field/painting/SpriteQueue.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using std::u16string_view;
using vorel::AnimationTrack;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::KeyframeSpriteAnimation;

namespace {

/// The times of a font, after the digits.
namespace Glyph {
enum : int {
    Times = 10,  // in the clock's font a colon
    Comma = 11,
    Thousand = 12,
    Plus = 14,
    Minus = 15,
    Slash = 16,
    Coin = 17,
    People = 20,
    Rank = 22,
    Percent = 23,
    Points = 24,
    HundredMillion = 25,
    Multiple = 26,
    Range = 27,
};
}  // namespace Glyph

// Signs of the base language
constexpr char16_t TenThousandSign = u'\u4E07', HundredMillionSign = u'\u5104', YenSign = u'\u5186';
constexpr char16_t PeopleSign = u'\u4EBA', RankSign = u'\u4F4D', PointsSign = u'\u70B9';
constexpr char16_t MultipleSign = u'\u500D', RangeSign = u'\uFF5E', TimesSign = u'\u00D7';

// Truncates: 7 gives 3, 8 still gives 3 and 14 gives 6. SumAdvances and SetLetter both use it,
// which keeps the measured width and the pen in step at a comma.
int CommaWidth(int digitWidth) {
    return digitWidth * 3 / 7;
}

/// How a letter is set in a font whose glyphs are all equally wide.
struct GlyphSetting {
    std::optional<int> glyph;  // nothing: a gap
    IntPair offset = {-1, 0};  // from the pen
    // Added to the common advance, so a negative value narrows the letter. DrawTextBox doesn't
    // scale it.
    int extraAdvance = 0;
    // Where false, the glyph is drawn at 100 percent, though the advance still follows the style's
    // percentage.
    bool isScaled = true;
};

// Subtracting the advance cancels it in DrawTextBox, so a colon moves the pen by a fixed 3, 8 or 7
// plus the spacing, whatever the scale: an advance of 12 in the small font gets an extra of -9.
GlyphSetting SetColon(int32_t font, int advance) {
    if (font == DigitFont::Small) return {Glyph::Times, {-1, 0}, 3 - advance};
    if (font == DigitFont::Normal) return {Glyph::Times, {1, 0}, 8 - advance};
    return {Glyph::Times, {0, 0}, 7 - advance};
}

GlyphSetting Unscaled(int glyph, IntPair offset, int extraAdvance = 0) {
    return {glyph, offset, extraAdvance, false};
}

// A letter without a case has no glyph, and DrawTextBox leaves a gap of a full advance for it. A
// space is set that way.
GlyphSetting SetLetter(char16_t letter, int32_t font, int advance) {
    if (letter >= u'0' && letter <= u'9') return {letter - u'0'};
    switch (letter) {
        case u',':
            return {Glyph::Comma, {-2, 0}, CommaWidth(advance) - advance};
        case u'-':
            return {Glyph::Minus};
        case u':':
            return SetColon(font, advance);
        case u'K':
            return {Glyph::Thousand};
        case u'G':
            return {Glyph::Coin, {0, 0}};
        case TenThousandSign:
            return IsBaseLanguage() ? GlyphSetting{Glyph::Thousand} : GlyphSetting{Glyph::Coin, {0, 0}};
        case PeopleSign:
            return {Glyph::People, {0, 0}, 1};
        case u'/':
            return Unscaled(Glyph::Slash, {0, 0});
        case u'+':
            return Unscaled(Glyph::Plus, {-1, 0});
        case u'.':
            return Unscaled(Glyph::Comma, {5, 5});
        case u'%':
            return Unscaled(Glyph::Percent, {-1, 0}, 2);
        case u'x':
        case TimesSign:
            return Unscaled(Glyph::Times, {1, 0}, 1);
        case RankSign:
            return Unscaled(Glyph::Rank, {0, 0}, 2);
        case HundredMillionSign:
            return Unscaled(Glyph::HundredMillion, {0, 0}, 1);
        case PointsSign:
            return Unscaled(Glyph::Points, {-1, 0});
        case MultipleSign:
            return Unscaled(Glyph::Multiple, {-1, 0});
        case RangeSign:
            return IsBaseLanguage() ? Unscaled(Glyph::Range, {1, 0}) : GlyphSetting();
        default:
            return {};
    }
}

void DrawGlyph(Graphics2D& g, const GlyphStyle& style, const GlyphSetting& setting, IntPair pen) {
    if (!setting.glyph) return;
    const IntPair place = pen + setting.offset;
    const int percent = setting.isScaled ? style.percent : 100;
    DrawImagePartsScaled(
        g, place.x, place.y, style.glyphs, *setting.glyph, AnimationTrack(style.track), percent);
}

// A backslash is neither drawn nor counted. SumAdvances and the loop in DrawTextBox both ask here;
// if just one of them skipped a letter, anchored text would shift.
bool TakesRoom(char16_t letter) {
    return letter != u'\\';
}

// Counts the spacing after the last letter too, which DrawTextBox takes off again. "1,234" with an
// advance of 7 and no spacing is 5 * 7 - 1 * (7 - 3) = 31, the same as 7 + 3 + 7 + 7 + 7.
int SumAdvances(u16string_view text, int advance, int spacing = 0) {
    const int letters = static_cast<int>(std::ranges::count_if(text, TakesRoom));
    const int commas = static_cast<int>(std::ranges::count(text, u','));
    return letters * (advance + spacing) - commas * (advance - CommaWidth(advance));
}

bool Has(u16string_view text, char16_t letter) {
    return text.find(letter) != u16string_view::npos;
}

/// The glyph of a letter in a text among the map's sprites.
int GetSpriteGlyph(char16_t letter) {
    switch (letter) {
        case u',':
            return Glyph::Comma;
        case u'K':
        case TenThousandSign:
            return Glyph::Thousand;
        case u'+':
            return Glyph::Plus;
        case u'G':
        case YenSign:
            return Glyph::Coin;
        case PeopleSign:
            return Glyph::People;
        case u'%':
            return Glyph::Percent;
        default:
            // Any other letter gives its distance from the digit 0, which may lie outside the
            // font: a space gives 32 - 48 = -16. GetGlyphWidth has to check the range before the
            // number is used.
            return letter - u'0';
    }
}

// Answers 0 for a letter without a glyph in this font, and DrawSpriteNumber skips the letter on
// that 0. A comma counts for three sevenths of its own cell.
int GetGlyphWidth(const KeyframeSpriteAnimation& font, char16_t letter) {
    const int glyph = GetSpriteGlyph(letter);
    if (glyph < 0 || glyph >= font.GetPeriod()) return 0;
    const int width = font.GetPartBox(glyph, AnimationTrack(0)).width;
    return letter == u',' ? CommaWidth(width) : width;
}

int SumGlyphWidths(const KeyframeSpriteAnimation& font, u16string_view text) {
    int width = 0;
    for (const char16_t letter : text) width += GetGlyphWidth(font, letter);
    return width;
}

SpriteCommand MakeCommand(const SpritePlace& place) {
    return {.sheet = place.sheet, .entry = place.entry, .order = place.order, .x = place.x, .y = place.y};
}

}  // namespace

int DrawNumberBox(Graphics2D& g, int64_t value, int32_t font, int x, int y, int32_t anchor, int percent,
                  Minus minus) {
    return DrawNumberBoxOnSheet(
        g, value, {GetPackEntry(Sheet::Interface, font), font, percent, minus}, x, y, anchor);
}

int DrawGroupedNumber(Graphics2D& g, int64_t value, int32_t font, int x, int y, int32_t anchor, int percent) {
    return DrawTextBox(g,
                       DigitText::Grouped(value).View(),
                       {GetPackEntry(Sheet::Interface, font), font, percent},
                       x,
                       y,
                       anchor);
}

int DrawTextBoxDefaultFont(Graphics2D& g, const vorel::Text& text, int32_t font, int x, int y, int32_t anchor,
                           int percent, Minus minus) {
    return DrawTextBox(
        g, text.View(), {GetPackEntry(Sheet::Interface, font), font, percent, minus}, x, y, anchor);
}

int DrawNumberBoxOnSheet(Graphics2D& g, int64_t value, const GlyphStyle& style, int x, int y,
                         int32_t anchor) {
    return DrawTextBox(g, DigitText({}, value).View(), style, x, y, anchor);
}

int DrawTextBox(Graphics2D& g, u16string_view text, const GlyphStyle& style, int x, int y, int32_t anchor) {
    // Comes before measuring, so that a dropped minus leaves no room either. Only one at the very
    // start is taken.
    if (style.minus == Minus::Dropped && text.starts_with(u'-')) text.remove_prefix(1);

    const IntRect cell = style.glyphs.GetPartBox(0, AnimationTrack(0));
    // Widened first, then scaled and truncated: a cell of 7 with an extra width of 1 at 150
    // percent gives 12. The spacing isn't scaled.
    const int advance = (cell.width + style.extraWidth) * style.percent / 100;
    int width = SumAdvances(text, advance, style.spacing) - style.spacing;
    // These corrections change the anchored and returned width alone; the pen's steps come from
    // SetLetter. Having both signs still adds just 1.
    if (Has(text, TenThousandSign) || Has(text, HundredMillionSign)) width += 1;
    if (style.font == DigitFont::Normal && Has(text, u'.')) width -= 6;
    const IntPair start = Graphics2D::AnchorOffsetInt(x, y, width, cell.height * style.percent / 100, anchor);

    IntPair pen = start;
    for (const char16_t letter : text) {
        if (!TakesRoom(letter)) continue;

        const GlyphSetting setting = SetLetter(letter, style.font, advance);
        DrawGlyph(g, style, setting, pen);
        pen.x += style.spacing + advance + setting.extraAdvance;
    }
    return width;
}

void DrawSpriteNumber(SpriteQueue& sprites, const SpritePlace& place, u16string_view text, int32_t anchor,
                      int alpha) {
    const KeyframeSpriteAnimation& font = GetPackEntry(place.sheet, place.entry);
    SpriteCommand command = MakeCommand(place);
    command.blend = SpriteBlend::FromCode(alpha);
    const auto add = [&](int glyph, int x) {
        command.time = glyph;
        command.x = x;
        sprites.AddSpriteCommand(command);
    };

    // Summed from the same widths as the loop's steps. With digits 8 wide and a comma cell of 7,
    // "1,2" is 8 + 3 + 8 = 19 wide; the comma is queued at 7 and the 2 at 11 from the start.
    int pen = Graphics2D::AnchorOffsetInt(place.x, 0, SumGlyphWidths(font, text), 0, anchor).x;
    for (const char16_t letter : text) {
        const int width = GetGlyphWidth(font, letter);
        if (width == 0) continue;

        add(GetSpriteGlyph(letter), letter == u',' ? pen - 1 : pen);
        pen += width;
    }
}

void DrawSpriteNumber(SpriteQueue& sprites, const SpritePlace& place, int64_t value, int32_t anchor,
                      int alpha) {
    DrawSpriteNumber(sprites, place, DigitText({}, value).View(), anchor, alpha);
}

void DrawSpriteGauge(SpriteQueue& sprites, const SpritePlace& place, int percent, Fills fills) {
    constexpr int FillTime = 1;
    SpriteCommand command = MakeCommand(place);
    sprites.AddSpriteCommand(command);
    if (percent <= 0) return;

    const IntRect whole = GetPackEntry(place.sheet, place.entry).GetPartBox(FillTime, AnimationTrack(0));
    const int height = fills == Fills::Upward ? FilledLength(whole.height, percent) : whole.height;
    const int width = fills == Fills::Rightward ? FilledLength(whole.width, percent) : whole.width;
    command.order += 1;
    command.time = FillTime;
    // Going upward, the piece keeps the picture's bottom rows: with 10 of 40 rows filled it starts
    // at row 30. Going rightward the height is whole, so it starts at row 0.
    command.piece = {0, whole.height - height, width, height};
    sprites.AddSpriteCommand(command);
}

// Knows no spacing, extra width or dropped minus, and none of DrawTextBox's corrections for signs
// and full stops. It gives the drawn width for texts and styles without them.
int MeasureNumberTextWidth(u16string_view text, int32_t font, int percent) {
    return SumAdvances(text, GlyphWidth(u'0', font) * percent / 100);
}

int MeasureNumberWidth(int64_t value, int32_t font, int percent) {
    return MeasureNumberTextWidth(DigitText({}, value).View(), font, percent);
}

// Each full stop was summed as a digit and gives back all but 1: "1.5" with digits of 7 is 21 - 6
// = 15.
int DigitTextWidth(u16string_view text, int32_t font) {
    const int stops = static_cast<int>(std::ranges::count(text, u'.'));
    const int digit = GlyphWidth(u'0', font);
    return SumAdvances(text, digit) - stops * (digit - 1);
}

int DigitTextWidthSpaced(u16string_view text, int32_t font, int spacing) {
    const int letters = static_cast<int>(std::ranges::count_if(text, TakesRoom));
    return DigitTextWidth(text, font) + (letters + 1) * spacing;
}

int GlyphWidth(char16_t letter, int32_t font) {
    return GetGlyphWidth(GetPackEntry(Sheet::Interface, font), letter);
}

int SpriteDigitsWidth(u16string_view text, int32_t font) {
    return SumGlyphWidths(GetPackEntry(Sheet::Interface, font), text);
}

int SpriteNumberWidth(int64_t value, int32_t font) {
    return SpriteDigitsWidth(DigitText({}, value).View(), font);
}

}  // namespace game
