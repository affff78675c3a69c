#include <gtest/gtest.h>

#include <string_view>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/text/languages/LanguageTable.h"
#include "tests/TextBytes.h"

namespace vorel {
namespace {

class LanguageTableTest : public testing::Test {
protected:
    void SetUp() override { GameConfig::LanguageIndex = 1; }

    LanguageTable table;
};

TEST_F(LanguageTableTest, OrdersAndMarksLanguages) {
    table.Parse(
        ToBytes("# languages\n"
                "[header]\nversion = 2\n[header]\nversion = 3\n"
                "[defaults]\nflags = choice\n"
                "[defaults ja]\nflags = hidden\n"
                "[languages]\ncode = FR\norder = 2\n"
                "code = de\norder = 2\nflags = choice|mark\n"
                "code = pt!\n"
                "[languages]\ncode = es\n"));
    table.Parse(nullptr);
    EXPECT_EQ(table.version, 3);
    const struct {
        Text code;
        int32_t order, flags;
    } cases[] = {
        {u"fr", 203, 1},
        {u"fr-CA", 203, 1},
        {u"de", 202, 3},
        {u"pt", 0, 4},
        {u"es", 0, 1},
        {u"en", 0, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.code);
        const LanguageRecord record = table.Resolve(c.code);
        EXPECT_EQ(record.order, c.order);
        EXPECT_EQ(record.flags, c.flags);
    }
}

TEST_F(LanguageTableTest, HidesOtherLanguagesWhenNoneIsShipped) {
    EXPECT_FALSE(table.Resolve(u"en").HasFlag(LanguageRecord::Hidden));
    EXPECT_TRUE(table.Resolve(u"ja").HasFlag(LanguageRecord::Hidden));
    table.packPresent = true;
    EXPECT_GT(table.Resolve(u"en").order, table.Resolve(u"fr").order);
    EXPECT_FALSE(table.Resolve(u"fr").HasFlag(LanguageRecord::Hidden));
}

TEST_F(LanguageTableTest, RefusesWhatItDoesNotUnderstand) {
    for (const char* text : {"[defaults]\nflags = loud",
                             "[languages]\norder = 1",
                             "[languages]\ncode",
                             "[header]\nversion = new"}) {
        SCOPED_TRACE(text);
        EXPECT_THROW(table.Parse(ToBytes(text)), FormatError);
    }
}

}  // namespace
}  // namespace vorel
