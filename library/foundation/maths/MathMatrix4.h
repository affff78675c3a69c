#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "library/foundation/maths/MathVector3.h"

namespace vorel {

/// Moves, turns and scales points in space. Each operation acts on a point before those that were called
/// earlier.
///
/// Kept row by row; a point is a column to its right, so the translation lies in elements 3, 7 and 11.
class MathMatrix4 {
public:
    using Values = std::array<float, 16>;

    MathMatrix4() = default;  // changes nothing

    void SetIdentity() { values = Identity; }
    void SetValues(std::span<const float> first);  // at most 16
    void CopyTo(std::span<float> target) const;    // as many as it takes, at most 16
    float Get(int32_t index) const { return values[CheckIndex(index)]; }
    void Set(int32_t index, float value) { values[CheckIndex(index)] = value; }
    /// The values column by column.
    Values Transposed() const;

    void Multiply(const MathMatrix4& other);
    /// Turns about the axis by degrees, from x towards y for the axis (0, 0, 1).
    void Rotate(float x, float y, float z, float angle);
    void RotateAxis(const MathVector3& axis, float angle) { Rotate(axis.x, axis.y, axis.z, angle); }
    void Scale(float x, float y, float z);
    void ScaleVector(const MathVector3& factors) { Scale(factors.x, factors.y, factors.z); }
    void Translate(float x, float y, float z);
    void TranslateVector(const MathVector3& way) { Translate(way.x, way.y, way.z); }
    /// Replaces the matrix by the view from `eye` to `target`: x to the right, y downward, z away from the
    /// eye. Gives `up` the length 1.
    void LookAt(const MathVector3& eye, const MathVector3& target, MathVector3& up);

    void TransformPoint(float& x, float& y, float& z) const;
    void TransformVector(const MathVector3& input, MathVector3& output) const;
    void TransformXY(float& x, float& y) const;  // where z is 0
    void TransformXZ(float& x, float& z) const;  // where y is 0

    static bool IsNonFinite(float value);
    static bool AnyNonFinite(float x, float y, float z);

private:
    static constexpr Values Identity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    using Row = std::array<float, 4>;
    MathMatrix4(const Row& x, const Row& y, const Row& z);  // the last row is always (0, 0, 0, 1)
    static size_t CheckIndex(int32_t index);

    Values values = Identity;
};

}  // namespace vorel
