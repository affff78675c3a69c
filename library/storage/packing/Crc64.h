#pragma once

#include <cstdint>
#include <span>

namespace vorel {

/// The checksum that guards stored data: a CRC-32 over the inverted bytes, kept in 64 bits.
class Crc64 {
public:
    /// 0 for no data.
    static int64_t Compute(std::span<const uint8_t> data);

    /// Goes on from a raw state: begins and ends without the inversions of `Compute`.
    static int64_t Update(int64_t state, std::span<const uint8_t> data);
};

}  // namespace vorel
