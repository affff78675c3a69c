/*
 * Checks how text with tags is broken into lines, styled and placed. A fixed measure replaces real
 * fonts, so expected widths can be counted by hand. The tests of line breaks and of plain text
 * compare the runs joined by Lines into one string; the tests of looks and alignment read the runs
 * themselves, since joining drops colour, size and position.
 */
#include <gtest/gtest.h>

#include <string>

#include "engine/program/Utf16.h"
#include "library/foundation/maths/Anchor.h"
#include "library/graphics/textboxes/TextLayout.h"

using namespace vorel;

namespace {

/// Letters 10 wide, accents 0.
void MeasureFixed(const TextStyle&, std::u16string_view letters, std::span<float> advances) {
    for (size_t i = 0; i < letters.size(); ++i) {
        const bool isAccent = letters[i] >= u'\u0300' && letters[i] < u'\u0370';
        // A surrogate pair fills two places but counts as one letter, so one of its halves gets 0:
        // "a" and an emoji are 20 wide together.
        advances[i] = isAccent || engine::SplitsPair(letters, i) ? 0 : 10;
    }
}

TextLayoutRules Box(float width) {
    return {.measure = MeasureFixed, .width = width};
}

/// The lines with '|' between them, and "{name}" for items.
std::string Lines(const TextLayout& layout) {
    Text all = u"";
    float y = layout.runs.empty() ? 0 : layout.runs.front().y;
    for (const TextRun& run : layout.runs) {
        // Runs of different letter sizes in one line differ in y too, so this suits texts of one
        // size.
        if (run.y != y) all += u"|";
        y = run.y;
        all += run.item ? u"{" + run.item->name + u"}" : Text(run.letters);
    }
    return all.ToUtf8();
}

}  // namespace

TEST(TextLayout, BreaksLines) {
    // At 70, "one two" fits exactly and "three" moves down. At 50, "ab cd" alone would fit, but
    // the item makes its word longer, so "cd" and the item move together. In the same way the text
    // with "cdef" breaks at its space and not at the tag.
    const struct {
        const char* name;
        Text text;
        float width;
        const char* lines;
    } cases[] = {
        {"words", u"one two three", 70, "one two|three"},
        {"the space before a break takes no room", u"one two", 30, "one|two"},
        {"no width", u"one two three", TextLayoutRules().width, "one two three"},
        {"no spaces", u"abcdefg", 30, "abc|def|g"},
        {"a first word too wide: letters from then on", u"abcdef gh ij", 50, "abcde|f gh|ij"},
        {"a later word too wide", u"ab cdefghi", 40, "ab|cdef|ghi"},
        {"after a line break there's no empty line before it", u"a b\ncdefgh", 40, "a b|cdef|gh"},
        {"narrower than a letter", u"abc", 5, "a|b|c"},
        {"line breaks", u"a<br>b\r\n\nc", 50, "a|b|c"},
        {"pairs stay whole", u"a\U0001F600\U0001F600", 20, "a\U0001F600|\U0001F600"},
        {"accents stay at their letter", u"\u0438\u0306\u0438\u0306", 10, "\u0438\u0306|\u0438\u0306"},
        {"accents at a latin letter", u"ae\u0301", 20, "ae\u0301"},
        {"a word goes on behind a tag", u"ab cd<c=ff0000>ef", 60, "ab|cdef"},
        {"an item belongs to its word", u"ab cd<k=3>", 50, "ab|cd{3}"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Lines(LayOutText(c.text, Box(c.width))), c.lines);
    }
}

TEST(TextLayout, JapanesePunctuationBeginsNoLine) {
    TextLayoutRules rules = Box(30);
    // Three letters fill the line and the full stop would begin the next one, so "う" goes down
    // with it.
    EXPECT_EQ(Lines(LayOutText(u"あいう。え", rules)), "あい|う。え");
    EXPECT_EQ(Lines(LayOutText(u"あい「う」え", rules)), "あい|「う」|え");
    EXPECT_EQ(Lines(LayOutText(u"あ。。。。", rules)), "あ。|。。。") << "wider than the line";
    rules.hangPunctuation = true;
    // The mark now stands outside the width: four letters, 40, in a box of 30.
    EXPECT_EQ(Lines(LayOutText(u"あいう。え", rules)), "あいう。|え");
}

TEST(TextLayout, JapaneseKeepsForeignWordsAndFiguresWhole) {
    TextLayoutRules rules = Box(60);
    rules.wordsHaveSpaces = false;
    EXPECT_EQ(Lines(LayOutText(u"あいうfriendえ", rules)), "あいう|friend|え");
    EXPECT_EQ(Lines(LayOutText(u"No new friends", rules)), "No new|friend|s") << "wider than the line";
    EXPECT_EQ(Lines(LayOutText(u"あいう2,345。", rules)), "あいう|2,345。");
    // "あいう「ab" is 60 and would fit, but the closing bracket may not begin a line and the word
    // stays whole, so all of "「ab」" moves.
    EXPECT_EQ(Lines(LayOutText(u"あいう「ab」え", rules)), "あいう|「ab」え");
    EXPECT_EQ(Lines(LayOutText(u"あ friendships", rules)), "あ|friend|ships");
}

