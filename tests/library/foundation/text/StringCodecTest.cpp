/*
 * Checks the way from bytes to text and back for Unicode, Shift_JIS and other charsets chosen by
 * name. Bytes that can't be decoded cost one replacement character, or a NUL in Shift_JIS, and
 * decoding goes on behind them. Bad ranges, unknown charset names and null arguments throw
 * instead.
 */
#include <gtest/gtest.h>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

TEST(StringCodec, SkipsTheMarkOfUtf8) {
    EXPECT_EQ(StringCodec::DecodeUtf8({0xEF, 0xBB, 0xBF, 'a'}), u"a");
    EXPECT_EQ(StringCodec::DecodeUtf8({0xEF, 0xBB, 0xBF}), u"");
    // Two of the three bytes aren't a mark but a character cut short.
    EXPECT_EQ(StringCodec::DecodeUtf8({0xEF, 0xBB}), u"\xFFFD");
    // Decoding a range keeps the mark as a character, even where the range begins with it.
    EXPECT_EQ(StringCodec::DecodeUtf8Range({'a', 0xEF, 0xBB, 0xBF, 'a'}, 1, 3), u"\xFEFF");
    EXPECT_EQ(StringCodec::DecodeWithCharset({0xEF, 0xBB, 0xBF, 'a'}, u"us-ascii"), u"a");
    EXPECT_THROW(StringCodec::DecodeUtf8(nullptr), NullError);
}

TEST(StringCodec, RefusesSlicesOutsideTheArray) {
    const Bytes bytes = {'a', 'b', 'c'};
    EXPECT_EQ(StringCodec::DecodeRangeWithCharset(bytes, 3, 0, u"UTF-8"), u"");
    // Offset 3 with nothing to read was still allowed above, but 4 is not. In the last case offset
    // plus count overflows int32_t.
    const struct { int32_t offset, count; } cases[] = {{2, 2}, {-1, 2}, {1, -1}, {4, 0}, {2, 0x7FFFFFFF}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.offset);
        EXPECT_THROW(StringCodec::DecodeUtf8Range(bytes, c.offset, c.count), IndexError);
    }
}

TEST(StringCodec, DecodesShiftJis) {
    // A lead byte takes the next one with it, so the 0x5C after 0x95 is no backslash. 0xF0 is no
    // lead byte here: it gives a NUL and leaves the letter alone. Expected texts with a NUL need
    // an explicit length, as a plain literal would seem to end there.
    const struct {
        const char* name;
        Bytes bytes;
        Text expected;
    } cases[] = {
        {"letter", {'A'}, u"A"},
        {"backslash, not yen", {0x5C}, u"\\"},
        {"half-width katakana", {0xB1}, u"\xFF71"},
        {"hiragana", {0x82, 0xA0}, u"\x3042"},
        {"kanji whose second byte is a backslash", {0x95, 0x5C}, u"\x8868"},
        {"circled digit", {0x87, 0x40}, u"\x2460"},
        {"last of the extensions", {0xFC, 0x4B}, u"\x9ED1"},
        {"gap", {0x85, 0x40}, Text(u'\0')},
        {"single byte without meaning, then a letter", {0xF0, 0x41}, Text(std::u16string_view(u"\0A", 2))},
        {"no mark to skip", {0xEF, 0xBB, 0xBF}, Text(std::u16string_view(u"\0\xFF7B\xFF7F", 3))},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(StringCodec::DecodeWithCharset(c.bytes, u"shift_jis"), c.expected);
    }
    EXPECT_EQ(StringCodec::ShiftJisDecode({'A', 'A', 0x82, 0xA0, 'A'}, 2, 2), u"\x3042");
    // A lead byte at the end of the range has no second byte to read.
    EXPECT_THROW(StringCodec::ShiftJisDecode({0x81}, 0, 1), IndexError);
}

TEST(StringCodec, KnowsEveryCodeOfShiftJis) {
    int known = 0;
    // The counter is an int because a uint16_t would wrap to 0 after 0xFFFF and the loop would
    // never end.
    for (int code = 0; code <= 0xFFFF; ++code)
        known += StringCodec::LookupShiftJis(static_cast<uint16_t>(code)) != 0;
    EXPECT_EQ(known, 7914);
}

