/*
 * Accumulates one 4x4 float transform in place. Rotate, Scale and Translate check their arguments,
 * build a matrix from three rows and pass it to Multiply, which puts it to the right of the
 * current one. The Transform methods all end in TransformPoint, which reads only the first three
 * rows, so there is no perspective division.
 */
#include "library/foundation/maths/MathMatrix4.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

void CheckFinite(const char* operation, float x, float y, float z) {
    if (MathMatrix4::AnyNonFinite(x, y, z))
        throw IndexError(std::string("matrix: ") + operation + " by a number that is not finite");
}

// Fewer than 16 values pass as well; only a larger count raises the error.
void CheckCount(size_t count) {
    if (count > 16) throw IndexError("matrix: " + std::to_string(count) + " values instead of 16");
}

}  // namespace

// Fills the first twelve elements; the last four keep the identity's row from the member
// initializer.
MathMatrix4::MathMatrix4(const Row& x, const Row& y, const Row& z) {
    float* next = values.data();
    for (const Row& row : {x, y, z}) next = std::ranges::copy(row, next).out;
}

size_t MathMatrix4::CheckIndex(int32_t index) {
    if (index < 0 || index >= 16) throw IndexError("matrix: index " + std::to_string(index) + " of 16");
    return static_cast<size_t>(index);
}

// A shorter span replaces only the leading elements, and the rest keep their values.
void MathMatrix4::SetValues(std::span<const float> first) {
    CheckCount(first.size());
    std::ranges::copy(first, values.begin());
}

void MathMatrix4::CopyTo(std::span<float> target) const {
    CheckCount(target.size());
    std::copy_n(values.begin(), target.size(), target.begin());
}

// The translation in elements 3, 7 and 11 comes out in 12, 13 and 14.
MathMatrix4::Values MathMatrix4::Transposed() const {
    Values result;
    for (size_t row = 0; row < 4; ++row)
        for (size_t column = 0; column < 4; ++column) result[4 * row + column] = values[4 * column + row];
    return result;
}

// Because the new factor stands on the right, Translate(5, 0, 0) followed by Scale(2, 2, 2) takes
// x = 1 to 2 * 1 + 5 = 7.
void MathMatrix4::Multiply(const MathMatrix4& other) {
    // A separate array keeps both operands intact until the end, even when `other` is this matrix.
    Values product;
    for (size_t row = 0; row < 4; ++row) {
        for (size_t column = 0; column < 4; ++column) {
            float sum = 0;
            for (size_t k = 0; k < 4; ++k)
                sum = static_cast<float>(sum + double{values[4 * row + k]} * other.values[4 * k + column]);
            product[4 * row + column] = sum;
        }
    }
    values = product;
}

void MathMatrix4::Rotate(float x, float y, float z, float angle) {
    // Checked before Multiply, so a refused argument leaves the matrix as it was.
    CheckFinite("rotation", x, y, z);
    CheckFinite("rotation", angle, 0, 0);
    MathVector3 axis = {x, y, z};
    // Raises an error for the axis (0, 0, 0), also before anything has changed.
    axis.Normalize();

    const float s = DegreeMath::Sin(angle);
    const float c = DegreeMath::Cos(angle);
    const float t = 1 - c;
    const auto [ax, ay, az] = axis;
    // For the axis (0, 0, 1) and 90 degrees, c = 0, s = 1 and t = 1, so (1, 0, 0) turns to (0, 1,
    // 0), apart from rounding.
    Multiply({{c + t * ax * ax, t * ax * ay - s * az, t * ax * az + s * ay, 0},
              {t * ax * ay + s * az, c + t * ay * ay, t * ay * az - s * ax, 0},
              {t * ax * az - s * ay, t * ay * az + s * ax, c + t * az * az, 0}});
}

void MathMatrix4::Scale(float x, float y, float z) {
    CheckFinite("scale", x, y, z);
    Multiply({{x, 0, 0, 0}, {0, y, 0, 0}, {0, 0, z, 0}});
}

void MathMatrix4::Translate(float x, float y, float z) {
    CheckFinite("translation", x, y, z);
    Multiply({{1, 0, 0, x}, {0, 1, 0, y}, {0, 0, 1, z}});
}

void MathMatrix4::LookAt(const MathVector3& eye, const MathVector3& target, MathVector3& up) {
    MathVector3 forward = MathVector3::Minus(target, eye);
    // Eye and target must differ, as a zero difference has no direction and raises an error.
    forward.Normalize();
    up.Normalize();
    const MathVector3 side = MathVector3().SetCross(forward, up);
    const MathVector3 above = MathVector3().SetCross(side, forward);

    MathMatrix4 view(
        {side.x, side.y, side.z, 0}, {-above.x, -above.y, -above.z, 0}, {forward.x, forward.y, forward.z, 0});
    // Multiplied from the right, so a point is first shifted to put the eye at the origin and then
    // turned. Working on `view` leaves this matrix unchanged if the eye's position is refused.
    view.Translate(-eye.x, -eye.y, -eye.z);
    *this = view;
}

void MathMatrix4::TransformPoint(float& x, float& y, float& z) const {
    // Captures copies of the coordinates, because x is overwritten before the rows for y and z are
    // computed.
    const auto row = [this, x = x, y = y, z = z](size_t first) {
        return values[first + 1] * y + values[first] * x + values[first + 2] * z + values[first + 3];
    };
    x = row(0);
    y = row(4);
    z = row(8);
}

void MathMatrix4::TransformVector(const MathVector3& input, MathVector3& output) const {
    output = input;
    TransformPoint(output.x, output.y, output.z);
}

void MathMatrix4::TransformXY(float& x, float& y) const {
    float z = 0;
    TransformPoint(x, y, z);
}

void MathMatrix4::TransformXZ(float& x, float& z) const {
    float y = 0;
    TransformPoint(x, y, z);
}

bool MathMatrix4::IsNonFinite(float value) {
    return !std::isfinite(value);
}

bool MathMatrix4::AnyNonFinite(float x, float y, float z) {
    return IsNonFinite(x) || IsNonFinite(y) || IsNonFinite(z);
}

}  // namespace vorel
