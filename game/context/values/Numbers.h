#pragma once

#include <algorithm>
#include <cstdint>

namespace game {

/// Unlike `std::clamp` it takes bounds that cross: the lower one wins.
template <typename T>
constexpr T Clamp(T value, T least, T most) {
    return std::max(least, std::min(value, most));
}

/// The nearest value that 32 bits hold.
constexpr int32_t Saturate(int64_t value) {
    return static_cast<int32_t>(Clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}

/// How far one press moves through that many things: a tenth, and at least 1.
constexpr int32_t StepForCount(int32_t count) {
    return std::max(count / 10, 1);
}

int32_t DigitCount(int64_t value);  // without the sign

/// 0 to 100; 0 unless both are above 0.
int32_t PercentOfLongs(int64_t part, int64_t whole);
/// The share of `length` that `part` is of `whole`; all of it once that is past the length's whole hundreds.
int32_t ScaleLongs(int64_t part, int64_t whole, int32_t length);

/// A stretch of pixels; `end` is the first after it.
struct PixelSpan {
    int32_t start, end;
};
/// One of `count` equal cells that share a row, with gaps between them.
PixelSpan RowCellSpan(PixelSpan row, int32_t gap, int32_t index, int32_t count);

// Nothing asks for these now

enum class Comparison : int32_t { Less, LessOrEqual, GreaterOrEqual, Greater, Equal, NotEqual };
bool CompareValues(int64_t left, Comparison comparison, int64_t right);

int32_t DigitAt(int64_t value, int32_t place);    // `place` 1 is the ones
double IntPower(int32_t base, int32_t exponent);  // wraps as 32 bits do
float Log10Approx(float x);

int32_t PercentOfReals(double part, double whole);
int32_t ScaleReals(double part, double whole, int32_t length);

/// Rises from 0 to the amplitude and falls back within the period.
int32_t SineBump(int32_t amplitude, int32_t period, int32_t time);
int32_t EaseThereAndBack(int32_t from, int32_t to, int32_t duration, int32_t time, int32_t bend);
float EaseThereAndBackFloat(float from, float to, float duration, float time, int32_t bend);

}  // namespace game
