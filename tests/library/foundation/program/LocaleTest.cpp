/*
 * Checks that locales survive the way from text to value and back, and that the client's language
 * names lead to a locale.
 */
#include <gtest/gtest.h>

#include "library/foundation/program/Locale.h"

namespace vorel {
namespace {

TEST(Locale, ReadsItsText) {
    // An empty country counts as none, so "ja-" is written back as "ja"; what follows the country
    // is dropped.
    const struct {
        Text text;
        Locale expected;
        Text written;
    } cases[] = {
        {u"ja-JP", Locale::Japan, u"ja-JP"},
        {u"ja", Locale::Japanese, u"ja"},
        {u"ja-", Locale::Japanese, u"ja"},
        {u"zh-TW-x", Locale::Taiwan, u"zh-TW"},
        {u"", Locale::Root, u""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_TRUE(Locale::FromText(c.text) == c.expected);
        EXPECT_EQ(Locale::FromText(c.text).ToText(), c.written);
    }
    EXPECT_FALSE(Locale::Japan == Locale::Japanese);
}

TEST(Locale, KnowsTheLanguagesOfTheClient) {
    EXPECT_TRUE(LocaleOfClientLanguage(u"japanese") == Locale::Japan);
    EXPECT_TRUE(LocaleOfClientLanguage(u"koreana") == Locale::Korea);
    // Unknown names and null fall back to the United States instead of failing.
    EXPECT_TRUE(LocaleOfClientLanguage(u"klingon") == Locale::Us);
    EXPECT_TRUE(LocaleOfClientLanguage(nullptr) == Locale::Us);
}

}  // namespace
}  // namespace vorel
