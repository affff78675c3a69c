/*
 * Pins the checksum of a few short inputs and checks that computing in pieces gives the same
 * result as computing at once.
 */
#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "library/storage/packing/Crc64.h"

namespace vorel {
namespace {

TEST(Crc64, GivesTheStoredValues) {
    const auto compute = [](std::string_view text) {
        return Crc64::Compute({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    };
    EXPECT_EQ(compute("abc"), 0x359A67D0);
    EXPECT_EQ(compute(""), 0);
    // The explicit length is needed, since a view made from the literal alone would be empty.
    EXPECT_EQ(compute({"\0", 1}), 0xFF000000);
}

TEST(Crc64, GoesOnWhereItStopped) {
    std::vector<uint8_t> data(10'000);
    for (size_t i = 0; i < data.size(); ++i) data[i] = static_cast<uint8_t>(i * i >> 3);
    const std::span<const uint8_t> all = data;

    int64_t state = Crc64::Update(0xFFFFFFFF, all.first(4097));
    EXPECT_EQ(Crc64::Update(state, {}), state);
    state = Crc64::Update(state, all.subspan(4097));
    // Update works on the raw state: it starts from 0xFFFFFFFF, and the caller flips the same bits
    // at the end to get what Compute returns.
    EXPECT_EQ(state ^ 0xFFFFFFFF, Crc64::Compute(all));
}

}  // namespace
}  // namespace vorel
