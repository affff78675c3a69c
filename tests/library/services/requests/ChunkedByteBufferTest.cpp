#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

#include "library/services/requests/ChunkedByteBuffer.h"

namespace vorel {
namespace {

TEST(ChunkedByteBuffer, GivesBackWhatWasWrittenInAnyPieces) {
    Bytes content(1000);
    std::iota(content.begin(), content.end(), uint8_t{0});
    ChunkedByteBuffer buffer(0);
    for (int32_t start = 0, count = 1; start < 1000; start += count, count = count * 3 % 700)
        buffer.WriteRange(content, start, std::min(count, 1000 - start));
    ASSERT_EQ(buffer.GetLength(), 1000);
    EXPECT_TRUE(std::ranges::equal(buffer.ToByteArray(), content));
    EXPECT_TRUE(std::ranges::equal(buffer.CopyRange(250, 10), content.Range(250, 10)));

    const Bytes target = {9, 9, 9};
    EXPECT_EQ(buffer.CopyRange(999, 3, target), target);
    EXPECT_TRUE(std::ranges::equal(target, Bytes{231, 9, 9}));  // nothing beyond the end
    EXPECT_THROW(buffer.CopyRange(-1, 1), IndexError);

    buffer.Reset();
    EXPECT_EQ(buffer.ToByteArray().Length(), 0);
    buffer.Close();
    EXPECT_THROW(buffer.WriteByte(1), BufferError);
}

TEST(BitWriter, PacksTheFirstBitLowest) {
    BitWriter writer;
    for (const int32_t bit : {1, 0, 3}) writer.WriteBit(bit);
    EXPECT_TRUE(std::ranges::equal(writer.ToByteArray(), Bytes{5}));
    EXPECT_TRUE(std::ranges::equal(writer.ToByteArray(), Bytes{5}));
    writer.WriteBit(1);
    writer.Reset();
    for (int i = 0; i < 9; ++i) writer.WriteBit(i == 8);
    EXPECT_TRUE(std::ranges::equal(writer.ToByteArray(), Bytes{0, 1}));
}

}  // namespace
}  // namespace vorel
