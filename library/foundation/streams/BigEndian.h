#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

#include "library/foundation/streams/InputStream.h"
#include "library/foundation/streams/OutputStream.h"

namespace vorel {

/// Between the machine's byte order and that of everything stored, the most significant byte first.
inline uint8_t SwapBigEndian(uint8_t bits) {
    return bits;
}
inline uint16_t SwapBigEndian(uint16_t bits) {
    return std::endian::native == std::endian::big ? bits : __builtin_bswap16(bits);
}
inline uint32_t SwapBigEndian(uint32_t bits) {
    return std::endian::native == std::endian::big ? bits : __builtin_bswap32(bits);
}
inline uint64_t SwapBigEndian(uint64_t bits) {
    return std::endian::native == std::endian::big ? bits : __builtin_bswap64(bits);
}

/// Swaps many numbers of 1, 2, 4 or 8 bytes at once. Both spans have one length and may be the same.
void SwapBigEndian(std::span<const uint8_t> from, std::span<uint8_t> to, size_t width);

/// The unsigned integer that holds the bits of a number.
template <typename Number>
using BitsOf =
    std::conditional_t<sizeof(Number) == 1, uint8_t,
                       std::conditional_t<sizeof(Number) == 2, uint16_t,
                                          std::conditional_t<sizeof(Number) == 4, uint32_t, uint64_t>>>;

template <typename Number>
void WriteBigEndian(OutputStream& output, std::type_identity_t<Number> value) {
    const BitsOf<Number> bits = SwapBigEndian(std::bit_cast<BitsOf<Number>>(value));
    output.Write({reinterpret_cast<const uint8_t*>(&bits), sizeof(bits)});
}

template <typename Number>
Number ReadBigEndian(InputStream& input) {
    BitsOf<Number> bits;
    input.ReadExactly({reinterpret_cast<uint8_t*>(&bits), sizeof(bits)});
    return std::bit_cast<Number>(SwapBigEndian(bits));
}

}  // namespace vorel
