/*
 * Checks how surrogate pairs, whole or torn apart, turn into UTF-8 and where a backward search
 * begins.
 */
#include <gtest/gtest.h>

#include "library/foundation/text/Text.h"

namespace vorel {
namespace {

TEST(Text, WritesPairsAsOneCharacterAndHalvesAsNone) {
    const Text pair = u"😀";
    EXPECT_EQ((u"a" + pair + u"b").ToUtf8(), "a😀b");
    // The halves are swapped, so the low one comes first, neither finds its partner and each
    // becomes U+FFFD.
    EXPECT_EQ((pair.Substring(1) + pair.Substring(0, 1)).ToUtf8(), "\uFFFD\uFFFD");
    EXPECT_EQ((pair.Substring(0, 1) + pair).ToUtf8(), "\uFFFD😀");
}

TEST(Text, IsSearchedBackFromAPosition) {
    const Text path = u"a/b/c";
    EXPECT_EQ(path.LastIndexOf(u'/'), 3);
    EXPECT_EQ(path.LastIndexOf(u'/', 3), 3);
    EXPECT_EQ(path.LastIndexOf(u'/', 2), 1);
    EXPECT_EQ(path.LastIndexOf(u'/', -1), -1);
}

}  // namespace
}  // namespace vorel
