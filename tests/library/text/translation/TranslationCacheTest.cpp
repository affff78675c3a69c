/*
 * Tests that the cache gives out results of its current tables only and drops those that go unused
 * for 20 purges.
 */
#include <gtest/gtest.h>

#include "library/text/translation/TranslationCache.h"

namespace vorel {
namespace {

TEST(TranslationCache, TakesNothingThatReplacedTablesGave) {
    const auto english = MakeRef<const TextTables>(), german = MakeRef<const TextTables>();
    TranslationCache cache(english);
    cache.Put(english, u"Train", nullptr, u"Train");
    cache.SetTables(german, TranslationCache::Results::Forget);
    EXPECT_EQ(cache.Get(u"Train", nullptr), std::nullopt);
    // The caller names the tables it used; those are no longer current, so the result is dropped.
    cache.Put(english, u"Train", nullptr, u"Train");  // by a worker that began before
    EXPECT_EQ(cache.Get(u"Train", nullptr), std::nullopt);
}

TEST(TranslationCache, ForgetsWhatNobodyAsksForIn20Frames) {
    const auto tables = MakeRef<const TextTables>();
    TranslationCache cache(tables);
    cache.Put(tables, u"{0} trains", u"", u"used");
    cache.Put(tables, u"{0} trains", u"3", u"unused");
    for (int i = 0; i < 19; ++i) cache.Purge();
    // Being asked for starts the count anew, so this entry outlives the twentieth purge below.
    EXPECT_EQ(cache.Get(u"{0} trains", u""), u"used");
    cache.Purge();
    EXPECT_EQ(cache.Get(u"{0} trains", u"3"), std::nullopt);
    EXPECT_EQ(cache.Get(u"{0} trains", u""), u"used");
}

}  // namespace
}  // namespace vorel
