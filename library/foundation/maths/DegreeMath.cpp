/*
 * Wraps the standard maths functions for angles in degrees: arguments are turned into radians,
 * computed as double and narrowed to float at the end.
 */
#include "library/foundation/maths/DegreeMath.h"

#include <cmath>
#include <string>

#include "library/foundation/maths/MathUtil.h"
#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

float ToDegrees(double radians) {
    return static_cast<float>(MathUtil::RadiansToDegrees(radians));
}

}  // namespace

float DegreeMath::Sqrt(float x) {
    return static_cast<float>(std::sqrt(static_cast<double>(x)));
}

float DegreeMath::Sin(float angle) {
    return static_cast<float>(std::sin(MathUtil::DegreesToRadians(angle)));
}

float DegreeMath::Cos(float angle) {
    return static_cast<float>(std::cos(MathUtil::DegreesToRadians(angle)));
}

float DegreeMath::Tan(float angle) {
    if (!std::isfinite(angle)) return 0;
    return static_cast<float>(std::tan(MathUtil::DegreesToRadians(angle)));
}

float DegreeMath::Asin(float x) {
    // Written as a negated range so that not-a-number is refused too.
    if (!(x >= -1 && x <= 1)) throw IndexError("arc sine: no angle has the sine " + std::to_string(x));
    return ToDegrees(std::asin(static_cast<double>(x)));
}

float DegreeMath::Acos(float x) {
    return ToDegrees(std::acos(static_cast<double>(x)));
}

float DegreeMath::Atan(float x) {
    return ToDegrees(std::atan(static_cast<double>(x)));
}

float DegreeMath::Atan2(float x, float y) {
    const float angle = ToDegrees(std::atan2(static_cast<double>(y), static_cast<double>(x)));
    // Turns the lower half circle onto the upper one: (-1, -1) gives -135 + 180 = 45, the same as
    // (1, 1).
    return y < 0 ? angle + 180 : angle;
}

int32_t DegreeMath::ToFixed4096(float x) {
    // This is 2 to the power 31, which a float holds exactly, unlike the largest int32_t; hence
    // the strict upper comparison. 1.5 becomes 6144.
    constexpr float Limit = 2147483648.0f;
    const float fixed = x * 4096;
    if (!(fixed >= -Limit && fixed < Limit))
        throw IndexError("fixed point: " + std::to_string(x) + " does not fit");
    return static_cast<int32_t>(fixed);
}

}  // namespace vorel
