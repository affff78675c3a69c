/*
 * Does decimal arithmetic on a 64-bit count of hundredths, so that sums of amounts are not subject
 * to float rounding. A plain number on the right is brought to the scale of `raw` where the
 * operation needs it; one on the left keeps its own type and the amount is adapted to it. Integer
 * quotients go through `Divide`, which raises an error for a zero divisor, and are cut toward
 * zero.
 */
#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <optional>

#include "library/foundation/streams/BigEndian.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

// Matches these two types exactly. An operand of another arithmetic type, such as int16_t or
// double, converts to float and lands in the float operators instead.
template <typename T>
concept WholeNumber = std::same_as<T, int32_t> || std::same_as<T, int64_t>;

/// An amount with two decimal places, kept as a whole number of hundredths.
///
/// It calculates with plain numbers too. The left operand decides what comes out: 2.75 + 3 is the
/// amount 5.75, but 3 + 2.75 is the whole number 5.
class Fixed100 {
public:
    constexpr Fixed100() = default;
    constexpr explicit Fixed100(int32_t whole) : raw(Hundredths(whole)) {}
    // Cuts without any bias, so 0.53f, which times 100 is slightly under 53, becomes 0.52.
    constexpr explicit Fixed100(float number) : raw(Hundredths(number)) {}
    /// Negative when either part is. Of the fraction only the last two digits count.
    constexpr Fixed100(int32_t whole, int32_t fraction)
        : raw(WithSign(whole < 0 || fraction < 0, Abs(whole) * 100 + Abs(fraction) % 100)) {}

    // Takes the number as it is, without scaling: 275 becomes 2.75.
    static constexpr Fixed100 FromRaw(int64_t hundredths) {
        Fixed100 result;
        result.raw = hundredths;
        return result;
    }
    /// Unlike the constructor it makes 0.53 of 0.53f, which lies a little lower.
    static constexpr Fixed100 FromFloat(float number) {
        // The bias is added to the magnitude and the sign put back afterwards, so -0.53f gives -53
        // just as 0.53f gives 53.
        return FromRaw(WithSign(number < 0, TruncateToLong((number < 0 ? -number : number) * 100 + Bias)));
    }

    constexpr int64_t Raw() const { return raw; }
    constexpr void SetRaw(int64_t hundredths) { raw = hundredths; }
    constexpr int64_t ToLong() const { return raw / 100; }
    constexpr float ToFloat() const { return RawAsFloat() / 100; }

    constexpr int32_t Whole() const { return static_cast<int32_t>(raw / 100); }
    // Carries the sign of the amount, as the remainder does in C++: -2.75 has the whole part -2
    // and the fraction -75.
    constexpr int32_t Fraction() const { return static_cast<int32_t>(raw % 100); }
    // Each keeps the other part and decides the sign of both
    constexpr void SetWhole(int32_t whole) { raw = WithSign(whole < 0, Abs(whole) * 100 + Abs(raw) % 100); }
    // On -2.75 a fraction of 10 gives 200 + 10, so the amount becomes 2.10 and is no longer
    // negative.
    constexpr void SetFraction(int32_t fraction) {
        raw = WithSign(fraction < 0, Abs(raw) / 100 * 100 + Abs(fraction));
    }

    Text ToString() const;
    /// The digits after the point are a number of hundredths: both "1.05" and "1.5" are 1.05.
    static Fixed100 Parse(const Text& text);
    static std::optional<Fixed100> TryParse(const Text& text);

    constexpr int32_t GetHashCode() const { return BoxedLong::GetHashCode(raw); }

    void Write(OutputStream& output) const { WriteBigEndian<int64_t>(output, raw); }
    void Read(InputStream& input) { raw = ReadBigEndian<int64_t>(input); }

    // One step is a whole unit, that is 100 in `raw`.
    constexpr Fixed100& operator++() { return *this = *this + 1; }
    constexpr Fixed100& operator--() { return *this = *this - 1; }

    friend constexpr Fixed100 operator+(Fixed100 a, Fixed100 b) { return FromRaw(a.raw + b.raw); }
    friend constexpr Fixed100 operator-(Fixed100 a, Fixed100 b) { return FromRaw(a.raw - b.raw); }
    // Both factors carry the scale of 100, so one is divided out again: 2.50 * 1.50 is 250 * 150 /
    // 100 = 375, or 3.75.
    friend constexpr Fixed100 operator*(Fixed100 a, Fixed100 b) { return FromRaw(a.raw * b.raw / 100); }
    // The scale would cancel out in the quotient, so the dividend is raised by 100 first: 1.00 /
    // 3.00 is 10000 / 300 = 33, or 0.33.
    friend constexpr Fixed100 operator/(Fixed100 a, Fixed100 b) {
        return FromRaw(Divide(a.raw * 100, b.raw));
    }

