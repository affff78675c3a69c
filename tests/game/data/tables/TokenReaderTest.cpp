#include <gtest/gtest.h>

#include "game/data/tables/TokenReader.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/values/Error.h"

namespace game {
namespace {

TEST(TokenReader, KeepsEmptyTokensAndEndsWithTheLine) {
    TokenReader reader(u" +7\t\tx\t");
    EXPECT_EQ(reader.NextInt(), 7);
    EXPECT_EQ(reader.NextString(), u"");
    EXPECT_EQ(reader.NextString(), u"x");
    EXPECT_EQ(reader.NextString(), u"");
    EXPECT_THROW(reader.Skip(), vorel::IndexError);
}

TEST(TokenReader, ReadsZeroAsTrue) {
    TokenReader reader(u"0,1,2,256", u",");
    for (const bool expected : {true, false, false, true}) EXPECT_EQ(reader.NextBool(), expected);
}

TEST(TokenReader, ReadsNestedListsDepthFirst) {
    TokenReader reader(u"-1 2 1 2 5 6 0 1 300", u" ");
    EXPECT_TRUE(reader.NextIntArray().empty());
    EXPECT_EQ(reader.NextIntArray3(), (std::vector<TokenReader::Rows<int32_t>>{{{5, 6}}, {}}));
    EXPECT_EQ(reader.NextByteArray(), std::vector<uint8_t>{44});
}

TEST(TokenReader, RefusesWhatIsNoList) {
    EXPECT_THROW(TokenReader(u"1\t-1").NextIntArray2(), vorel::FormatError);
    EXPECT_THROW(TokenReader(u"1\t1.5").NextIntArray(), vorel::FormatError);
    EXPECT_THROW(TokenReader(u"1\t40000").NextShortArray(), vorel::FormatError);
    EXPECT_THROW(TokenReader(u"2000000000\t1").NextIntArray(), vorel::IndexError);

    ByRating<> ratings;
    EXPECT_THROW(TokenReader(u"5\t1\t2\t3\t4\t5\t6").ReadList(ratings), vorel::FormatError);
}

}  // namespace
}  // namespace game
