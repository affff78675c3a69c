#pragma once

#include <cstddef>
#include <string_view>

namespace engine {

// A character beyond U+FFFF takes a pair of units.

constexpr bool IsFirstOfPair(char16_t unit) {
    return (unit & 0xFC00) == 0xD800;
}

constexpr bool IsSecondOfPair(char16_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}

/// Whether a cut before this position would part the two units of a character.
constexpr bool SplitsPair(std::u16string_view units, size_t position) {
    return position > 0 && position < units.size() && IsFirstOfPair(units[position - 1]) &&
           IsSecondOfPair(units[position]);
}

/// The character that begins at the position, which moves behind it. Half a pair gives U+FFFD.
constexpr char32_t TakeCharacter(std::u16string_view units, size_t& position) {
    const char16_t unit = units[position++];
    if (SplitsPair(units, position)) return 0x10000 + ((unit & 0x3FF) << 10) + (units[position++] & 0x3FF);
    return IsFirstOfPair(unit) || IsSecondOfPair(unit) ? 0xFFFD : unit;
}

}  // namespace engine
