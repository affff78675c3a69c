/*
 * Converts runs of numbers between the machine's byte order and big-endian. `SwapBigEndian` picks
 * the width, `Swap` walks the bytes in words of eight, and `SwapWord` reverses the numbers inside
 * one word.
 */
#include "library/foundation/streams/BigEndian.h"

#include <algorithm>
#include <cstring>

namespace vorel {

namespace {

/// Turns round every number in eight bytes, which is much faster than one number at a time.
template <size_t Width>
uint64_t SwapWord(uint64_t word) {
    constexpr uint64_t LowBytes = 0x00FF00FF00FF00FF;
    // Exchanges the two bytes of all four numbers at once: 0x1122 becomes 0x2211 in its own place.
    if constexpr (Width == 2) return (word & LowBytes) << 8 | (word >> 8 & LowBytes);
    // Reversing eight bytes also exchanges the two numbers; the rotation by 32 bits puts them back
    // in order.
    if constexpr (Width == 4) return std::rotl(__builtin_bswap64(word), 32);
    return __builtin_bswap64(word);
}

template <size_t Width>
void Swap(std::span<const uint8_t> from, std::span<uint8_t> to) {
    const size_t wholeWords = from.size() / sizeof(uint64_t) * sizeof(uint64_t);
    const uint8_t* source = from.data();
    uint8_t* target = to.data();
    for (size_t i = 0; i < wholeWords; i += sizeof(uint64_t)) {
        uint64_t word;
        // `memcpy` allows any alignment, and the local word lets both spans be the same memory.
        std::memcpy(&word, source + i, sizeof(word));
        word = SwapWord<Width>(word);
        std::memcpy(target + i, &word, sizeof(word));
    }
    if (wholeWords == from.size()) return;
    // Twelve bytes of width 4 leave four for here. On a little-endian machine they fill the low
    // end of the word, where whole numbers stay in place when swapped.
    uint64_t word = 0;
    std::memcpy(&word, source + wholeWords, from.size() - wholeWords);
    word = SwapWord<Width>(word);
    std::memcpy(target + wholeWords, &word, from.size() - wholeWords);
}

}  // namespace

void SwapBigEndian(std::span<const uint8_t> from, std::span<uint8_t> to, size_t width) {
    if (width == 1 || std::endian::native == std::endian::big)
        std::copy(from.begin(), from.end(), to.begin());
    else if (width == 2)
        Swap<2>(from, to);
    else if (width == 4)
        Swap<4>(from, to);
    else
        Swap<8>(from, to);
}

}  // namespace vorel
