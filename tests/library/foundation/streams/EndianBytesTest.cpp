/*
 * Checks the conversion between numbers and bytes in either byte order, and how it deals with
 * arrays longer or shorter than the number.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "library/foundation/streams/EndianBytes.h"

namespace vorel {
namespace {

constexpr auto Big = std::endian::big;
constexpr auto Native = std::endian::native;

TEST(EndianBytes, OrdersTheBytes) {
    const Bytes big = EndianBytes::FromInt32(0x01020304, Big);
    EXPECT_TRUE(std::ranges::equal(big, Bytes{1, 2, 3, 4}));
    EXPECT_TRUE(
        std::ranges::equal(EndianBytes::FromInt32(0x01020304, std::endian::little), Bytes{4, 3, 2, 1}));
    // 1.0f has the bit pattern 0x3F800000.
    EXPECT_TRUE(std::ranges::equal(EndianBytes::FromSingle(1.0f, Big), Bytes{0x3F, 0x80, 0, 0}));
    EXPECT_EQ(EndianBytes::ToInt32(big, Big), 0x01020304);
    EXPECT_EQ(EndianBytes::ToInt16(EndianBytes::FromInt16(-2, Big), Big), -2);
    // The bits go there and back unchanged, so even -0.1, which has no exact binary form, compares
    // equal.
    EXPECT_EQ(EndianBytes::ToDouble(EndianBytes::FromDouble(-0.1, Native), Native), -0.1);
}

TEST(EndianBytes, LeavesTheRestOfALongerArrayAlone) {
    const Bytes target = {9, 9, 9, 9, 9};
    EXPECT_EQ(EndianBytes::FromUInt16Into(0x0102, Big, target), target);
    // Only two bytes are written. The const on target covers the handle and not the elements.
    EXPECT_TRUE(std::ranges::equal(target, Bytes{1, 2, 9, 9, 9}));
    EXPECT_EQ(EndianBytes::ToUInt32(target, Big), 0x01020909u);

    // An int64_t needs eight bytes and there are five, so reading and writing both fail.
    EXPECT_THROW(EndianBytes::ToInt64(target, Big), IndexError);
    EXPECT_THROW(EndianBytes::FromInt64Into(1, Big, target), IndexError);
}

}  // namespace
}  // namespace vorel
