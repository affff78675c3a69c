#pragma once

#include <bit>
#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Reads and writes whole numbers the way the whole program does, whatever the user's locale. What is not a
/// number of the type, a null text included, raises a `FormatError`.
template <typename Number>
class BoxedInteger {
public:
    /// Decimal digits after an optional sign, with white space around.
    static Number Parse(const Text& text);
    /// For radix 16 hexadecimal digits alone, taken as the bits of the number: "FF" is -1 for a byte. Every
    /// other radix reads decimal.
    static Number ParseRadix(const Text& text, int32_t radix);
    static Text ToText(Number value);
    /// For people to read: "-1,234,567".
    static Text ToSignedText(Number value);

    static constexpr int32_t GetHashCode(Number value) {
        if constexpr (sizeof(Number) == 1) return value ^ value << 8;
        if constexpr (sizeof(Number) == 2) return static_cast<uint16_t>(value) | value << 16;
        if constexpr (sizeof(Number) == 8) value ^= value >> 32;
        return static_cast<int32_t>(value);
    }
};

using BoxedByte = BoxedInteger<int8_t>;
using BoxedShort = BoxedInteger<int16_t>;
using BoxedLong = BoxedInteger<int64_t>;

class BoxedInt : public BoxedInteger<int32_t> {
public:
    /// The bits of the number, in lower-case digits without leading zeros.
    static Text ToBinaryText(int32_t value);
    static Text ToOctalText(int32_t value);
    static Text ToHexText(int32_t value);
};

/// As `BoxedInteger`, for numbers with a fraction.
template <typename Number>
class BoxedReal {
public:
    /// Digits with an optional point, ',' between the whole ones, a sign before or after; no exponent.
    static Number Parse(const Text& text);
    /// The shortest text that `Parse` reads back as the same number.
    static Text ToText(Number value);

    static constexpr int32_t GetHashCode(Number value) {
        if constexpr (sizeof(Number) == 4)
            return value == 0 ? 0 : std::bit_cast<int32_t>(value);
        else
            return BoxedLong::GetHashCode(std::bit_cast<int64_t>(value));
    }
};

using BoxedFloat = BoxedReal<float>;
using BoxedDouble = BoxedReal<double>;

class BoxedBool {
public:
    static Text ToText(bool value) { return value ? Text(u"true") : Text(u"false"); }
    static constexpr int32_t GetHashCode(bool value) { return value ? 1 : 0; }
};

/// The digits and letters of all scripts, as Unicode has them.
class BoxedChar {
public:
    static bool IsDigit(char16_t unit);
    static bool IsLowerCase(char16_t unit);
    static bool IsUpperCase(char16_t unit);
    static char16_t ToLowerCase(char16_t unit);
    static char16_t ToUpperCase(char16_t unit);

    static constexpr int32_t GetHashCode(char16_t unit) { return unit | unit << 16; }
};

}  // namespace vorel
