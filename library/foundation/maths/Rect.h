#pragma once

#include <concepts>
#include <cstdint>
#include <tuple>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/NullableValue.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

/// An upright rectangle. Its left and top edges belong to it, its right and bottom edges don't; one of zero
/// or negative size holds no point.
template <typename T>
struct Rect {
    T x = 0, y = 0, width = 0, height = 0;
    bool isNull = false;

    static const Rect Null;
    static constexpr auto Components(auto& value) {
        return std::tie(value.x, value.y, value.width, value.height);
    }
    static constexpr Rect Uniform(T value) { return {value, value, value, value}; }

    constexpr explicit operator bool() const { return !isNull; }
    /// Leaves `isNull` as it is.
    constexpr void Set(T newX, T newY, T newWidth, T newHeight) {
        *this = {newX, newY, newWidth, newHeight, isNull};
    }

    constexpr void SetUniform(T value) { Set(value, value, value, value); }
    Text ToString() const { return TextOfComponents(*this); }
    void Write(OutputStream& output) const { WriteComponents(output, *this); }
    void Read(InputStream& input) { ReadComponents(input, *this); }

    constexpr T Right() const { return x + width; }
    constexpr T Bottom() const { return y + height; }
    // The opposite edge stays where it is
    constexpr void SetRight(T right) { width = right - x; }
    constexpr void SetBottom(T bottom) { height = bottom - y; }

    constexpr Vector2<T> FarCorner() const { return {Right(), Bottom()}; }
    constexpr Vector3<T> Center() const { return {x + width / 2, y + height / 2, 0}; }
    constexpr bool Contains(T px, T py) const {
        return !isNull && x <= px && px < Right() && y <= py && py < Bottom();
    }

    constexpr Rect<float> ToFloatRect() const { return ConvertComponents<Rect<float>>(*this); }
    constexpr Rect<int32_t> ToIntRect() const { return ConvertComponents<Rect<int32_t>>(*this); }
};

template <typename T>
constexpr Rect<T> Rect<T>::Null{0, 0, 0, 0, true};

/// An `IntRect` scaled by a whole number stays one; everything else gives a `FloatRect`.
template <typename T, typename S>
requires std::same_as<S, int32_t> || std::same_as<S, float>
constexpr auto operator*(const Rect<T>& rect, S factor) {
    return Rect<decltype(T() * S())>{
        rect.x * factor, rect.y * factor, rect.width * factor, rect.height * factor};
}
template <typename T, typename S>
requires std::same_as<S, int32_t> || std::same_as<S, float>
constexpr auto operator/(const Rect<T>& rect, S divisor) {
    using Result = decltype(T() / S());
    const auto divide = [&](T value) {
        return Divide(static_cast<Result>(value), static_cast<Result>(divisor));
    };
    return Rect<Result>{divide(rect.x), divide(rect.y), divide(rect.width), divide(rect.height)};
}

using IntRect = Rect<int32_t>;
using FloatRect = Rect<float>;
using IntQuad = IntRect;
using FloatQuad = FloatRect;

}  // namespace vorel
