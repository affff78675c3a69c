/*
 * Checks form encoding in both directions: characters become percent escapes of their bytes in
 * UTF-8 or a named charset, and decoding has to restore the text.
 */
#include <gtest/gtest.h>

#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/values/Error.h"

namespace vorel {

TEST(UrlEncoder, WritesAllButFiveCharactersAsBytes) {
    // Letters are escaped as well, a as %61, while - . * and _ stay and a space becomes +.
    EXPECT_EQ(UrlEncoder::Encode(u"a-b.c *_"), u"%61-%62.%63+*_");
    EXPECT_EQ(UrlEncoder::Encode(u"é+%"), u"%C3%A9%2B%25");
    EXPECT_EQ(UrlEncoder::Encode(u"\xD83D\xDE83"), u"%F0%9F%9A%83");
    EXPECT_EQ(UrlEncoder::EncodeWithCharset(u"あ", u"Shift_JIS"), u"%82%A0");
    EXPECT_THROW(UrlEncoder::Encode(nullptr), NullError);
}

TEST(UrlEncoder, ReadsBackWhatItWrote) {
    const Text text = u"駅 No. 7: 100% *\xD83D\xDE83* a+b_c\n";
    EXPECT_EQ(UrlEncoder::Decode(UrlEncoder::Encode(text)), text);
    EXPECT_EQ(
        UrlEncoder::DecodeWithCharset(UrlEncoder::EncodeWithCharset(u"表 1", u"Shift_JIS"), u"Shift_JIS"),
        u"表 1");
}

TEST(UrlEncoder, ReadsPlainCharactersBetweenBytes) {
    EXPECT_EQ(UrlEncoder::Decode(u"caf%c3%A9+%20é\xD83D\xDE83"), u"café  é\xD83D\xDE83");
    EXPECT_EQ(UrlEncoder::Decode(u""), u"");
}

TEST(UrlEncoder, RefusesBrokenBytes) {
    EXPECT_THROW(UrlEncoder::Decode(u"a%"), IndexError);
    EXPECT_THROW(UrlEncoder::Decode(u"a%4"), IndexError);
    EXPECT_THROW(UrlEncoder::Decode(u"%G1"), FormatError);
    // The sign must be refused although -1 would pass as a number; an escape cut off by the end of
    // the text is an index error instead.
    EXPECT_THROW(UrlEncoder::Decode(u"%-1"), FormatError);
}

}  // namespace vorel
