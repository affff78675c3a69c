#pragma once

#include <algorithm>
#include <cstdint>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// Reads bytes bit by bit, the lowest bit of each byte first.
class BitReader {
public:
    explicit BitReader(Bytes data, int32_t firstByte = 0)
        : data(std::move(data)), position(int64_t{firstByte} * 8) {}

    /// The next bit, or -1 at the end.
    int32_t ReadBit() {
        if (BitsLeft() <= 0) return -1;
        const int32_t byte = data[static_cast<int32_t>(position >> 3)];
        return byte >> (position++ & 7) & 1;
    }
    /// Returns how many bits there were to skip.
    int64_t SkipBits(int64_t count) {
        const int64_t skipped = std::clamp<int64_t>(count, 0, std::max<int64_t>(BitsLeft(), 0));
        position += skipped;
        return skipped;
    }
    /// Lets go of the bytes; nothing can be read afterwards.
    void Release() { data = nullptr; }

private:
    int64_t BitsLeft() const { return int64_t{data.Length()} * 8 - position; }

    Bytes data;
    int64_t position;  // in bits
};

}  // namespace vorel
