#pragma once

#include <array>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// A transform of the plane. Points are rows, so in `a * b` a is applied first; angles are degrees.
class Matrix3x3 {
public:
    constexpr Matrix3x3() = default;  // identity
    constexpr explicit Matrix3x3(const std::array<float, 9>& values) : values(values) {}

    static Matrix3x3 Translation(float x, float y);
    static Matrix3x3 ScalingAbout(float sx, float sy, float x = 0, float y = 0);
    static Matrix3x3 Rotation(float degrees, float x = 0, float y = 0);

    friend constexpr Matrix3x3 operator*(const Matrix3x3& a, const Matrix3x3& b) {
        Matrix3x3 product;
        for (int row = 0; row < 9; row += 3)
            for (int column = 0; column < 3; ++column)
                product.values[row + column] = a.values[row] * b.values[column] +
                                               a.values[row + 1] * b.values[3 + column] +
                                               a.values[row + 2] * b.values[6 + column];
        return product;
    }

    constexpr FloatVector2 TransformPoint(float x, float y) const {
        return {values[0] * x + values[3] * y + values[6], values[1] * x + values[4] * y + values[7]};
    }
    /// Between its transformed corners; one that is mirrored has a negative size.
    constexpr FloatRect TransformRect(float x, float y, float width, float height) const {
        const FloatVector2 first = TransformPoint(x, y), last = TransformPoint(x + width, y + height);
        return {first.x, first.y, last.x - first.x, last.y - first.y};
    }
    /// With the clock, from the upper left one.
    constexpr std::array<FloatVector2, 4> TransformCorners(const FloatRect& rect) const {
        return {TransformPoint(rect.x, rect.y),
                TransformPoint(rect.Right(), rect.y),
                TransformPoint(rect.Right(), rect.Bottom()),
                TransformPoint(rect.x, rect.Bottom())};
    }
    /// The smallest upright rectangle that holds the transformed one.
    FloatRect GetBounds(const FloatRect& rect) const;
    bool IsIdentity() const { return *this == Matrix3x3(); }
    /// Row by row; the translation stands in 6 and 7.
    const std::array<float, 9>& GetValues() const { return values; }

    friend bool operator==(const Matrix3x3&, const Matrix3x3&) = default;

private:
    std::array<float, 9> values = {1, 0, 0, 0, 1, 0, 0, 0, 1};
};

}  // namespace vorel
