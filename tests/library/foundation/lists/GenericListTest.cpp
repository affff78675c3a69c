#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/lists/GenericList.h"
#include "library/foundation/lists/PlainList.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
namespace {

/// The rules are the same for a list of numbers and for one of anything.
template <typename List>
class EveryList : public testing::Test {};
using Lists = testing::Types<GenericList<int32_t>, PlainList>;
TYPED_TEST_SUITE(EveryList, Lists);

TYPED_TEST(EveryList, FindsAndRemovesEqualElements) {
    TypeParam list = {5, 6, 5};
    EXPECT_EQ(list.IndexOfFrom(5, 1), 2);
    EXPECT_EQ(list.IndexOfFrom(5, 3), -1);
    EXPECT_THROW(list.IndexOfFrom(5, 4), IndexError);
    EXPECT_EQ(list.LastIndexOfFrom(5, 1), 0);
    EXPECT_THROW(list.LastIndexOfFrom(5, 3), IndexError);

    EXPECT_TRUE(list.Remove(5));
    EXPECT_FALSE(list.Remove(7));
    EXPECT_TRUE(list.FirstElement() == 6 && list.LastElement() == 5);
    list.Clear();
    EXPECT_EQ(list.LastIndexOf(5), -1);
}

TYPED_TEST(EveryList, ChangesOnlyInsideItsSize) {
    TypeParam list = {1, 2};
    EXPECT_THROW(list.SetElementAt(9, 2), IndexError);
    EXPECT_THROW(list.AddAt(3, 9), IndexError);
    EXPECT_THROW(list.RemoveElementAt(-1), IndexError);
    list.AddAt(2, 3);
    list.SetSize(4);
    const auto array = list.ToArray();
    EXPECT_TRUE(array.Length() == 4 && array[2] == 3 && array[3] == TypeParam().FirstElement());

    EXPECT_THROW(list.SetSize(-1), IndexError);
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_THROW(TypeParam(nullptr).Size(), NullError);
}

TYPED_TEST(EveryList, IsAHandleWhosePassNoticesAChange) {
    const TypeParam list = {1, 2};
    TypeParam same = list;
    const TypeParam copy = list.Copy();
    EXPECT_TRUE(same == list && copy != list && list != nullptr);

    auto pass = list.GetEnumerator();
    EXPECT_TRUE(pass.MoveNext() && pass.Current() == 1);
    same.Add(3);
    EXPECT_THROW(pass.MoveNext(), Error);
    EXPECT_FALSE(pass.MoveNext());
    EXPECT_EQ(list.Size(), 3);
    EXPECT_EQ(copy.Size(), 2);
}

TEST(PlainList, ComparesEachValueAsItsTypeDoes) {
    const auto lift = MakeRef<int>(1);
    const PlainList list = {3, int64_t{3}, u"lift", lift, Ref<int>()};
    EXPECT_EQ(list.IndexOf(int64_t{3}), 1);
    EXPECT_EQ(list.IndexOf(u"li" + Text(u"ft")), 2);
    EXPECT_EQ(list.IndexOf(lift), 3);
    EXPECT_FALSE(list.Contains(MakeRef<int>(1)));
    EXPECT_EQ(list.IndexOf(nullptr), 4);

    EXPECT_EQ(list.ElementAt(3).As<Ref<int>>(), lift);
    EXPECT_TRUE(list.LastElement().As<Text>().IsNull());
    EXPECT_THROW(list.LastElement().As<int32_t>(), FormatError);
    EXPECT_THROW(list.FirstElement().As<Text>(), FormatError);
    EXPECT_EQ(list.Span().size(), 5);
}

TEST(PlainList, SharesTheElementsOfAnotherList) {
    GenericList<Text> names = {u"a"};
    PlainList plain = names.ToPlainList();
    plain.Add(u"b");
    plain.Add(nullptr);
    EXPECT_THROW(plain.Add(1), FormatError);
    names.Remove(u"a");

    std::vector<Text> seen;
    for (const AnyValue& name : plain) seen.push_back(name.As<Text>());
    EXPECT_EQ(seen, (std::vector<Text>{u"b", nullptr}));
    EXPECT_TRUE(names == plain && plain == names.ToPlainList() && names.Copy() != plain);
}

TEST(GenericList, FindsAndRemovesWhatCanNotBeCompared) {
    const auto first = MakeRef<int>(1), second = MakeRef<int>(2);
    GenericList<Weak<int>> list = {Weak<int>(), first, Weak<int>(), Weak<int>(), second};
    const auto isGone = [](const Weak<int>& each) { return each.expired(); };

    EXPECT_EQ(list.RemoveIf(isGone), 3);
    EXPECT_EQ(list.FindIndex([&](const Weak<int>& each) { return each.lock() == second; }), 1);
    EXPECT_EQ(list.FindIndex(isGone), -1);
}

}  // namespace
}  // namespace vorel
