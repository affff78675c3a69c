#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Texts of numbers that stand in columns.
class NumberText {
public:
    /// What follows the point, with the sign of the value.
    static float Fraction(float value);
    static double Fraction(double value);

    /// The whole part, padded with spaces to `width`, then the point and `decimals` digits. Cuts, never
    /// rounds.
    static Text FormatFixed(float value, int32_t width, int32_t decimals);
    static Text FormatFixed(double value, int32_t width, int32_t decimals);
};

}  // namespace vorel
