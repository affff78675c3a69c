/*
 * Small arithmetic helpers that hold no state: digits, percentages, scaled lengths, animation
 * curves and the cells of a row. The versions for reals cut their arguments to whole numbers and
 * hand them to those for longs. Integer division truncates throughout, so a share is rounded down
 * and not to the nearest.
 */
#include "game/context/values/Numbers.h"

#include <cmath>
#include <numbers>

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::IntCurveMath;

bool CompareValues(int64_t left, Comparison comparison, int64_t right) {
    switch (comparison) {
        case Comparison::Less:
            return left < right;
        case Comparison::LessOrEqual:
            return left <= right;
        case Comparison::GreaterOrEqual:
            return left >= right;
        case Comparison::Greater:
            return left > right;
        case Comparison::Equal:
            return left == right;
        case Comparison::NotEqual:
            return left != right;
    }
    // Reached only by a value that is none of the enumerators, such as one cast from a number.
    return false;
}

int32_t DigitCount(int64_t value) {
    // Starts at 1 because 0 still has one digit; -1234 stays non-zero for three divisions, which
    // makes 4.
    int32_t count = 1;
    while ((value /= 10) != 0) ++count;
    return count;
}

int32_t DigitAt(int64_t value, int32_t place) {
    // For 5273 and place 2, one division leaves 527, whose last digit is 7. Places beyond the
    // number give 0.
    for (; place > 1 && value != 0; --place) value /= 10;
    return static_cast<int32_t>(value % 10);
}

double IntPower(int32_t base, int32_t exponent) {
    int32_t power = 1;
    for (; exponent > 0; --exponent) power *= base;
    return power;
}

float Log10Approx(float x) {
    // So close to 1, the logarithm of y is 2 (y - 1) / (y + 1); each root has halved it.
    constexpr int Roots = 15;
    double y = x;
    for (int i = 0; i < Roots; ++i) y = std::sqrt(y);
    // The factor 2^15 undoes the fifteen halvings, and dividing by ln 10 turns the natural
    // logarithm into the decimal one.
    return static_cast<float>((1 << Roots) * 2 * (y - 1) / (y + 1) / std::numbers::ln10);
}

int32_t PercentOfLongs(int64_t part, int64_t whole) {
    if (part <= 0 || whole <= 0) return 0;
    // 199 of 200 gives 99: only a part that reaches the whole gives 100.
    return part >= whole ? 100 : static_cast<int32_t>(part * 100 / whole);
}

int32_t PercentOfReals(double part, double whole) {
    // The fraction goes first, so a whole of 0.9 counts as 0 and gives 0.
    return PercentOfLongs(static_cast<int64_t>(part), static_cast<int64_t>(whole));
}

int32_t ScaleLongs(int64_t part, int64_t whole, int32_t length) {
    if (part <= 0 || whole <= 0 || length <= 0) return 0;
    const int32_t share = Saturate(length * part / whole);
    // With a length of 250 the limit is 200: 80 of 100 gives 200 and stays, while 81 of 100 gives
    // 202 and becomes the full 250.
    return share > length / 100 * 100 ? length : std::max(share, 0);
}

int32_t ScaleReals(double part, double whole, int32_t length) {
    return ScaleLongs(static_cast<int64_t>(part), static_cast<int64_t>(whole), length);
}

int32_t SineBump(int32_t amplitude, int32_t period, int32_t time) {
    // The percentage maps the period onto 0 to 180 degrees, so half the period gives 90 and the
    // peak. A time past the period stays at 180.
    const auto degrees = static_cast<float>(PercentOfLongs(time, period) * 180 / 100);
    return static_cast<int32_t>(static_cast<float>(amplitude) * vorel::DegreeMath::Sin(degrees));
}

int32_t EaseThereAndBack(int32_t from, int32_t to, int32_t duration, int32_t time, int32_t bend) {
    const int32_t half = duration / 2;
    if (time <= half) return IntCurveMath::EaseValue(from, to, half, time, bend);
    // Taking the rest of the duration keeps odd ones whole: 7 splits into 3 and 4.
    return IntCurveMath::EaseValue(to, from, duration - half, time - half, -bend);
}

float EaseThereAndBackFloat(float from, float to, float duration, float time, int32_t bend) {
    const float half = duration * 0.5f;
    if (time <= half) return IntCurveMath::EaseValueFloat(from, to, half, time, static_cast<float>(bend));
    return IntCurveMath::EaseValueFloat(to, from, duration - half, time - half, static_cast<float>(-bend));
}

PixelSpan RowCellSpan(PixelSpan row, int32_t gap, int32_t index, int32_t count) {
    if (count <= 1) return row;
    // A row from 0 to 100 with 3 cells and a gap of 4 has cells 30 wide, at 0, 34 and 68. The 2
    // pixels left over stay empty at the end.
    const int32_t width = (row.end - row.start - gap * (count - 1)) / count;
    const int32_t start = row.start + index * (gap + width);
    return {start, start + width};
}

}  // namespace game