TEST(StringCodec, EncodesAndDecodesByName) {
    const Text text = u"駅 A\xD83D\xDE83";
    // In UTF-8 the characters take 3 + 1 + 1 + 4 = 9 bytes. Where the charset lacks the last one,
    // both halves of its pair become a question mark. ISO-2022-JP needs 12: two escape sequences
    // of 3 around the 2 bytes of the kanji, then 4 single ones.
    const struct {
        Text charset, expected;
        int32_t bytes;
    } cases[] = {
        {u"UTF-8", text, 9},
        {u"utf-16", text, 10},
        {u"US-ASCII", u"? A??", 5},
        {u"Shift_JIS", u"駅 A??", 6},
        {u"ISO-2022-JP", u"駅 A??", 12},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.charset);
        const Bytes bytes = StringUtil::GetBytes(text, c.charset);
        EXPECT_EQ(bytes.Length(), c.bytes);
        EXPECT_EQ(StringCodec::DecodeWithCharset(bytes, c.charset), c.expected);
    }
    // The expected literal is in two parts because the "b" would otherwise be read as another hex
    // digit of the escape.
    EXPECT_EQ(StringCodec::DecodeWithCharset({'a', 0x80, 'b', 0xFF}, u"US-ASCII"),
              u"a\xFFFD"
              u"b\xFFFD");
    EXPECT_THROW(StringCodec::DecodeWithCharset({'a'}, u"no such charset"), FormatError);
    EXPECT_THROW(StringCodec::DecodeWithCharset({'a'}, u""), FormatError);
    EXPECT_THROW(StringCodec::DecodeWithCharset({'a'}, nullptr), NullError);
}

TEST(StringCodec, ABrokenCharacterCostsNoOther) {
    // The expected texts show that decoding resumes right after the broken unit: in EUC-JP the "a"
    // behind the lone 0xB1 is kept, not swallowed as its second byte. 0x110000 is the first number
    // above the Unicode range.
    const struct {
        const char* name;
        Text charset;
        Bytes bytes;
        Text expected;
    } cases[] = {
        {"first half of a pair alone", u"UTF-16LE", {0x3D, 0xD8, 'a', 0, 'b', 0}, u"\uFFFDab"},
        {"second half alone", u"UTF-16BE", {0, 'a', 0xDE, 0x83, 0, 'b'}, u"a\uFFFDb"},
        {"above the last character", u"UTF-32LE", {0, 0, 0x11, 0, 'a', 0, 0, 0}, u"\uFFFDa"},
        {"half of a pair", u"utf-32be", {0, 0, 0xD8, 0x3D, 0, 0, 0, 'a'}, u"\uFFFDa"},
        {"cut off between the halves", u"UTF-16LE", {'a', 0, 0x3D, 0xD8}, u"a\uFFFD"},
        {"cut off within a unit", u"UTF-32LE", {'a', 0, 0, 0, 'b', 0}, u"a\uFFFD"},
        {"first of two bytes alone", u"EUC-JP", {0xB1, 'a', 'b'}, u"\uFFFDab"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(StringCodec::DecodeWithCharset(c.bytes, c.charset), c.expected);
    }
}

TEST(StringCodec, ConvertsLongTexts) {
    // Makes 10000 bytes in EUC-JP, so a conversion that works in pieces has to join them without
    // loss.
    const Text text(std::u16string(5000, u'駅'));
    EXPECT_EQ(StringCodec::DecodeWithCharset(StringUtil::GetBytes(text, u"EUC-JP"), u"EUC-JP"), text);
}

TEST(StringCodec, HasATextForAnyValue) {
    EXPECT_EQ(StringCodec::ObjectToText(true), u"true");
    EXPECT_EQ(StringCodec::ObjectToText(u'x'), u"x");
    EXPECT_EQ(StringCodec::ObjectToText(u"lift"), u"lift");
    // A byte is written as a number, not as the character with that code.
    EXPECT_EQ(StringCodec::ObjectToText(uint8_t{200}), u"200");
    // Widened to double the value would read 0.10000000149, so the float needs its own shortest
    // form.
    EXPECT_EQ(StringCodec::ObjectToText(0.1f), u"0.1");
    // A reference is written as the value it points to, and a null one as "null".
    EXPECT_EQ(StringCodec::ObjectToText(MakeRef<IntPair>(IntPair{1, 2})), u"(1, 2)");
    EXPECT_EQ(StringCodec::ObjectToText(Ref<IntPair>()), u"null");
}

}  // namespace vorel
