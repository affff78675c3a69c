#pragma once

#include <concepts>
#include <cstdint>
#include <limits>

#include "library/foundation/values/Error.h"

namespace vorel {

/// Cuts the fraction off. What does not fit becomes the nearest number that does; not-a-number becomes 0.
template <typename Integer>
constexpr Integer TruncateTo(double value) {
    using Limits = std::numeric_limits<Integer>;
    constexpr double Beyond = static_cast<double>(Limits::max() / 2 + 1) * 2;  // the maximum itself may round
    if (value != value) return 0;
    if (value >= Beyond) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return static_cast<Integer>(value);
}

constexpr int32_t TruncateToInt(double value) {
    return TruncateTo<int32_t>(value);
}

/// Whole numbers are divided toward zero; where the machine would stop the program, an error is raised.
template <typename Number>
constexpr Number Divide(Number dividend, Number divisor) {
    if constexpr (std::signed_integral<Number>) {
        if (divisor == 0) throw Error("division by zero");
        if (divisor == -1 && dividend == std::numeric_limits<Number>::min())
            throw Error("division: the result does not fit");
    }
    return dividend / divisor;
}

// Nothing asks for these now

constexpr int64_t TruncateToLong(double value) {
    return TruncateTo<int64_t>(value);
}

}  // namespace vorel
