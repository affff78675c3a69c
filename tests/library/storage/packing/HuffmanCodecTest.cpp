/*
 * Pins the packed form of small inputs, sends random and very uneven data there and back, and
 * checks that damaged data is refused by an exception. Packed data starts with a four-byte header
 * that announces a length, followed by the tree and the codes. The fixed bytes matter because data
 * stored earlier has to stay readable.
 */
#include <gtest/gtest.h>

#include <bit>
#include <random>
#include <vector>

#include "library/foundation/values/Error.h"
#include "library/storage/packing/HuffmanCodec.h"

namespace vorel {
namespace {

using ByteVector = std::vector<uint8_t>;

ByteVector ToVector(const Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

TEST(HuffmanCodec, WritesTheAgreedBytes) {
    const struct {
        const char* name;
        ByteVector data, packed;
    } cases[] = {
        {"equal weights", {'a', 'b', 'c'}, {0, 0, 0, 0x24, 0x14, 0x73, 0xCC, 0xB0, 0x08}},
        {"one byte", {'a'}, {0, 0, 0, 0x15, 0x86, 0x19, 0x06}},
        {"one byte many times", ByteVector(12, 'a'), {0, 0, 0, 0x20, 0x86, 0x19, 0x06, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Bytes packed = HuffmanCodec::Compress(Bytes::Of(c.data));
        EXPECT_EQ(ToVector(packed), c.packed);
        EXPECT_EQ(ToVector(HuffmanCodec::Decompress(packed)), c.data);
    }
}

// Empty data gets no header and stays empty, while null stays null; the two must not be confused.
TEST(HuffmanCodec, LeavesNothingAsItIs) {
    const Bytes empty(0);
    EXPECT_EQ(HuffmanCodec::Compress(empty), empty);
    EXPECT_EQ(HuffmanCodec::Decompress(empty), empty);
    EXPECT_TRUE(HuffmanCodec::Compress(nullptr).IsNull());
    EXPECT_TRUE(HuffmanCodec::Decompress(nullptr).IsNull());
}

TEST(HuffmanCodec, GivesBackWhatItPacked) {
    // The fixed seed gives the same data on each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto expectSame = [](const ByteVector& data) {
        const Bytes packed = HuffmanCodec::Compress(Bytes::Of(data));
        // ASSERT_EQ leaves just this lambda, so the loop below goes on to the next length after a
        // failure.
        ASSERT_EQ(ToVector(HuffmanCodec::Decompress(packed)), data) << data.size() << " bytes";
    };
    // Going through all lengths from 1 to 1000 makes the packed data end at many different places
    // within its last byte.
    for (size_t length = 1; length <= 1000; ++length) {
        ByteVector data(length);
        for (uint8_t& byte : data) byte = static_cast<uint8_t>(random());
        expectSame(data);
    }

    // Each byte twice as rare as the one before: codes from 1 to 20 bits, in data long enough for the table.
    ByteVector skewed(1 << 20);
    // The number of trailing zero bits is the byte: a random 8, binary 1000, gives 3. Setting bit
    // 19 limits the result to 19 even when all lower bits are zero.
    for (uint8_t& byte : skewed) byte = static_cast<uint8_t>(std::countr_zero(random() | 1 << 19));
    expectSame(skewed);
}

TEST(HuffmanCodec, RefusesDamagedData) {
    // Several cases are the packed "equal weights" data with a small change: its header ends in
    // 0x24, and both 0x25, one too many, and 0x23, one too few, must be noticed.
    const struct {
        const char* name;
        ByteVector packed;
    } cases[] = {
        {"no room for the header", {0, 0, 0}},
        {"announces more than there is", {0, 0, 0, 0x25, 0x14, 0x73, 0xCC, 0xB0, 0x08}},
        {"announces two gigabytes", {0x7F, 0xFF, 0xFF, 0xFF, 0x86, 0x19, 0x06}},
        {"ends inside the tree", {0, 0, 0, 16, 0x14, 0x73}},
        {"ends inside a code", {0, 0, 0, 0x23, 0x14, 0x73, 0xCC, 0xB0, 0x08}},
        {"the tree is a single leaf", {0, 0, 0, 16, 0xC3, 0}},
        {"a right side that is missing", {0, 0, 0, 16, 0x86, 0xFD}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_THROW(HuffmanCodec::Decompress(Bytes::Of(c.packed)), Error);
    }

    // A megabyte of zeros behind a large announced length stands for a tree without end, which
    // must be refused rather than followed down.
    ByteVector endlessTree(1 << 20);
    endlessTree[1] = 0x7F;
    EXPECT_THROW(HuffmanCodec::Decompress(Bytes::Of(endlessTree)), FormatError);
}

}  // namespace
}  // namespace vorel
