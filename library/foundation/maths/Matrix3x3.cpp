/*
 * Builds the basic plane transforms as row-vector matrices, refusing arguments that are not
 * numbers, and finds the upright bounds of a transformed rectangle.
 */
#include "library/foundation/maths/Matrix3x3.h"

#include <algorithm>
#include <cmath>

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/values/Error.h"

namespace vorel {

static void RequireNumbers(float a, float b, float c = 0, float d = 0) {
    if (std::isnan(a) || std::isnan(b) || std::isnan(c) || std::isnan(d))
        throw Error("A transform is given a value that is not a number");
}

Matrix3x3 Matrix3x3::Translation(float x, float y) {
    RequireNumbers(x, y);
    return Matrix3x3({1, 0, 0, 0, 1, 0, x, y, 1});
}

Matrix3x3 Matrix3x3::ScalingAbout(float sx, float sy, float x, float y) {
    RequireNumbers(sx, sy, x, y);
    // The translation keeps (x, y) in place: scaling by 2 about x = 10 stores 10 - 20 = -10, so 10
    // stays 10 and 11 becomes 12.
    return Matrix3x3({sx, 0, 0, 0, sy, 0, x - sx * x, y - sy * y, 1});
}

Matrix3x3 Matrix3x3::Rotation(float degrees, float x, float y) {
    RequireNumbers(degrees, x, y);
    const float cos = DegreeMath::Cos(degrees), sin = DegreeMath::Sin(degrees);
    return Matrix3x3({cos, sin, 0, -sin, cos, 0, x - (cos * x - sin * y), y - (sin * x + cos * y), 1});
}

FloatRect Matrix3x3::GetBounds(const FloatRect& rect) const {
    // All four corners are needed, since after a rotation any of them can be the outermost.
    const auto [a, b, c, d] = TransformCorners(rect);
    const auto [left, right] = std::minmax({a.x, b.x, c.x, d.x});
    const auto [top, bottom] = std::minmax({a.y, b.y, c.y, d.y});
    return {left, top, right - left, bottom - top};
}

}  // namespace vorel
