#include <gtest/gtest.h>

#include "library/host/AttributeRecord.h"

namespace vorel {
namespace {

TEST(AttributeRecord, ReadsKeysAndValues) {
    const struct {
        const char* name;
        Text line, key, value;
    } cases[] = {
        {"in quotes", u"a=1 b=\"x y\", c,3", u"b", u"x y"},
        {"after quotes", u"a=1 b=\"x y\", c,3", u"c", u"3"},
        {"quotes inside", uR"(b="say \"a=b\", \\" c=3)", u"b", uR"(say "a=b", \)"},
        {"empty value", u"b=\"\" c=3", u"c", u"3"},
        {"wide space", u"a\u30001", u"a", u"1"},
        {"the last one counts", u"a=1 a=2", u"a", u"2"},
        {"key at the end", u" a=1 b= ", u"b", u""},
        {"open quotes", u"a=\"1 2", u"a", u"1 2"},
    };
    for (const auto& c : cases) EXPECT_EQ(AttributeRecord(c.line).GetString(c.key), c.value) << c.name;
    for (const Text& line : {Text(u""), Text(u" =, ")}) EXPECT_TRUE(AttributeRecord(line).IsEmpty());
}

TEST(AttributeRecord, TellsNumbersFromWhatIsNone) {
    const AttributeRecord record(u"size=-3 time=5000000000 part=0.25 name=x");
    EXPECT_EQ(record.GetInt(u"size"), -3);
    EXPECT_EQ(record.GetLongOrZero(u"time"), 5'000'000'000);
    EXPECT_EQ(record.GetFloat(u"part"), 0.25f);
    EXPECT_EQ(record.GetInt(u"time", 7), 7);
    EXPECT_EQ(record.GetLongOrZero(u"name"), 0);
    EXPECT_THROW(record.GetInt(u"name"), FormatError);
    EXPECT_THROW(record.GetInt(u"none", 7), Error);
    EXPECT_EQ(record.GetString(u"none", nullptr), nullptr);
}

}  // namespace
}  // namespace vorel
