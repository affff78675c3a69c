#include <gtest/gtest.h>

#include <numeric>

#include "library/foundation/lists/ArrayFactory.h"
#include "library/foundation/lists/ArrayTools.h"

namespace vorel {
namespace {

template <typename T>
std::vector<T> Values(const Array<T>& array) {
    return {array.begin(), array.end()};
}

TEST(Array, RefusesALengthThatItCannotCount) {
    const uint8_t byte = 0;
    constexpr size_t Lengths[] = {size_t{1} << 31, (size_t{1} << 32) + 5, ~size_t{0}};
    for (const size_t length : Lengths) {
        EXPECT_THROW(Bytes(length).Length(), IndexError) << length;
        EXPECT_THROW(Bytes::Uninitialized(length), IndexError) << length;
        EXPECT_THROW(Bytes::Of({&byte, length}), IndexError) << length;
    }
    EXPECT_THROW(Bytes(-1), IndexError);
}

TEST(ArrayTools, GivesNewArrays) {
    const Array<int32_t> array = {1, 2, 3};
    EXPECT_EQ(Values(ArrayTools::CopyOf(array, 2)), (std::vector{1, 2}));
    EXPECT_EQ(Values(ArrayTools::CopyOf(array, 5)), (std::vector{1, 2, 3, 0, 0}));
    EXPECT_EQ(Values(ArrayTools::RemoveAt(array, 0)), (std::vector{2, 3}));
    EXPECT_EQ(Values(ArrayTools::RemoveAt(array, 2)), (std::vector{1, 2}));
    EXPECT_EQ(Values(ArrayTools::InsertAt(array, 1, 9)), (std::vector{1, 9, 2, 3}));
    EXPECT_EQ(Values(ArrayTools::InsertAt(array, 3, 9)), (std::vector{1, 2, 3, 9}));
    EXPECT_EQ(Values(array), (std::vector{1, 2, 3}));

    EXPECT_THROW(ArrayTools::RemoveAt(array, 3), IndexError);
    EXPECT_THROW(ArrayTools::InsertAt(array, 4, 9), IndexError);
    EXPECT_TRUE(ArrayTools::RemoveAt(Array<int32_t>(), 0).IsNull());
    EXPECT_TRUE(ArrayTools::InsertAt(Array<int32_t>(), 0, 9).IsNull());
}

TEST(ArrayTools, ComparesByContent) {
    const Array<int32_t> array = {1, 2};
    EXPECT_TRUE(ArrayTools::ArraysEqual(array, {1, 2}));
    EXPECT_FALSE(ArrayTools::ArraysEqual(array, {1, 3}));
    EXPECT_FALSE(ArrayTools::ArraysEqual(array, {1}));
    EXPECT_FALSE(ArrayTools::ArraysEqual(array, nullptr));
    EXPECT_TRUE(ArrayTools::ArraysEqual(Array<int32_t>(), Array<int32_t>()));
}

TEST(ArrayTools, FindsTheLargestAndSmallest) {
    const Array<int32_t> array = {1, 3, 3, 1};
    EXPECT_EQ(ArrayTools::Max(array), 3);
    EXPECT_EQ(ArrayTools::IndexOfMax(array), 1);
    EXPECT_EQ(Values(ArrayTools::AllIndexesOfMax(array).ToArray()), (std::vector{1, 2}));
    EXPECT_EQ(ArrayTools::Min(array), 1);
    EXPECT_EQ(ArrayTools::IndexOfMin(array), 0);
    EXPECT_EQ(Values(ArrayTools::AllIndexesOfMin(array).ToArray()), (std::vector{0, 3}));

    const Array<int32_t> empty(0);
    EXPECT_EQ(ArrayTools::Max(empty), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(ArrayTools::Min(empty), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(ArrayTools::IndexOfMax(empty), -1);
}

TEST(ArrayTools, ChangesInPlace) {
    GenericList<int32_t> list;
    for (int32_t i = 0; i < 100; ++i) list.Add(i);
    ArrayTools::Swap(list, 0, 99);
    EXPECT_EQ(list.Get(0), 99);
    EXPECT_THROW(ArrayTools::Swap(list, 0, 100), IndexError);

    ArrayTools::Shuffle(list);
    EXPECT_FALSE(std::ranges::is_sorted(list.Span()));
    std::ranges::sort(list.Span());
    for (int32_t i = 0; i < 100; ++i) ASSERT_EQ(list.Get(i), i);

    ArrayTools::Fill(list, 7);
    EXPECT_EQ(list.Get(99), 7);
}

TEST(ArrayFactory, BuildsLevelByLevel) {
    using Table = Array<Array<int32_t>>;
    const Table table = ArrayFactory::NewJaggedArray<Table>({2, 3});
    ASSERT_EQ(table.Length(), 2);
    EXPECT_EQ(Values(table[0]), (std::vector{0, 0, 0}));
    EXPECT_NE(table[0], table[1]);

    EXPECT_TRUE(ArrayFactory::NewJaggedArray<Table>({2})[1].IsNull());
    EXPECT_EQ(ArrayFactory::NewJaggedArray<Table>({2, 0})[1].Length(), 0);
    EXPECT_EQ(ArrayFactory::NewJaggedArray<Table>({1, 2, 9})[0].Length(), 2);
    EXPECT_TRUE(ArrayFactory::NewJaggedArray<Table>({}).IsNull());
    EXPECT_THROW(ArrayFactory::NewJaggedArray<Table>({2, -1}), IndexError);
}

TEST(ArrayTools, ShufflesAlikeOnlyInRunsThatRepeat) {
    const auto shuffled = [] {
        const Array<int32_t> cards(52);
        std::iota(cards.begin(), cards.end(), 0);
        ArrayTools::Shuffle(cards);
        return cards;
    };
    EXPECT_FALSE(ArrayTools::ArraysEqual(shuffled(), shuffled()));
    RandomSource::FixedSeed = true;
    EXPECT_TRUE(ArrayTools::ArraysEqual(shuffled(), shuffled()));
    RandomSource::FixedSeed = false;
}

}  // namespace
}  // namespace vorel
