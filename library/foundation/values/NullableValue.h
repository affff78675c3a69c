#pragma once

#include <concepts>
#include <ostream>
#include <tuple>

#include "library/foundation/streams/BigEndian.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

/// A small value that can stand for no value at all: it has the flag `isNull` beside its components, and
/// lists these in the order in which they are stored.
template <typename V>
concept NullableValue = requires(const V& value) {
    { value.isNull } -> std::convertible_to<bool>;
    V::Components(value);
};

/// Null values are equal whatever their components hold.
template <NullableValue V>
constexpr bool operator==(const V& left, const V& right) {
    if (left.isNull || right.isNull) return left.isNull == right.isNull;
    return V::Components(left) == V::Components(right);
}

template <typename Number, typename... Numbers>
Text TextOfComponents(Number first, Numbers... others) {
    const auto text = [](auto number) {
        if constexpr (std::integral<decltype(number)>)
            return BoxedInt::ToText(number);
        else
            return BoxedFloat::ToText(number);
    };
    return ((u"(" + text(first)) + ... + (u", " + text(others))) + u")";
}

template <NullableValue V>
Text TextOfComponents(const V& value) {
    if (value.isNull) return u"null";
    return std::apply([](auto... numbers) { return TextOfComponents(numbers...); }, V::Components(value));
}

template <NullableValue V>
std::ostream& operator<<(std::ostream& out, const V& value) {
    return out << value.ToString();
}

/// The same value with components of another type. Fractions are cut off; null stays null.
template <NullableValue To, NullableValue From>
constexpr To ConvertComponents(const From& from) {
    using Component = decltype(To::x);
    const auto convert = [](auto number) {
        if constexpr (std::integral<Component> && std::floating_point<decltype(number)>)
            return TruncateTo<Component>(number);
        else
            return static_cast<Component>(number);
    };
    return std::apply(
        [&](auto... numbers) {
            return To{convert(numbers)..., from.isNull};
        },
        From::Components(from));
}

/// The stored form has no place for null: it raises a `NullError`.
template <NullableValue V>
void WriteComponents(OutputStream& output, const V& value) {
    if (value.isNull) throw NullError("stored value: null has no stored form");
    std::apply([&](auto... numbers) { (WriteBigEndian<decltype(numbers)>(output, numbers), ...); },
               V::Components(value));
}

/// Leaves `isNull` as it is.
template <NullableValue V>
void ReadComponents(InputStream& input, V& value) {
    std::apply(
        [&]<typename... Numbers>(Numbers&... numbers) { ((numbers = ReadBigEndian<Numbers>(input)), ...); },
        V::Components(value));
}

}  // namespace vorel
