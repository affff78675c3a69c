/*
 * Checks the sizes and widths a TextStyle reports. A size passes through the letter percentage,
 * which a style keeps until it is synced, and ForLanguage reduces it further unless the innermost
 * text state forbids that. The percentage is shared, so the test that changes it also puts it
 * back.
 */
#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/values/Error.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/text/languages/LetterScale.h"

using namespace vorel;

TEST(TextStyle, SizesBelowThreeStandForTheUsualOnes) {
    TextStyle style;
    EXPECT_EQ(style.GetPixelSize(), 12);
    for (const auto& [size, expected] : {std::pair(0, 12), {1, 14}, {2, 16}, {3, 3}, {20, 20}}) {
        style.SetFontSize(size);
        EXPECT_EQ(style.GetPixelSize(), expected);
    }
    EXPECT_THROW(style.SetFontSize(-1), IndexError);

    // Size 1 stands for 14, and half of it is 7. The style stays at 7 after the percentage changes
    // back, until it is synced again.
    style.SetFontSize(1);
    LetterScale::SetDefaultPercent(50);
    style.SyncPercent();
    LetterScale::SetDefaultPercent(100);
    EXPECT_EQ(style.GetPixelSize(), 7);
    style.SyncPercent();
    EXPECT_EQ(style.GetPixelSize(), 14);
}

TEST(TextStyle, LanguagesMakeLettersALittleSmaller) {
    TextStyle style;
    // The sizes fit four fifths rounded up, but no less than 5: 8 gives 6.4 and so 7, while 5
    // would give 4 and stays 5.
    for (const auto& [size, expected] : {std::pair(20, 16), {12, 10}, {8, 7}, {6, 5}, {5, 5}}) {
        style.SetFontSize(size);
        EXPECT_EQ(style.ForLanguage().GetPixelSize(), expected);
        const FittedText fitted;
        EXPECT_EQ(style.ForLanguage().GetPixelSize(), size);
    }
}

TEST(TextStyle, TheInnermostTextStateDecidesWhetherLettersShrink) {
    const TextStyle style;
    const TextStateGuard off = TextStyle::PushTextState(false);
    {
        const TextStateGuard on = TextStyle::PushTextState(true);
        EXPECT_TRUE(style.ShouldReduceFont());
        // FittedText counts as a text state too, and being the innermost it wins over the one that
        // allows shrinking.
        const FittedText fitted;
        EXPECT_FALSE(style.ShouldReduceFont());
    }
    EXPECT_FALSE(style.ShouldReduceFont());
}

TEST(TextStyle, MeasuresLettersAsTheyWillBeDrawn) {
    const TextStyle style;
    const std::u16string_view text = u"AVATAR, express \U0001F600";
    const float width = style.LetterWidth(text, 100);
    // The width is given back in unscaled units. At 450 percent 12 becomes exactly 54 pixels and
    // nothing changes; at 137 the size is cut to 16 pixels, so the text comes out slightly
    // narrower.
    EXPECT_GT(width, 50);
    EXPECT_FLOAT_EQ(style.LetterWidth(text, 450), width);
    EXPECT_LT(style.LetterWidth(text, 137), width) << "16 whole pixels, not 16.44";
    EXPECT_GE(style.LetterWidth(u" ", 100), style.LetterWidth(u".", 100));

    // There is one advance for each UTF-16 unit. The emoji takes two, and its whole width is on
    // the first so that the sum still matches.
    std::vector<float> advances(text.size());
    style.MeasureLetters(text, 100, advances);
    float sum = 0;
    for (const float advance : advances) sum += advance;
    EXPECT_NEAR(sum, width, 0.01f);
    EXPECT_EQ(advances.back(), 0) << "the second half of a pair";

    EXPECT_EQ(style.MeasureWidth(nullptr), 0);
}
