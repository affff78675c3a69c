/*
 * Gives typed names to four private templates for absolute value, maximum, minimum and clamping,
 * and to the standard library's functions on doubles. The class holds no state. The direction of
 * each comparison in the templates decides what comes out for equal operands and for a value that
 * is not a number, so rewriting one as its apparent equivalent can change results.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>

namespace vorel {

/// Everyday arithmetic with fixed results at the edges: for not-a-number, equal operands and bounds in the
/// wrong order. Angles are in radians.
class MathUtil {
public:
    static constexpr double DegreesToRadians(double angle) { return angle * std::numbers::pi / 180; }

    // Nothing asks for these now

    static constexpr int32_t AbsInt(int32_t value) { return Abs(value); }  // the minimum stays itself
    static constexpr int64_t AbsLong(int64_t value) { return Abs(value); }
    static constexpr float AbsFloat(float value) { return Abs(value); }
    static constexpr double AbsDouble(double value) { return Abs(value); }

    // The second operand when they do not compare
    static constexpr int32_t MaxInt(int32_t a, int32_t b) { return Max(a, b); }
    static constexpr int64_t MaxLong(int64_t a, int64_t b) { return Max(a, b); }
    static constexpr float MaxFloat(float a, float b) { return Max(a, b); }
    static constexpr double MaxDouble(double a, double b) { return Max(a, b); }

    static constexpr int32_t MinInt(int32_t a, int32_t b) { return Min(a, b); }
    static constexpr int64_t MinLong(int64_t a, int64_t b) { return Min(a, b); }
    static constexpr float MinFloat(float a, float b) { return Min(a, b); }
    static constexpr double MinDouble(double a, double b) { return Min(a, b); }

    // The lower bound wins over the upper one
    static constexpr int32_t ClampInt(int32_t value, int32_t low, int32_t high) {
        return Clamp(value, low, high);
    }
    static constexpr int64_t ClampLong(int64_t value, int64_t low, int64_t high) {
        return Clamp(value, low, high);
    }
    static constexpr float ClampFloat(float value, float low, float high) { return Clamp(value, low, high); }
    static constexpr double ClampDouble(double value, double low, double high) {
        return Clamp(value, low, high);
    }

    static double Ceil(double value) { return std::ceil(value); }
    static double Floor(double value) { return std::floor(value); }
    static double Sin(double angle) { return std::sin(angle); }
    static double Cos(double angle) { return std::cos(angle); }
    static double Tan(double angle) { return std::tan(angle); }
    // A negative value gives not-a-number, as in the standard library.
    static double Sqrt(double value) { return std::sqrt(value); }
    static constexpr double RadiansToDegrees(double angle) { return angle * 180 / std::numbers::pi; }

private:
    template <typename Number>
    static constexpr Number Abs(Number value) {
        // Not-a-number fails the test and remains not-a-number after the negation.
        return value >= 0 ? value : -value;
    }
    template <typename Number>
    static constexpr Number Max(Number a, Number b) {
        // Max(NaN, 3) is 3 but Max(3, NaN) is NaN, since a failed comparison picks b. Equal
        // operands give a, which shows only with zeros of different sign.
        return a >= b ? a : b;
    }
    template <typename Number>
    static constexpr Number Min(Number a, Number b) {
        // Chooses like Max: b when the comparison fails, a when both are equal.
        return a <= b ? a : b;
    }
    template <typename Number>
    static constexpr Number Clamp(Number value, Number low, Number high) {
        // The order makes the lower bound win: Clamp(5, 10, 0) first drops to 0 and then rises to
        // 10. A value that is not a number fails both tests and is returned unchanged.
        if (value > high) value = high;
        return value < low ? low : value;
    }
};

}  // namespace vorel
