/*
 * Loads the test font and checks what it measures and lays out: widths with kerning, the order of
 * Hebrew letters, broken UTF-16, glyphs borrowed from other fonts, and loading by name and style.
 * Widths are mostly compared with each other, so few figures depend on the font file.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "engine/drawing/Font.h"
#include "tests/engine/drawing/TestFont.h"

using engine::Font;
using engine::FontStyle;

TEST(Font, WidthIsTheSumOfLettersAndPairs) {
    const auto font = LoadTestFont();
    ASSERT_TRUE(font);
    const auto width = [&](std::u16string_view text) { return font->Width(text, 100); };

    EXPECT_LT(width(u"AV"), width(u"A") + width(u"V")) << "no kerning";
    // Each letter costs one step, whatever stands before the last one.
    for (const std::u16string text : {u"AVATAR", u"office ffl", u"漢字AVかな", u"Привет, То."}) {
        float sum = width(text.substr(0, 1));
        // Adds what each letter costs after the one before it. For AVA that is A, then AV less A,
        // then VA less V, which leaves each letter and each pair counted once.
        for (size_t i = 1; i < text.size(); ++i)
            sum += width(text.substr(i - 1, 2)) - width(text.substr(i - 1, 1));
        EXPECT_NEAR(width(text), sum, 0.01f);
    }
    // The widest line counts, not the sum of the lines.
    EXPECT_EQ(width(u"wide line\ni"), width(u"wide line"));
    EXPECT_EQ(width(u""), 0);

    const auto bold = LoadTestFont(FontStyle::Bold);
    EXPECT_GE(bold->Width(u" ", 100), bold->Width(u".", 100));
}

TEST(Font, SetsHebrewOutFromRightToLeft) {
    const auto font = LoadTestFont();
    const auto indexesOf = [&](std::initializer_list<std::u16string_view> texts) {
        std::vector<uint32_t> indexes;
        for (const std::u16string_view text : texts)
            for (const auto& glyph : font->Layout(text)->glyphs) indexes.push_back(glyph.index);
        return indexes;
    };
    // The second list spells the glyphs in order from left to right. The space between the Hebrew
    // words turns over with them, while the mark and the digits behind them stay at the end.
    EXPECT_EQ(indexesOf({u"Ann \u05D0\u05D1 \u05D2! 12"}),
              indexesOf({u"Ann ", u"\u05D2", u" ", u"\u05D1", u"\u05D0", u"! 12"}));
}

TEST(Font, TakesAnyText) {
    const auto font = LoadTestFont();
    const float box = font->Width(u"\xFFFF", 100);
    EXPECT_GT(box, 0);
    const float spoilt = font->Width(u"\xFFFD", 100);
    EXPECT_EQ(font->Width(u"\xD83D", 100), spoilt) << "first half of a pair";
    EXPECT_EQ(font->Width(u"\xDE00\xD83D", 100), 2 * spoilt) << "halves the wrong way round";
    // These two halves form a valid pair, U+10FFFD, so they measure as one box and not as two
    // spoilt characters.
    EXPECT_EQ(font->Width(u"\xDBFF\xDFFD", 100), box) << "a character that no font has";
    EXPECT_EQ(font->Width(u"a\tb", 100), font->Width(u"a b", 100));
    EXPECT_TRUE(font->HasGlyph(U'漢'));
    EXPECT_FALSE(font->HasGlyph(U'\U0001F600'));
}

TEST(Font, BorrowsFromTheSystemWhatItLacks) {
    const auto font = LoadTestFont();
    const std::u16string_view name = u"Bob سلام";  // every Debian with fontconfig has a font for it
    ASSERT_FALSE(font->HasGlyph(name.back()));
    EXPECT_TRUE(font->CanShow(name));
    EXPECT_FALSE(font->CanShow(u"Bob \xDBFF\xDFFD")) << "a character that no font has";

    const auto layout = font->Layout(name);
    // Each glyph names the font it comes from, and its index counts in that font only, so it must
    // be drawn with glyph.font and not with the font that made the layout.
    EXPECT_EQ(layout->glyphs.front().font, font.get());
    const auto& last = layout->glyphs.back();
    EXPECT_NE(last.font, font.get());
    EXPECT_FALSE(last.font->DrawGlyph(last.index, 20, 0).coverage.empty());
    EXPECT_FLOAT_EQ(std::reduce(layout->advances.begin(), layout->advances.end()), layout->width);
}

TEST(Font, IsFoundByNameAndStyle) {
    const auto font = LoadTestFont();
    // Compares pointers: while a font is held, loading it again gives the same object.
    EXPECT_EQ(LoadTestFont(), font);
    EXPECT_GT(LoadTestFont(FontStyle::Bold)->Width(u"bold", 100), font->Width(u"bold", 100));
    // A name that can't be loaded gives null, so callers must check the result.
    EXPECT_EQ(Font::Load("no such font", FontStyle::Normal), nullptr);
    EXPECT_EQ(Font::Load("../fonts/test", FontStyle::Normal), nullptr);
}
