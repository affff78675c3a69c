#pragma once

#include <cstdint>
#include <type_traits>

namespace vorel {

/// Both halves of a number.
template <typename Half>
struct HighLow {
    Half high;
    Half low;

    friend bool operator==(const HighLow&, const HighLow&) = default;
};

/// Flags in whole numbers, and small numbers packed into larger ones.
class BitUtil {
public:
    // What does not fit into its half is cut off
    static constexpr int64_t PackInts(int32_t high, int32_t low) {
        return static_cast<int64_t>(high) << 32 | static_cast<uint32_t>(low);
    }

    // Nothing asks for these now

    static constexpr bool HasAnyBits(int64_t value, int64_t bits) { return (value & bits) != 0; }
    /// The value with those bits; of the value's own type.
    template <typename Integer>
    static constexpr Integer SetBits(Integer value, std::type_identity_t<Integer> bits) {
        return static_cast<Integer>(value | bits);
    }
    /// The value without those bits.
    template <typename Integer>
    static constexpr Integer ClearBits(Integer value, std::type_identity_t<Integer> bits) {
        return static_cast<Integer>(value & ~bits);
    }

    // What does not fit into its half is cut off
    static constexpr uint16_t PackBytes(int32_t high, int32_t low) {
        return static_cast<uint16_t>(high << 8 | (low & 0xFF));
    }
    static constexpr int32_t PackShorts(int32_t high, int32_t low) { return high << 16 | (low & 0xFFFF); }

    static constexpr HighLow<uint8_t> ShortToBytePair(int32_t value) {
        return {static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)};
    }
    static constexpr HighLow<uint16_t> IntToCharPair(int32_t value) {
        return {static_cast<uint16_t>(value >> 16), static_cast<uint16_t>(value)};
    }
    static constexpr HighLow<int32_t> LongToIntPair(int64_t value) {
        return {static_cast<int32_t>(value >> 32), static_cast<int32_t>(value)};
    }
};

}  // namespace vorel
