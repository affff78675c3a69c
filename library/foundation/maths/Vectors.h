/*
 * Defines value types of two to five components, each with an `isNull` flag beside its numbers so
 * that a plain value can also stand for no value. Each type exposes its components as a tuple of
 * references and leaves text, streaming and conversion to shared helpers. Vector3 carries most of
 * the arithmetic, Vector2 only adds and subtracts, and the larger two have none. Operators don't
 * look at the flag, so callers that care must test it first.
 */
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <tuple>

#include "library/foundation/maths/MathVector3.h"
#include "library/foundation/values/NullableValue.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

/// What a vector of T can be combined with and keep the fraction.
template <typename S, typename T>
concept ScalarFor = std::same_as<S, int32_t> || std::same_as<S, T>;

/// A point, or a size, in the plane.
template <typename T>
struct Vector2 {
    T x = 0, y = 0;
    // Stands last, so braces that list only the components give a vector that is not null.
    bool isNull = false;

    // Only declared here, because the type is still incomplete inside its own body; the definition
    // follows the struct.
    static const Vector2 Null;
    // `auto&` accepts constant and changeable vectors alike, so one function serves reading and
    // writing. `isNull` is not part of the tuple.
    static constexpr auto Components(auto& value) { return std::tie(value.x, value.y); }

    // Tests for null, not for zero: a vector (0, 0) is true.
    constexpr explicit operator bool() const { return !isNull; }
    /// Leaves `isNull` as it is.
    constexpr void Set(T newX, T newY) { *this = {newX, newY, isNull}; }

    Text ToString() const { return TextOfComponents(*this); }
    void Write(OutputStream& output) const { WriteComponents(output, *this); }
    void Read(InputStream& input) { ReadComponents(input, *this); }

    constexpr Vector2<float> ToFloatVector2() const { return ConvertComponents<Vector2<float>>(*this); }

    // Built from the components alone, so the sum is not null even when an operand is.
    friend constexpr Vector2 operator+(const Vector2& a, const Vector2& b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2 operator-(const Vector2& a, const Vector2& b) { return {a.x - b.x, a.y - b.y}; }
};

// The components are zero, so Null + b has the numbers of b and is not null.
template <typename T>
constexpr Vector2<T> Vector2<T>::Null{0, 0, true};

using IntPair = Vector2<int32_t>;
using FloatVector2 = Vector2<float>;

/// A point in space: x and y lie in the ground plane, z is the height. Lengths and products of two vectors
/// are those of the plane; the operators work on each component by itself, and their results are never null.
template <typename T>
struct Vector3 {
    T x = 0, y = 0, z = 0;
    bool isNull = false;

    static const Vector3 Null;
    static constexpr auto Components(auto& value) { return std::tie(value.x, value.y, value.z); }
    /// There the height is y.
    static constexpr Vector3 FromVector(const MathVector3& vector) { return {vector.x, vector.z, vector.y}; }

    constexpr explicit operator bool() const { return !isNull; }
    /// Leaves `isNull` as it is.
    constexpr void Set(T newX, T newY, T newZ) { *this = {newX, newY, newZ, isNull}; }

    Text ToString() const { return TextOfComponents(*this); }
    void Write(OutputStream& output) const { WriteComponents(output, *this); }
    void Read(InputStream& input) { ReadComponents(input, *this); }

    /// The place in the plane, without the height.
    constexpr operator Vector2<T>() const { return {x, y, isNull}; }
    constexpr Vector3<float> ToFloatVector3() const { return ConvertComponents<Vector3<float>>(*this); }
    /// Never null.
    constexpr Vector3<int32_t> ToIntPlanarVector3() const {
        // The unary plus builds a new vector from the three components and thereby drops the flag.
        return +ConvertComponents<Vector3<int32_t>>(*this);
    }

    // The height has no part in it: (3, 4, 12) has the magnitude 5.
    float Magnitude() const { return std::sqrt(SqrMagnitude()); }
    // With int32_t the squares are added as integers before the cast. The sum fits while x and y
    // are within 32767 of zero: 2 * 32767 * 32767 = 2147352578.
    constexpr float SqrMagnitude() const { return static_cast<float>(Dot(*this)); }
    constexpr T Dot(const Vector3& other) const { return x * other.x + y * other.y; }
    // The z component of the spatial cross product. (1, 0) with (0, 1) gives 1, and exchanging the
    // two gives -1, so the sign tells to which side `other` points.
    constexpr T Cross(const Vector3& other) const { return x * other.y - y * other.x; }
    /// Length 1 in the plane and the same height. Without a length it stays as it is.
    Vector3<float> Normalized() const {
        const float length = Magnitude();
        // Written as a negation so that a length that is not a number also ends here, not just
        // zero.
        if (!(length > 0)) return ToFloatVector3();
        // The height is copied without division: (3, 4, 12) becomes (0.6, 0.8, 12).
        return {static_cast<float>(x) / length, static_cast<float>(y) / length, static_cast<float>(z)};
    }

    friend constexpr Vector3 operator+(const Vector3& a) { return {a.x, a.y, a.z}; }
    friend constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr Vector3 operator+(const Vector3& a, const Vector3& b) {
        return {a.x + b.x, a.y + b.y, a.z + b.z};
    }
    friend constexpr Vector3 operator-(const Vector3& a, const Vector3& b) {
        return {a.x - b.x, a.y - b.y, a.z - b.z};
    }
    // Multiplies component by component, height included; Dot is the product that gives one
    // number.
    friend constexpr Vector3 operator*(const Vector3& a, const Vector3& b) {
        return {a.x * b.x, a.y * b.y, a.z * b.z};
    }
    // Goes through Divide, as the division of a Rect does, so both follow the same rule for
    // divisors.
    friend constexpr Vector3 operator/(const Vector3& a, const Vector3& b) {
        return {Divide(a.x, b.x), Divide(a.y, b.y), Divide(a.z, b.z)};
    }

