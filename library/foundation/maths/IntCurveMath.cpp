/*
 * Computes points on the way between given values, from the arguments alone. The easing functions
 * turn time into a part of the way, bend it with half a sine wave and scale it to the range; the
 * two integer ones share a template that calculates in float. The Bezier functions take their
 * parameter in 4096ths, and the stepwise one works in fixed point.
 */
#include "library/foundation/maths/IntCurveMath.h"

#include <algorithm>
#include <numbers>

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

namespace {

/// How much of the way is done after a part of the time, both from 0 to 1.
float EasedPart(float part, float bend) {
    if (bend == 0) return part;  // spares the sine: every value that grows with a level comes this way
    constexpr float Pi = std::numbers::pi_v<float>;
    const float angle = part * Pi * 180 / Pi;  // rounds otherwise than part * 180
    // A positive bend runs ahead, a negative one lags. Half way with a bend of 100 gives 0.5 + 100
    // / 314.15927, about 0.818.
    return DegreeMath::Sin(angle) * (bend / 314.15927f) + part;
}

template <typename Number>
Number ClampBetween(Number value, Number from, Number to) {
    // std::clamp needs its bounds in order, and `from` is the larger one when the value falls.
    return std::clamp(value, std::min(from, to), std::max(from, to));
}

template <typename Integer>
Integer EaseInteger(Integer from, Integer to, Integer duration, Integer time, int32_t bend) {
    if (time < 0) return from;
    // Past both checks the duration is above 0, so the division below has no zero divisor.
    if (time >= duration) return to;

    // By way of double, which rounds large 64-bit numbers twice.
    const auto toFloat = [](Integer value) { return static_cast<float>(static_cast<double>(value)); };
    const float part = toFloat(time) / toFloat(duration);
    const float value = EasedPart(part, static_cast<float>(bend)) * toFloat(to - from) + toFloat(from);
    // A strong bend can overshoot, and float rounds large numbers: 16777217 becomes 16777216,
    // which a rising range lifts back to `from`.
    return ClampBetween(TruncateTo<Integer>(value), from, to);
}

}  // namespace

int32_t IntCurveMath::EaseValue(int32_t from, int32_t to, int32_t duration, int32_t time, int32_t bend) {
    return EaseInteger(from, to, duration, time, bend);
}

int64_t IntCurveMath::EaseValueLong(int64_t from, int64_t to, int64_t duration, int64_t time, int32_t bend) {
    return EaseInteger(from, to, duration, time, bend);
}

float IntCurveMath::EaseValueFloat(float from, float to, float duration, float time, float bend) {
    if (time < 0) return from;
    if (time >= duration) return to;
    return ClampBetween(EasedPart(time / duration, bend) * (to - from) + from, from, to);
}

std::array<int32_t, 2> IntCurveMath::QuadraticBezier(int32_t x0, int32_t y0, int32_t x1, int32_t y1,
                                                     int32_t x2, int32_t y2, int32_t t) {
    const int64_t done = t;
    const int64_t left = 4096 - t;
    const auto mix = [&](int64_t start, int64_t control, int64_t end) {
        // The weights add up to 4096 * 4096 for any t. With 0, 100, 0 and t = 2048 the result is
        // 50.
        const int64_t sum = 2 * control * (done * left) + start * (left * left) + end * (done * done);
        return static_cast<int32_t>(sum / (4096 * 4096));
    };
    return {mix(x0, x1, x2), mix(y0, y1, y2)};
}

std::array<float, 2> IntCurveMath::QuadraticBezierFloat(float x0, float y0, float x1, float y1, float x2,
                                                        float y2, int32_t t) {
    const float done = static_cast<float>(t);
    const float left = static_cast<float>(4096 - t);
    const auto mix = [&](float start, float control, float end) {
        const float sum = (control + control) * done * left + left * start * left + done * end * done;
        // The factor is a power of two, so float holds it exactly.
        return sum * (1 / (4096.0f * 4096.0f));
    };
    return {mix(x0, x1, x2), mix(y0, y1, y2)};
}

int32_t IntCurveMath::DecelerateByStep(int32_t from, int32_t to, int32_t count, int32_t index) {
    constexpr int64_t Precision = 100'000'000;
    const int64_t steps = count;
    const int64_t unit = Divide((to - int64_t{from}) * Precision, steps * (steps + 1) / 2);
    // Each step is one unit shorter than the last. From 0 to 100 in 4 steps a unit is 10, and
    // indices 0 to 3 give 0, 40, 70, 90; higher ones stay at 90.
    const int64_t made = std::clamp<int64_t>(index, 0, std::max<int64_t>(steps - 1, 0));
    const int64_t madeUnits = made * steps - made * (made - 1) / 2;
    return static_cast<int32_t>((from * Precision + madeUnits * unit) / Precision);
}

}  // namespace vorel
