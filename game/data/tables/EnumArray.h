#pragma once

#include <array>
#include <cstddef>
#include <type_traits>
#include <utility>

namespace game {

template <typename Enum>
requires std::is_enum_v<Enum>
constexpr int ToIndex(Enum value) {
    return static_cast<int>(value);
}

[[noreturn]] void ThrowOutside(const char* what, int index, size_t size);

/// Made from all its values or from none: too few don't compile.
template <typename T, typename Places>
struct AllOrNone;
template <typename T, size_t... Places>
struct AllOrNone<T, std::index_sequence<Places...>> {
    template <size_t>
    using At = T;

    constexpr AllOrNone() = default;
    constexpr AllOrNone(At<Places>... all) : values{std::move(all)...} {}
    friend constexpr bool operator==(const AllOrNone&, const AllOrNone&) = default;

    std::array<T, sizeof...(Places)> values{};
};

/// One value for each member of an enumeration that counts from 0. A code that is no member raises an error.
template <typename Enum, typename T, size_t Size>
struct EnumArray : AllOrNone<T, std::make_index_sequence<Size>> {
    using AllOrNone<T, std::make_index_sequence<Size>>::AllOrNone;
    using AllOrNone<T, std::make_index_sequence<Size>>::values;

    constexpr T& operator[](Enum key) { return values[Checked(key)]; }
    constexpr const T& operator[](Enum key) const { return values[Checked(key)]; }

    static constexpr EnumArray Filled(const T& value) {
        EnumArray filled;
        filled.values.fill(value);
        return filled;
    }

    static constexpr size_t size() { return Size; }
    constexpr auto begin() { return values.begin(); }
    constexpr auto end() { return values.end(); }
    constexpr auto begin() const { return values.begin(); }
    constexpr auto end() const { return values.end(); }
    friend constexpr bool operator==(const EnumArray&, const EnumArray&) = default;

private:
    static constexpr size_t Checked(Enum key) {
        const auto index = static_cast<size_t>(key);
        if (index >= Size) ThrowOutside("code", ToIndex(key), Size);
        return index;
    }
};

}  // namespace game