    // The scalar is added to the height too: (1, 2, 3) + 1 is (2, 3, 4). ScalarFor keeps a float
    // from being combined with an integer vector, where the cast in Uniform would cut off its
    // fraction.
    friend constexpr Vector3 operator+(const Vector3& a, ScalarFor<T> auto b) { return a + Uniform(b); }
    friend constexpr Vector3 operator-(const Vector3& a, ScalarFor<T> auto b) { return a - Uniform(b); }
    friend constexpr Vector3 operator*(const Vector3& a, ScalarFor<T> auto b) { return a * Uniform(b); }
    friend constexpr Vector3 operator/(const Vector3& a, ScalarFor<T> auto b) { return a / Uniform(b); }

    // These keep `isNull`
    constexpr Vector3& operator++() { return *this = {x + 1, y + 1, z + 1, isNull}; }
    constexpr Vector3& operator--() { return *this = {x - 1, y - 1, z - 1, isNull}; }

private:
    static constexpr Vector3 Uniform(auto scalar) {
        // The cast is needed because braces refuse an int32_t variable for a float component.
        // Whole numbers beyond 16777216 may be rounded by it.
        const T component = static_cast<T>(scalar);
        return {component, component, component};
    }
};

template <typename T>
constexpr Vector3<T> Vector3<T>::Null{0, 0, 0, true};

using IntVector3 = Vector3<int32_t>;
using IntPlanarVector3 = Vector3<int32_t>;
using FloatVector3 = Vector3<float>;

// Four components without arithmetic, which can be put together from a Vector3 and a w.
template <typename T>
struct Vector4 {
    T x = 0, y = 0, z = 0, w = 0;
    bool isNull = false;

    static const Vector4 Null;
    static constexpr auto Components(auto& value) { return std::tie(value.x, value.y, value.z, value.w); }
    // The result is not null, even if `xyz` is.
    static constexpr Vector4 FromXyz(const Vector3<T>& xyz, T w) { return {xyz.x, xyz.y, xyz.z, w}; }

    constexpr explicit operator bool() const { return !isNull; }
    /// Leaves `isNull` as it is.
    constexpr void Set(T newX, T newY, T newZ, T newW) { *this = {newX, newY, newZ, newW, isNull}; }
    // Takes only the numbers of `xyz`; this vector's own flag stays, whatever that of `xyz` says.
    constexpr void SetXyz(const Vector3<T>& xyz, T newW) { Set(xyz.x, xyz.y, xyz.z, newW); }

    Text ToString() const { return TextOfComponents(*this); }
    void Write(OutputStream& output) const { WriteComponents(output, *this); }
    void Read(InputStream& input) { ReadComponents(input, *this); }

    constexpr Vector4<float> ToFloatVector4() const { return ConvertComponents<Vector4<float>>(*this); }
    constexpr Vector4<int32_t> ToIntVector4() const { return ConvertComponents<Vector4<int32_t>>(*this); }
};

template <typename T>
constexpr Vector4<T> Vector4<T>::Null{0, 0, 0, 0, true};

using IntVector4 = Vector4<int32_t>;
using FloatVector4 = Vector4<float>;

// A Vector4 extended by v, again without arithmetic.
template <typename T>
struct Vector5 {
    T x = 0, y = 0, z = 0, w = 0, v = 0;
    bool isNull = false;

    static const Vector5 Null;
    // Fields, tuple and the braces in Set share the order x, y, z, w, v and have to change
    // together.
    static constexpr auto Components(auto& value) {
        return std::tie(value.x, value.y, value.z, value.w, value.v);
    }
    // As with FromXyz, a null argument gives a vector that is not null.
    static constexpr Vector5 FromXyzw(const Vector4<T>& xyzw, T v) {
        return {xyzw.x, xyzw.y, xyzw.z, xyzw.w, v};
    }

    constexpr explicit operator bool() const { return !isNull; }
    /// Leaves `isNull` as it is.
    constexpr void Set(T newX, T newY, T newZ, T newW, T newV) {
        *this = {newX, newY, newZ, newW, newV, isNull};
    }
    constexpr void SetXyzw(const Vector4<T>& xyzw, T newV) { Set(xyzw.x, xyzw.y, xyzw.z, xyzw.w, newV); }

    /// Shows v before w, unlike the order in which they are stored.
    Text ToString() const { return isNull ? Text(u"null") : TextOfComponents(x, y, z, v, w); }
    void Write(OutputStream& output) const { WriteComponents(output, *this); }
    void Read(InputStream& input) { ReadComponents(input, *this); }

    constexpr Vector5<float> ToFloatVector5() const { return ConvertComponents<Vector5<float>>(*this); }
    constexpr Vector5<int32_t> ToIntVector5() const { return ConvertComponents<Vector5<int32_t>>(*this); }
};

template <typename T>
constexpr Vector5<T> Vector5<T>::Null{0, 0, 0, 0, 0, true};

using IntVector5 = Vector5<int32_t>;
using FloatVector5 = Vector5<float>;

}  // namespace vorel
