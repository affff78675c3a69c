/*
 * Checks that case conversion and comparison follow fixed rules for non-ASCII letters too, that
 * null equals null but not an empty text, and how a prefix is matched at a given index.
 */
#include <gtest/gtest.h>

#include "library/foundation/text/StringUtil.h"

namespace vorel {
namespace {

TEST(StringUtil, ChangesCaseWithoutTheUsersLanguage) {
    EXPECT_EQ(StringUtil::ToLowerCase(u"TITLE Ä Ж 駅 😀"), u"title ä ж 駅 😀");
    EXPECT_EQ(StringUtil::ToUpperCase(u"title ä ж ß"), u"TITLE Ä Ж ß");
    EXPECT_TRUE(StringUtil::EqualsIgnoreCase(u"Größe", u"GRÖßE"));
    EXPECT_FALSE(StringUtil::EqualsIgnoreCase(u"a", u"ab"));
    EXPECT_FALSE(StringUtil::EqualsIgnoreCase(u"", nullptr));
    EXPECT_TRUE(StringUtil::EqualsIgnoreCase(nullptr, nullptr));
}

TEST(StringUtil, FindsAPrefixInsideAText) {
    EXPECT_TRUE(StringUtil::StartsWithAt(u"abc", u"bc", 1));
    EXPECT_FALSE(StringUtil::StartsWithAt(u"abc", u"bcd", 1));
    // The index may equal the length, where just the empty prefix fits. Index 4 is a plain
    // mismatch, while a negative index throws.
    EXPECT_TRUE(StringUtil::StartsWithAt(u"abc", u"", 3));
    EXPECT_FALSE(StringUtil::StartsWithAt(u"abc", u"a", 4));
    EXPECT_THROW(StringUtil::StartsWithAt(u"abc", u"a", -1), IndexError);
}

}  // namespace
}  // namespace vorel
