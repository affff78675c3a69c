/*
 * Checks the repeating XOR key and the stack of default keys. The default key is state shared by
 * the whole program, so the fixture saves it before each test and restores it afterwards.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "library/foundation/values/Error.h"
#include "library/storage/packing/XorScrambler.h"

namespace vorel {
namespace {

/// What the current key makes of a zero byte, which is the key's first byte.
int CurrentKey() {
    const Bytes zero(1);
    XorScrambler::ApplyDefault(zero);
    return zero[0];
}

class XorScramblerTest : public testing::Test {
protected:
    XorScramblerTest() { XorScrambler::SaveKey(); }
    ~XorScramblerTest() override { XorScrambler::RestoreKey(); }
};

TEST_F(XorScramblerTest, RepeatsTheKey) {
    const Bytes data(7);
    EXPECT_EQ(XorScrambler::Apply(data, {1, 2, 3}), 7);
    // XOR with zero bytes shows the key itself: three key bytes over seven places start again at
    // the fourth and the seventh.
    EXPECT_TRUE(std::ranges::equal(data, Bytes{1, 2, 3, 1, 2, 3, 1}));
    XorScrambler::Unapply(data, {1, 2, 3});
    EXPECT_TRUE(std::ranges::equal(data, Bytes(7)));

    // An empty key cannot be repeated over data, but with no data either there is nothing to do
    // and the count is 0.
    EXPECT_THROW(XorScrambler::Apply(data, Bytes(0)), Error);
    EXPECT_EQ(XorScrambler::Apply(Bytes(0), Bytes(0)), 0);
}

TEST_F(XorScramblerTest, GoesBackToEarlierKeys) {
    XorScrambler::SetKey({1});
    XorScrambler::PushKey({2});
    XorScrambler::PushKey({3});
    XorScrambler::PopKey();
    EXPECT_EQ(CurrentKey(), 2);
    XorScrambler::PopKey();
    // One pop more than there were pushes: the keys go from 3 to 2 to 1, and the last pop leaves 1
    // in place.
    XorScrambler::PopKey();
    EXPECT_EQ(CurrentKey(), 1);

    XorScrambler::PushKey({2});
    XorScrambler::SetKey({4});
    XorScrambler::PopKey();
    EXPECT_EQ(CurrentKey(), 4) << "setting a key forgets the pushed ones";
}

TEST_F(XorScramblerTest, SharesTheKeyUnlessToldToCopy) {
    const Bytes key = {1};
    XorScrambler::SetKey(key);
    XorScrambler::PushKeyCopy(key);
    // SetKey keeps the caller's array, so this write changes the key beneath; the pushed copy
    // keeps its 1 until it is popped.
    key[0] = 9;
    EXPECT_EQ(CurrentKey(), 1);
    XorScrambler::PopKey();
    EXPECT_EQ(CurrentKey(), 9);
}

}  // namespace
}  // namespace vorel