    friend constexpr Fixed100 operator+(Fixed100 a, WholeNumber auto b) {
        return FromRaw(a.raw + Hundredths(b));
    }
    friend constexpr Fixed100 operator-(Fixed100 a, WholeNumber auto b) {
        return FromRaw(a.raw - Hundredths(b));
    }
    // A plain factor has no scale to take out: 2.75 * 3 is 275 * 3 = 825, or 8.25.
    friend constexpr Fixed100 operator*(Fixed100 a, WholeNumber auto b) { return FromRaw(a.raw * b); }
    friend constexpr Fixed100 operator/(Fixed100 a, WholeNumber auto b) {
        // The type is named because an int32_t divisor beside the int64_t dividend would leave the
        // template argument ambiguous.
        return FromRaw(Divide<int64_t>(a.raw, b));
    }

    friend constexpr Fixed100 operator+(Fixed100 a, float b) { return FromRaw(a.raw + BiasedHundredths(b)); }
    friend constexpr Fixed100 operator-(Fixed100 a, float b) { return FromRaw(a.raw - BiasedHundredths(b)); }
    // No bias here, the product is simply cut: 2.75 * 0.5f is 137.5 hundredths and becomes 1.37.
    friend constexpr Fixed100 operator*(Fixed100 a, float b) {
        return FromRaw(TruncateToLong(a.RawAsFloat() * b));
    }
    // A zero divisor raises no error: the infinite quotient is clamped to the end of the int64_t
    // range, and 0 / 0 becomes 0.
    friend constexpr Fixed100 operator/(Fixed100 a, float b) {
        return FromRaw(TruncateToLong(a.RawAsFloat() / b));
    }

    template <WholeNumber N>
    friend constexpr N operator+(N a, Fixed100 b) {
        return a + b.Whole();
    }
    // The fraction goes before the subtraction, not after it: 3 - 2.75 is 3 - 2 = 1.
    template <WholeNumber N>
    friend constexpr N operator-(N a, Fixed100 b) {
        return a - b.Whole();
    }
    // Here the fraction does count, because only the product is cut: 3 * 2.75 is 825 / 100 = 8.
    template <WholeNumber N>
    friend constexpr N operator*(N a, Fixed100 b) {
        return static_cast<N>(a * b.raw / 100);
    }
    // With both sides in hundredths the scale cancels out: 10 / 2.50 is 1000 / 250 = 4.
    template <WholeNumber N>
    friend constexpr N operator/(N a, Fixed100 b) {
        return static_cast<N>(Divide(Hundredths(a), b.raw));
    }

    friend constexpr float operator+(float a, Fixed100 b) { return a + b.ToFloat(); }
    friend constexpr float operator-(float a, Fixed100 b) { return a - b.ToFloat(); }
    friend constexpr float operator*(float a, Fixed100 b) { return b.RawAsFloat() * a / 100; }
    friend constexpr float operator/(float a, Fixed100 b) { return a * 100 / b.RawAsFloat(); }

    friend constexpr bool operator==(Fixed100, Fixed100) = default;
    friend constexpr auto operator<=>(Fixed100, Fixed100) = default;
    // The whole number is scaled up rather than the amount cut, so 2.75 is not equal to 2.
    friend constexpr bool operator==(Fixed100 a, WholeNumber auto b) { return a.raw == Hundredths(b); }
    friend constexpr auto operator<=>(Fixed100 a, WholeNumber auto b) { return a.raw <=> Hundredths(b); }
    friend constexpr bool operator==(Fixed100 a, float b) { return a.raw == Hundredths(b); }
    // Not-a-number is neither less, equal nor greater, so the result is a partial ordering.
    friend constexpr auto operator<=>(Fixed100 a, float b) { return a.RawAsFloat() <=> b * 100; }

private:
    static constexpr float Bias = 0.1f;  // of a hundredth, for numbers that lie just below a whole one

    static constexpr int64_t Hundredths(int32_t whole) { return whole * 100; }  // wraps in 32 bits
    static constexpr int64_t Hundredths(int64_t whole) { return whole * 100; }
    static constexpr int64_t Hundredths(float number) { return TruncateToLong(number * 100); }
    static constexpr int64_t BiasedHundredths(float number) { return TruncateToLong(number * 100 + Bias); }

    static constexpr int64_t Abs(int64_t number) { return number < 0 ? -number : number; }
    static constexpr int64_t WithSign(bool negative, int64_t magnitude) {
        return negative ? -magnitude : magnitude;
    }
    // Rounds twice, first to double and then to float; for large values a direct cast can differ
    // in the last bit.
    constexpr float RawAsFloat() const { return static_cast<float>(static_cast<double>(raw)); }

    int64_t raw = 0;
};

}  // namespace vorel

template <>
struct std::hash<vorel::Fixed100> {
    // Passing through uint32_t keeps a negative hash code from being sign-extended to a 64-bit
    // size_t.
    size_t operator()(vorel::Fixed100 amount) const { return static_cast<uint32_t>(amount.GetHashCode()); }
};
