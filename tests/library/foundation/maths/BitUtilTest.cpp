#include <gtest/gtest.h>

#include "library/foundation/maths/BitUtil.h"
#include "library/foundation/streams/BitReader.h"

namespace vorel {
namespace {

TEST(BitUtil, PacksAndSplits) {
    EXPECT_EQ(BitUtil::PackBytes(0x1FF, 0x1FF), 0xFFFF);
    EXPECT_EQ(BitUtil::PackShorts(1, -1), 131071);
    EXPECT_EQ(BitUtil::PackInts(1, -1), 0x1FFFFFFFF);
    EXPECT_EQ(BitUtil::ShortToBytePair(-2), (HighLow<uint8_t>{0xFF, 0xFE}));
    EXPECT_EQ(BitUtil::IntToCharPair(BitUtil::PackShorts(-3, 5)), (HighLow<uint16_t>{0xFFFD, 5}));
    EXPECT_EQ(BitUtil::LongToIntPair(BitUtil::PackInts(-3, -5)), (HighLow<int32_t>{-3, -5}));
}

TEST(BitUtil, ChangesFlagsOfEveryWidth) {
    constexpr int64_t HighBit = int64_t{1} << 40;
    EXPECT_EQ(BitUtil::SetBits(int64_t{1}, HighBit), HighBit + 1);
    EXPECT_EQ(BitUtil::ClearBits(HighBit + 1, 1), HighBit);
    EXPECT_EQ(BitUtil::ClearBits(uint8_t{0xFF}, 0x0F), 0xF0);
    EXPECT_TRUE(BitUtil::HasAnyBits(HighBit, HighBit | 1));
    EXPECT_FALSE(BitUtil::HasAnyBits(6, 9));
}

TEST(BitReader, ReadsTheLowestBitFirst) {
    BitReader reader(Bytes{0x05, 0x80});
    EXPECT_EQ(reader.ReadBit(), 1);
    EXPECT_EQ(reader.ReadBit(), 0);
    EXPECT_EQ(reader.ReadBit(), 1);
    EXPECT_EQ(reader.SkipBits(-1), 0);
    EXPECT_EQ(reader.SkipBits(12), 12);
    EXPECT_EQ(reader.ReadBit(), 1);
    EXPECT_EQ(reader.ReadBit(), -1);
    EXPECT_EQ(reader.SkipBits(100), 0);
    reader.Release();
    EXPECT_THROW(reader.ReadBit(), NullError);
}

TEST(BitReader, StartsAtAnyByte) {
    const Bytes data = {0, 1};
    EXPECT_EQ(BitReader(data, 1).ReadBit(), 1);
    EXPECT_EQ(BitReader(data, 1).SkipBits(100), 8);
    EXPECT_EQ(BitReader(data, 2).ReadBit(), -1);
    EXPECT_THROW(BitReader(data, -1).ReadBit(), IndexError);
}

}  // namespace
}  // namespace vorel
