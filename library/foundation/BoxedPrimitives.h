#pragma once

#include <cstdint>

#include "library/foundation/Text.h"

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
};

using BoxedFloat = BoxedReal<float>;
using BoxedDouble = BoxedReal<double>;

}  // namespace vorel
