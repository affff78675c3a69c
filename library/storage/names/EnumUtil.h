#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string_view>
#include <type_traits>
#include <utility>

namespace vorel {

/// Asks an enumeration about its values.
class EnumUtil {
public:
    /// One more than the largest value, 0 when there is none. The compiler tries each number up to `Highest`:
    /// give a higher one for an enumeration that goes beyond it.
    template <typename Enumeration, int32_t Highest = 1023>
    static consteval int32_t CountValues() {
        constexpr uint64_t HighestOfType = std::numeric_limits<std::underlying_type_t<Enumeration>>::max();
        constexpr auto Tries = static_cast<int32_t>(std::min<uint64_t>(Highest, HighestOfType) + 1);
        return CountNamed<Enumeration>(std::make_integer_sequence<int32_t, Tries>());
    }

private:
    template <typename Enumeration, int32_t... Values>
    static consteval int32_t CountNamed(std::integer_sequence<int32_t, Values...>) {
        return std::max({(IsNamed<static_cast<Enumeration>(Values)>() ? Values + 1 : 0)...});
    }

    /// The compiler writes a value without a name as a cast: `(Colour)5`.
    template <auto Value>
    static consteval bool IsNamed() {
        const std::string_view signature = __PRETTY_FUNCTION__;
        return signature[signature.find("Value = ") + 8] != '(';
    }
};

}  // namespace vorel