TEST(TextLayout, ShowsWhatIsNoTagAsItIsWritten) {
    // A wrong or missing value makes the whole tag plain text, while a closing tag without its
    // opening one vanishes. In "<<c=0>" the first bracket is text and the second begins a tag.
    const struct {
        Text text;
        const char* shown;
    } cases[] = {
        {u"1 < 2", "1 < 2"},
        {u"<b>bold</b", "<b>bold</b"},
        {u"<c=ff0000", "<c=ff0000"},
        {u"<f=9>x", "<f=9>x"},
        {u"<s=-1>x<s=99999>", "<s=-1>x<s=99999>"},
        {u"<i=coin,soon>", "<i=coin,soon>"},
        {u"<k=>", "<k=>"},
        {u"<<c=0>", "<"},
        {u"</c></s></f></b></o>x", "x"},
    };
    for (const auto& c : cases) EXPECT_EQ(Lines(LayOutText(c.text, Box(-1))), c.shown);
}

TEST(TextLayout, TagsChangeTheLook) {
    // The tags overlap instead of nesting: "</c>" ends the colour but leaves the size and weight
    // that were opened after it.
    const Text text = u"a<c=ff0000>b<s=20><f=1>c</c>d</s>e<o=0,255,0><b=4>f</f>g</o></b>h";
    TextLayoutRules rules = Box(-1);
    rules.look.color = ColorArgb(1, 2, 3);
    const TextLayout layout = LayOutText(text, rules);

    struct Look {
        std::string letters;
        int32_t color, size;
        bool isBold, hasOutline;
        int32_t blinkPeriod;
        bool operator==(const Look&) const = default;
    };
    std::vector<Look> looks;
    for (const TextRun& run : layout.runs)
        looks.push_back({Text(run.letters).ToUtf8(),
                         run.look.color.Value() & 0xFFFFFF,
                         run.look.style.GetPixelSize(),
                         run.look.style.GetFontStyle() == TextStyle::Weight::Bold,
                         run.look.outline == ColorArgb(0, 255, 0),
                         run.look.blinkPeriod});
    const std::vector<Look> expected = {{"a", 0x010203, 12, false, false, 0},
                                        {"b", 0xFF0000, 12, false, false, 0},
                                        {"c", 0xFF0000, 20, true, false, 0},
                                        {"d", 0x010203, 20, true, false, 0},
                                        {"e", 0x010203, 12, true, false, 0},
                                        {"f", 0x010203, 12, true, true, 4},
                                        {"g", 0x010203, 12, false, true, 4},
                                        {"h", 0x010203, 12, false, false, 0}};
    EXPECT_TRUE(looks == expected);
    // The line is 20 high because of "c", so letters of 12 start at (20 - 12) / 2 = 4.
    EXPECT_EQ(layout.runs[0].y, 4) << "smaller letters stand in the middle of the line";
}

TEST(TextLayout, AlignsInsideTheBoxOrAroundItsCorner) {
    // Two lines of 12 with 2 between them are 26 high, and the second begins 14 below the first.
    // Centred in 50 that gives (50 - 26) / 2 + 14 = 26, around a point -13 + 14 = 1. In a box of
    // 20 the first line stays at 0 instead of -6.
    const struct {
        const char* name;
        float width, height;
        int32_t anchor;
        float x, y;  // of the second of two lines, "abc" and "d"
    } cases[] = {
        {"left top", 100, 50, Anchor::LeftTop, 0, 14},
        {"centre", 100, 50, Anchor::Center, 45, 26},
        {"right bottom", 100, 50, Anchor::Right | Anchor::Bottom, 90, 38},
        {"too high: from the top", 100, 20, Anchor::Left | Anchor::Bottom, 0, 14},
        {"around a point", -1, -1, Anchor::Center, -5, 1},
        {"before a point", -1, -1, Anchor::Right | Anchor::Bottom, -10, -12},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        TextLayoutRules rules = Box(c.width);
        rules.height = c.height;
        rules.anchor = c.anchor;
        rules.lineSpacing = 2;
        const TextLayout layout = LayOutText(u"abc\nd", rules);
        ASSERT_EQ(layout.runs.size(), 2u);
        EXPECT_EQ(layout.runs[1].x, c.x);
        EXPECT_EQ(layout.runs[1].y, c.y);
        EXPECT_EQ(layout.width, 30);
    }
}
