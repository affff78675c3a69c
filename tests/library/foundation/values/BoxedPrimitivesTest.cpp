/*
 * Tests how numbers and characters are turned into text, read back, hashed and classified. Parse
 * reads decimal text with blanks around it and a sign, while ParseRadix with 16 takes bare digits
 * as the bits of the type. Text that breaks the rules throws FormatError instead of giving a
 * partial value.
 */
#include <gtest/gtest.h>

#include <limits>

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"

namespace vorel {

TEST(BoxedPrimitives, ReadsWholeNumbers) {
    EXPECT_EQ(BoxedInt::Parse(u" 42\t"), 42);
    EXPECT_EQ(BoxedInt::Parse(u"+7"), 7);
    EXPECT_EQ(BoxedInt::Parse(u"-2147483648"), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(BoxedLong::Parse(u"9223372036854775807"), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(BoxedInt::ParseRadix(u"ff", 16), 255);
    // The digits fill the bits of the type, so this sets just the sign bit and gives the minimum,
    // as 80 does for a byte.
    EXPECT_EQ(BoxedInt::ParseRadix(u"80000000", 16), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(BoxedByte::ParseRadix(u"80", 16), -128);
    EXPECT_EQ(BoxedInt::ParseRadix(u"10", 8), 10);
}

TEST(BoxedPrimitives, RefusesWhatIsNoWholeNumber) {
    // 2147483648 is one more than the type holds. The last case is a full-width 5, which is
    // refused here although BoxedChar counts full-width digits as digits. Commas are accepted in
    // fractions but not in whole numbers.
    const Text cases[] = {
        nullptr, u"", u" ", u"-", u"+-5", u"++5", u"1,000", u"4.0", u"0x10", u"5-", u"2147483648", u"５"};
    for (const Text& text : cases) {
        SCOPED_TRACE(text);
        EXPECT_THROW(BoxedInt::Parse(text), FormatError);
    }
    // Decimal text is held to the signed range, which for a byte ends at 127.
    EXPECT_THROW(BoxedByte::Parse(u"200"), FormatError);
    // Blanks, signs and prefixes are refused with a radix, and 100000000 needs 33 bits.
    for (const Text& text :
         {Text(), Text(u""), Text(u" ff"), Text(u"-1"), Text(u"0x1"), Text(u"100000000")}) {
        SCOPED_TRACE(text);
        EXPECT_THROW(BoxedInt::ParseRadix(text, 16), FormatError);
    }
}

TEST(BoxedPrimitives, ReadsNumbersWithAFraction) {
    EXPECT_EQ(BoxedDouble::Parse(u"1,234.5"), 1234.5);
    EXPECT_EQ(BoxedDouble::Parse(u"-0.25"), -0.25);
    EXPECT_EQ(BoxedDouble::Parse(u" 0.25- "), -0.25);
    EXPECT_EQ(BoxedFloat::Parse(u".1"), 0.1F);
    EXPECT_EQ(BoxedFloat::Parse(u"3."), 3.0F);
    // Refused are exponents, words, commas behind the point or with no digit before them, and a
    // sign at both ends.
    for (const Text& text : {Text(),
                             Text(u""),
                             Text(u"."),
                             Text(u"-"),
                             Text(u"2e3"),
                             Text(u"1.2.3"),
                             Text(u"1.2,3"),
                             Text(u",5"),
                             Text(u"-5-"),
                             Text(u"inf"),
                             Text(u"nan")}) {
        SCOPED_TRACE(text);
        EXPECT_THROW(BoxedDouble::Parse(text), FormatError);
    }
}

TEST(BoxedPrimitives, WritesNumbers) {
    EXPECT_EQ(BoxedLong::ToText(std::numeric_limits<int64_t>::min()), u"-9223372036854775808");
    // A byte must be written as a number; as a character, 65 would come out as A.
    EXPECT_EQ(BoxedByte::ToText(65), u"65");
    EXPECT_EQ(BoxedInt::ToHexText(-1), u"ffffffff");
    EXPECT_EQ(BoxedInt::ToOctalText(8), u"10");
    EXPECT_EQ(BoxedInt::ToBinaryText(5), u"101");
    // Written with the precision of a float; widened to double first, it would show further
    // digits, as in 0.10000000149.
    EXPECT_EQ(BoxedFloat::ToText(0.1F), u"0.1");
    EXPECT_EQ(BoxedDouble::ToText(100000), u"100000");
}

TEST(BoxedPrimitives, ReadsBackEveryFractionThatItWrites) {
    using Limits = std::numeric_limits<double>;
    // The comparison is exact, at the limits of the range and just below the smallest normal
    // number. Since Parse takes no exponent, ToText has to write even these values out in plain
    // digits.
    for (const double value :
         {-Limits::max(), Limits::min(), Limits::denorm_min(), 1.0 / 3, 2.2250738585072011e-308})
        EXPECT_EQ(BoxedDouble::Parse(BoxedDouble::ToText(value)), value);
}

TEST(BoxedPrimitives, GroupDigitsForPeople) {
    EXPECT_EQ(BoxedInt::ToSignedText(-999), u"-999");
    EXPECT_EQ(BoxedInt::ToSignedText(1000), u"1,000");
    // The sign does not count as a digit, so no comma may follow the minus.
    EXPECT_EQ(BoxedInt::ToSignedText(-100'000), u"-100,000");
    // The minimum has no positive counterpart in its type, so its digits cannot be had by simply
    // negating it.
    EXPECT_EQ(BoxedLong::ToSignedText(INT64_MIN), u"-9,223,372,036,854,775,808");
}

TEST(BoxedPrimitives, KnowDigitsAndLettersOfAllScripts) {
    // The superscript 2 is no decimal digit, and 0xD83D is half of a surrogate pair, which is
    // neither digit nor letter.
    const struct {
        char16_t unit;
        bool isDigit, isLower, isUpper;
    } cases[] = {
        {u'7', true, false, false},
        {u'７', true, false, false},
        {u'²', false, false, false},
        {u'z', false, true, false},
        {u'ß', false, true, false},
        {u'Ж', false, false, true},
        {u'駅', false, false, false},
        {0xD83D, false, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.unit));
        EXPECT_EQ(BoxedChar::IsDigit(c.unit), c.isDigit);
        EXPECT_EQ(BoxedChar::IsLowerCase(c.unit), c.isLower);
        EXPECT_EQ(BoxedChar::IsUpperCase(c.unit), c.isUpper);
    }
}

TEST(BoxedPrimitives, HashAllTheirBits) {
    EXPECT_EQ(BoxedByte::GetHashCode(-1), 0xFF);
    // The 16 bits FFFE stand in both halves of the hash: 0xFFFEFFFE is -0x10002.
    EXPECT_EQ(BoxedShort::GetHashCode(-2), -0x10002);
    // The upper and lower halves are combined by exclusive or: 5 ^ 3 = 6.
    EXPECT_EQ(BoxedLong::GetHashCode(0x5'0000'0003), 6);
    // Negative zero equals zero, so it needs the same hash despite its sign bit.
    EXPECT_EQ(BoxedFloat::GetHashCode(-0.0f), 0);
    EXPECT_EQ(BoxedDouble::GetHashCode(1), 0x3FF00000);
}

}  // namespace vorel
