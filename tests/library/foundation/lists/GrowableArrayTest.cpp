#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/lists/GrowableArray.h"
#include "library/storage/names/EnumUtil.h"

namespace vorel {
namespace {

template <typename T>
std::vector<T> Elements(const GrowableArray<T>& array) {
    return {array.begin(), array.end()};
}

TEST(GrowableArray, GrowsByItsStep) {
    GrowableArray<int32_t> array;
    EXPECT_EQ(array.Capacity(), 0);
    array.Add(1);
    EXPECT_EQ(array.Capacity(), 2);
    array.Add(2);
    array.Add(3);
    EXPECT_EQ(array.Capacity(), 4);
    EXPECT_EQ(Elements(array), (std::vector{1, 2, 3}));
    array.TrimToSize();
    EXPECT_EQ(array.Capacity(), 3);
}

TEST(GrowableArray, InsertsAndRemovesAnywhere) {
    GrowableArray<int32_t> array;
    array.Insert(2, 0);
    array.Insert(1, 0);
    array.Insert(2, 2);
    array.Insert(5, 1);
    EXPECT_EQ(Elements(array), (std::vector{1, 5, 2, 2}));
    EXPECT_EQ(array.IndexOf(2), 2);
    EXPECT_EQ(array.LastIndexOf(2), 3);
    EXPECT_EQ(array.LastIndexOf(5, 0), -1);

    EXPECT_TRUE(array.Remove(2));
    EXPECT_FALSE(array.Remove(7));
    EXPECT_EQ(array.RemoveAt(0), 2);
    EXPECT_EQ(Elements(array), (std::vector{5, 2}));

    EXPECT_THROW(array.Insert(1, 3), IndexError);
    EXPECT_THROW(array.RemoveAt(2), IndexError);
    EXPECT_THROW(array.SetAt(1, -1), IndexError);
    EXPECT_EQ(Elements(array), (std::vector{5, 2}));
}

TEST(GrowableArray, ShowsDefaultsWhereNothingWasStored) {
    GrowableArray<Text> array;
    EXPECT_THROW(array.FirstElement(), IndexError);
    EXPECT_THROW(array.LastElement(), IndexError);
    array.Add(u"a");
    EXPECT_EQ(array.RemoveAt(0), 0);
    array.SetSize(1);
    EXPECT_TRUE(array.LastElement().IsNull());

    array.SetSize(5);
    EXPECT_EQ(array.Capacity(), 5);
    array.SetSize(3);
    EXPECT_EQ(array.Capacity(), 3);
    array.Clear();
    EXPECT_EQ(array.Count() + array.Capacity(), 0);
}

TEST(EnumUtil, CountsUpToTheLargestValue) {
    enum class Gapped { First = 2, Last = 6, Middle = 4 };
    enum class Without {};
    EXPECT_EQ(EnumUtil::CountValues<Gapped>(), 7);
    EXPECT_EQ(EnumUtil::CountValues<Without>(), 0);

    enum class Large { Some = 700, Far = 1500 };
    enum class Narrow : int8_t { None = -1, Last = 3 };
    EXPECT_EQ(EnumUtil::CountValues<Large>(), 701);
    EXPECT_EQ((EnumUtil::CountValues<Large, 1500>()), 1501);
    EXPECT_EQ(EnumUtil::CountValues<Narrow>(), 4) << "-1 is not 255";
}

}  // namespace
}  // namespace vorel
