#pragma once

#include <cstdint>

namespace vorel {

/// Single-precision arithmetic with angles in degrees, and the fixed-point numbers in which 4096 is 1.
/// Functions are computed in double precision and rounded once.
class DegreeMath {
public:
    static float Sin(float angle);
    static float Cos(float angle);

    // Nothing asks for these now

    static float Abs(float x) { return x < 0 ? -x : x; }
    static float Add(float a, float b) { return a + b; }
    static float Sub(float a, float b) { return a - b; }
    static float Mul(float a, float b) { return a * b; }
    static float Div(float a, float b) { return a / b; }
    static float Sqrt(float x);
    static float Tan(float angle);  // 0 for an angle that is no finite number
    static float Asin(float x);     // raises an `IndexError` outside -1 to 1
    static float Acos(float x);     // not-a-number outside -1 to 1
    static float Atan(float x);
    /// The direction of the line through the origin and (x, y), whichever way it runs: 0 to 180.
    static float Atan2(float x, float y);
    static int32_t ToFixed4096(float x);  // raises an `IndexError` when the result does not fit
    static float FromFixed4096(int32_t value) { return static_cast<float>(value) * (1 / 4096.0f); }
};

}  // namespace vorel
