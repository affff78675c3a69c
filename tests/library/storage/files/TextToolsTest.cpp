/*
 * Checks the text helpers: splitting, escapes, replacing, joining, padding, widening, finding a
 * charset and formatting numbers. Most tests call a function with literal input and compare the
 * whole result; the larger ones run through a table of named cases. Null and empty input are
 * covered in many places, because the functions treat them differently: some give them back, some
 * skip them and one raises an error.
 */
#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/NumberText.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

namespace {

// Turns the result into a vector, which can be compared with the expected list and printed on a
// failure.
std::vector<Text> Parts(const Array<Text>& parts) {
    return {parts.begin(), parts.end()};
}

}  // namespace

TEST(TextTools, Splits) {
    using Texts = std::vector<Text>;
    // Null and empty text give no parts at all, while a lone separator gives two empty ones.
    // Trimming comes before the removal of empty parts, so the single space in the fourth case
    // disappears. With escapes, two backslashes become one first, and the comma behind them still
    // separates.
    const struct {
        const char* name;
        Text text;
        SplitOptions options;
        Texts expected;
    } cases[] = {
        {"null", nullptr, {}, {}},
        {"empty", u"", {}, {}},
        {"empty part between", u"a,,b", {}, {u"a", u"", u"b"}},
        {"empty parts removed", u"a, ,b,", {.trim = true, .removeEmpty = true}, {u"a", u"b"}},
        {"only a separator", u",", {}, {u"", u""}},
        {"trimmed", u"  ,\tx\r", {.trim = true}, {u"", u"x"}},
        {"the wide space of Japanese stays", u"　x", {.trim = true}, {u"　x"}},
        {"escaped separators", u"a\\,b\\,c,d", {.escapes = true}, {u"a,b,c", u"d"}},
        {"escaped backslash before a separator", u"a\\\\,b", {.escapes = true}, {u"a\\", u"b"}},
        {"escaped separator at the end", u"a\\,", {.escapes = true}, {u"a,"}},
        {"backslashes without escapes", u"a\\,b", {}, {u"a\\", u"b"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Parts(TextTools::Split(c.text, u",", c.options)), c.expected);
    }
    // The separator counts as a whole, parts are trimmed, and the separator at the end leaves an
    // empty part.
    EXPECT_EQ(Parts(TextTools::SplitText(u"a<> b<>", u"<>")), (Texts{u"a", u"b", u""}));
    EXPECT_EQ(Parts(TextTools::SplitText(u"a", u"")), (Texts{u"a"}));
}

TEST(TextTools, SplitsNumbers) {
    // Empty parts are skipped and do not become 0; anything else that is no number raises an
    // error.
    const Array<int32_t> numbers = TextTools::SplitInts(u"1, -2,,3", u",");
    EXPECT_EQ(std::vector<int32_t>(numbers.begin(), numbers.end()), (std::vector<int32_t>{1, -2, 3}));
    EXPECT_THROW(TextTools::SplitInts(u"1,b", u","), FormatError);
}

TEST(TextTools, ResolvesEscapes) {
    // The double backslash is resolved as a pair, so the n behind it stays a letter. An unknown
    // escape vanishes together with its letter, and so does a lone backslash at the end.
    EXPECT_EQ(TextTools::Unescape(u"a\\tb\\nc\\\\n"), u"a\tb\nc\\n");
    EXPECT_EQ(TextTools::Unescape(u"\\q"), u"");
    EXPECT_EQ(TextTools::Unescape(u"a\\"), u"a");
}

TEST(TextTools, ReplacesAndFills) {
    // Inserted text is not searched again, or this call would never end. An empty search text or a
    // null replacement leaves the text as it is.
    EXPECT_EQ(TextTools::ReplaceAll(u"aaa", u"a", u"aa"), u"aaaaaa");
    EXPECT_EQ(TextTools::ReplaceAll(u"aaa", u"", u"b"), u"aaa");
    EXPECT_EQ(TextTools::ReplaceAll(u"aaa", u"a", nullptr), u"aaa");
    EXPECT_EQ(TextTools::ReplaceAll(nullptr, u"a", u"b"), nullptr);

    // The arguments come as one text divided by tabs. A placeholder without an argument stays
    // visible, like {2} here.
    EXPECT_EQ(TextResources::FormatWithArguments(u"{1} of {0}, {1}, {2}", u"ten\ttwo"),
              u"two of ten, two, {2}");
    EXPECT_EQ(TextResources::FormatWithArguments(u"{0}", u""), u"{0}");
    EXPECT_EQ(TextResources::FormatWithArguments(u"{0}", nullptr), u"{0}");
    EXPECT_EQ(TextResources::FormatWithArguments(nullptr, u"x"), nullptr);
}

TEST(TextTools, JoinsWithSeparatorsForLaterNulls) {
    // The first null adds nothing, as there is no text yet to separate from. The later one adds
    // its separator only, which gives the two commas in a row.
    EXPECT_EQ(TextTools::Join(u",", {nullptr, u"1", nullptr, u"2"}), u"1,,2");
    EXPECT_EQ(TextTools::Join(u",", Array<Text>(0)), u"");
    EXPECT_EQ(TextTools::Join(u",", nullptr, 1, nullptr, 2.5f, u"a", u'b', true), u"1,,2.5,a,b,true");
    const Array<Array<int64_t>> rows = {{1, -5'000'000'000}, Array<int64_t>(0), {3}};
    // Nested arrays are joined as if they were one list, and the empty row leaves no double space.
    EXPECT_EQ(TextTools::Join(u" ", rows, IntPair{4, 5}, Text(u"end")), u"1 -5000000000 3 (4, 5) end");
}

TEST(TextTools, PadsByTheBytesOfUtf8) {
    EXPECT_EQ(TextTools::PadLeftSpaces(u"12", 5), u"   12");
    // The two characters take six bytes in UTF-8, so two spaces make up the eight.
    EXPECT_EQ(TextTools::PadLeftSpaces(u"駅前", 8), u"  駅前");
    // The padding character takes three bytes: one gives 5, still short of 6, so a second is added
    // and the result has 8.
    EXPECT_EQ(TextTools::Pad(u"ab", 6, u'駅', PadSide::Right), u"ab駅駅");
    EXPECT_EQ(TextTools::PadLeftSpaces(u"12", -5), u"12");
    // The number is padded as text, so the zeros land in front of the minus sign.
    EXPECT_EQ(TextTools::PadNumberLeft(-5, 4, u'0'), u"00-5");
}

TEST(TextTools, WidensPrintableAscii) {
    // Only the characters from ! to ~ are widened; the space and the accented letter stay.
    EXPECT_EQ(TextTools::ToFullWidth(u"A1 !~é"), u"Ａ１ ！～é");
}

TEST(TextTools, DecodesTextOfUnknownCharset) {
    // A null charset means that none fits; the text is still decoded, with U+FFFD for what cannot
    // be read. A U+FFFD that is in the input itself does not speak against UTF-8. The UTF-16 case
    // has its low byte first, so 0x42 and 0x81 make U+8142.
    const struct {
        const char* name;
        Bytes bytes;
        Text charset, expected;
    } cases[] = {
        {"nothing", Bytes(0), u"UTF-8", u""},
        {"only a mark", {0xEF, 0xBB, 0xBF}, u"UTF-8", u""},
        {"plain letters with control characters",
         {'a', 0x1B, 0},
         u"UTF-8",
         Text(std::u16string_view(u"a\x1B\0", 3))},
        {"UTF-8", {0xE9, 0xA7, 0x85}, u"UTF-8", u"駅"},
        {"UTF-8 that holds the replacement character",
         {0xEF, 0xBF, 0xBD, 'a'},
         u"UTF-8",
         u"\xFFFD"
         u"a"},
        {"Shift_JIS", {0x89, 0x77}, u"Shift_JIS", u"駅"},
        {"UTF-16 that ends in a lead byte of Shift_JIS", {'A', 0, 'B', 0x81}, u"UTF-16", u"A\x8142"},
        {"ISO-2022-JP, cut by a foreign byte",
         {0x1B, '$', 'B', 0x31, 0x58, 0x1B, '(', 'B', 0x81},
         u"ISO-2022-JP",
         u"駅\xFFFD"},
        {"cut Shift_JIS", {'a', 0x89}, nullptr, u"a\xFFFD"},
        {"binary", {1, 0x1B, '(', 'B', 0x89}, nullptr, u"\x1\x1B(B\xFFFD"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(TextTools::DetectEncoding(c.bytes), c.charset);
        EXPECT_EQ(TextTools::DecodeText(c.bytes), c.expected);
    }
    EXPECT_THROW(TextTools::DecodeText(nullptr), NullError);
}

TEST(NumberText, CutsDecimals) {
    EXPECT_EQ(NumberText::FormatFixed(5.25, 3, 2), u"  5.25");
    // Digits are cut off and not rounded, so 5.999 gives 5.99. The first number is the least width
    // of the whole part, sign included, and a longer part such as 12 is kept in full.
    EXPECT_EQ(NumberText::FormatFixed(5.999F, 3, 2), u"  5.99");
    EXPECT_EQ(NumberText::FormatFixed(7.0625, 1, 3), u"7.062");
    EXPECT_EQ(NumberText::FormatFixed(12.03125, 1, 2), u"12.03");
    EXPECT_EQ(NumberText::FormatFixed(5.25, 3, 0), u"  5");
    EXPECT_EQ(NumberText::FormatFixed(-0.5, 3, 1), u" -0.5");
}

}  // namespace vorel
