/*
 * Checks that bytes packed into Base64 text come back unchanged and that damage to the text is
 * noticed. The packed bytes are an eight-byte checksum followed by the data, all scrambled with
 * the key from GameConfig.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/storage/packing/PackedData.h"

namespace vorel {
namespace {

TEST(PackedData, GivesBackWhatItPacked) {
    const Bytes data = {1, 2, 3, 2, 1, 0};
    const Bytes unpacked = PackedData::Unpack(PackedData::Pack(data));
    EXPECT_TRUE(std::ranges::equal(unpacked, data));

    EXPECT_EQ(PackedData::Unpack(PackedData::Pack(Bytes(0))).Length(), 0);
}

TEST(PackedData, ScramblesTheChecksumAndTheData) {
    GameConfig::PackedDataKey = u"AB";
    // Without data only the eight checksum bytes are left, and they come out as the two-letter key
    // four times.
    const Text packed = PackedData::Pack(Bytes(0));
    EXPECT_EQ(packed, Text(u"QUJBQkFCQUI="));  // ABABABAB
}

TEST(PackedData, RefusesWhatWasChanged) {
    const Text packed = PackedData::Pack({1, 2, 3, 4, 5, 6});
    // Eight checksum bytes and six data bytes. Each pass unscrambles the text again, so exactly
    // one bit is wrong at a time.
    for (int32_t i = 0; i < 8 + 6; ++i) {
        const Bytes bytes = PackedData::KeyedUnscramble(packed);
        bytes[i] ^= 1;
        EXPECT_THROW(PackedData::Unpack(PackedData::KeyedScramble(bytes)), Error) << "byte " << i;
    }
    // Four Base64 characters hold three bytes, too few for the eight of the checksum.
    EXPECT_THROW(PackedData::Unpack(u"QUJB"), FormatError) << "shorter than a checksum";
    EXPECT_THROW(PackedData::Unpack(u"not Base64"), FormatError);
}

}  // namespace
}  // namespace vorel
