#pragma once

#include <array>
#include <cstdint>

namespace vorel {

/// Moves numbers from one value to another over time: fades, slides, counters that roll to a new amount.
class IntCurveMath {
public:
    /// The value at `time` of a movement that takes `duration`; before it `from`, after it `to`, never
    /// outside the two. `bend` shapes the way: 0 is a straight line, 100 arrives gently, -100 leaves gently.
    static int32_t EaseValue(int32_t from, int32_t to, int32_t duration, int32_t time, int32_t bend);
    static int64_t EaseValueLong(int64_t from, int64_t to, int64_t duration, int64_t time, int32_t bend);
    static float EaseValueFloat(float from, float to, float duration, float time, float bend);

    // Nothing asks for these now

    /// The point (x, y) of the curve from point 0 to point 2 that point 1 pulls towards itself. 4096 of `t`
    /// is the whole way; what lies outside continues the curve.
    static std::array<int32_t, 2> QuadraticBezier(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2,
                                                  int32_t y2, int32_t t);
    static std::array<float, 2> QuadraticBezierFloat(float x0, float y0, float x1, float y1, float x2,
                                                     float y2, int32_t t);
    /// The position after `index` of `count` steps that grow shorter evenly. The last, shortest step is never
    /// made, so the movement stops a little before `to`.
    static int32_t DecelerateByStep(int32_t from, int32_t to, int32_t count, int32_t index);
};

}  // namespace vorel
