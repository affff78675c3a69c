/*
 * Checks Base64 in both directions, and that malformed text gives null while a null text throws.
 */
#include <gtest/gtest.h>

#include "library/foundation/lists/ArrayTools.h"
#include "library/foundation/text/Base64Util.h"

namespace vorel {
namespace {

TEST(Base64Util, GoesThereAndBack) {
    // The lengths leave each possible remainder by three, so two, one and no padding signs occur.
    // The last case brings in both special signs, plus and slash.
    const struct {
        Bytes bytes;
        Text text;
    } cases[] = {
        {Bytes(0), u""},
        {{'a'}, u"YQ=="},
        {{'a', 'b'}, u"YWI="},
        {{'a', 'b', 'c'}, u"YWJj"},
        {{0xFF, 0xEF, 0xFE, 0}, u"/+/+AA=="},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Base64Util::Encode(c.bytes), c.text);
        EXPECT_TRUE(ArrayTools::ArraysEqual(Base64Util::Decode(c.text), c.bytes)) << c.text;
    }
    EXPECT_EQ(Base64Util::EncodeText(u"ä"), Text(u"w6Q="));
    // A line break within the encoded bytes is skipped.
    EXPECT_TRUE(
        ArrayTools::ArraysEqual(Base64Util::DecodeBytes({'Y', 'W', '\n', 'J', 'j'}), {'a', 'b', 'c'}));
}

TEST(Base64Util, RefusesWhatIsMalformed) {
    // Covers wrong lengths, misplaced or surplus padding and foreign signs. The low byte of U+0141
    // is that of "A", so cutting characters down to bytes would accept the last one.
    const Text cases[] = {u"YWJ", u"YWJjY", u"YW=j", u"Y===", u"====", u"YWJj=", u"YW-j", u"YWJ\u0141"};
    for (const Text& text : cases) EXPECT_TRUE(Base64Util::Decode(text).IsNull()) << text;
    EXPECT_THROW(Base64Util::Decode(nullptr), NullError);
}

}  // namespace
}  // namespace vorel
