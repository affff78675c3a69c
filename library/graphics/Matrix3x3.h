#pragma once

#include <array>

#include "library/foundation/Vectors.h"

namespace vorel {

/// A transform of the plane. Points are rows, so in `a * b` a is applied first; angles are degrees.
class Matrix3x3 {
public:
    constexpr Matrix3x3() = default;  // identity
    constexpr explicit Matrix3x3(const std::array<float, 9>& values) : values(values) {}

    static Matrix3x3 Translation(float x, float y);
    static Matrix3x3 ScalingAbout(float sx, float sy, float x = 0, float y = 0);
    static Matrix3x3 Rotation(float degrees, float x = 0, float y = 0);

    friend Matrix3x3 operator*(const Matrix3x3& a, const Matrix3x3& b);

    FloatVector2 TransformPoint(float x, float y) const;
    bool IsIdentity() const { return *this == Matrix3x3(); }
    const std::array<float, 9>& GetValues() const {
        return values;
    }  // row by row, the translation in 6 and 7

    friend bool operator==(const Matrix3x3&, const Matrix3x3&) = default;

private:
    std::array<float, 9> values = {1, 0, 0, 0, 1, 0, 0, 0, 1};
};

}  // namespace vorel
