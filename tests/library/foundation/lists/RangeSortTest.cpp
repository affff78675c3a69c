#include <gtest/gtest.h>

#include <random>

#include "library/foundation/lists/Array.h"
#include "library/foundation/lists/GenericList.h"
#include "library/foundation/lists/RangeSort.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
namespace {

std::vector<int32_t> Values(const Array<int32_t>& array) {
    return {array.begin(), array.end()};
}

int64_t ByTens(int32_t a, int32_t b) {
    return a / 10 - b / 10;
}

/// Exchanges the elements of two arrays alike.
struct ExchangeBoth {
    Array<int32_t> companion;

    void operator()(const Array<int32_t>& list, int32_t i, int32_t j) const {
        std::swap(list[i], list[j]);
        std::swap(companion[i], companion[j]);
    }
};

TEST(RangeSort, SortsWholeAndInPart) {
    const struct {
        const char* name;
        int32_t start, count;
        std::vector<int32_t> expected;
    } cases[] = {
        {"whole", 0, -1, {1, 2, 3, 4, 5}},
        {"nothing", 0, 0, {5, 3, 1, 4, 2}},
        {"to the end", 1, -1, {5, 1, 2, 3, 4}},
        {"the middle", 1, 3, {5, 1, 3, 4, 2}},
        {"from the end", 5, -1, {5, 3, 1, 4, 2}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Array<int32_t> stable = {5, 3, 1, 4, 2};
        RangeSort::SortRange(stable, c.start, c.count);
        EXPECT_EQ(Values(stable), c.expected);

        const Array<int32_t> quick = {5, 3, 1, 4, 2};
        RangeSort::QuickSortRange(quick, c.start, c.count);
        EXPECT_EQ(Values(quick), c.expected);
    }
    const Array<int32_t> array = {2, 1};
    EXPECT_THROW(RangeSort::SortRange(array, 1, 2), IndexError);
    EXPECT_THROW(RangeSort::QuickSortRange(array, -1, -1), IndexError);
    RangeSort::Sort(Array<int32_t>());
}

TEST(RangeSort, KeepsEqualElementsInOrder) {
    const GenericList<int32_t> list = {31, 12, 30, 11, 32, 10};
    RangeSort::Sort(list, ByTens);
    EXPECT_EQ(Values(list.ToArray()), (std::vector{12, 11, 10, 31, 30, 32}));
}

TEST(RangeSort, KeepsASecondListInStep) {
    const auto check = [](auto sort) {
        const Array<int32_t> keys = {21, 10, 22, 11};
        const Array<int32_t> names = {1, 2, 3, 4};
        sort(keys, ExchangeBoth{names});
        EXPECT_EQ(Values(keys), (std::vector{10, 11, 21, 22}));
        EXPECT_EQ(Values(names), (std::vector{2, 4, 1, 3}));
    };
    check([](const auto& keys, const auto& exchange) { RangeSort::Sort(keys, ByTens, exchange); });
    check(
        [](const auto& keys, const auto& exchange) { RangeSort::QuickSort(keys, NaturalOrder(), exchange); });
}

TEST(RangeSort, QuickSortsWithManyEqualElements) {
    std::mt19937 random(7);
    for (int32_t length = 0; length < 200; ++length) {
        Array<int32_t> array(length);
        for (int32_t& value : array) value = static_cast<int32_t>(random() % 20);
        RangeSort::QuickSort(array);
        ASSERT_TRUE(std::ranges::is_sorted(array.Span())) << length;
    }
}

TEST(RangeSort, PutsNullFirst) {
    const Array<Text> texts = {u"b", nullptr, u"", u"a"};
    RangeSort::Sort(texts);
    EXPECT_EQ((std::vector<Text>(texts.begin(), texts.end())), (std::vector<Text>{nullptr, u"", u"a", u"b"}));

    const Array<Ref<int32_t>> shared = {MakeRef<int32_t>(2), nullptr, MakeRef<int32_t>(1)};
    RangeSort::Sort(shared);
    EXPECT_EQ(shared[0], nullptr);
    EXPECT_EQ(*shared[1], 1);
}

TEST(RangeSort, FindsTheFirst) {
    const Array<int32_t> array = {15, 21, 25, 31};
    EXPECT_EQ(RangeSort::IndexOf(array, 25), 2);
    EXPECT_EQ(RangeSort::IndexOf(array, 20, ByTens), 1);
    EXPECT_EQ(RangeSort::IndexOf(array, 20, ByTens, 2), 2);
    EXPECT_EQ(RangeSort::IndexOf(array, 31, NaturalOrder(), 0, 3), -1);
    EXPECT_EQ(RangeSort::IndexOf(Array<int32_t>(), 1), -1);
    EXPECT_EQ(RangeSort::IndexWhere(array, [](int32_t value) { return value % 2 == 0; }), -1);
}

}  // namespace
}  // namespace vorel
