#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

namespace vorel {

/// Asks an enumeration about its values.
class EnumUtil {
public:
    /// One more than the largest value, 0 when there is none. Values above 255 are not seen.
    template <typename Enumeration>
    static consteval int32_t CountValues() {
        return CountValues<Enumeration>(std::make_integer_sequence<int32_t, 256>());
    }

private:
    template <typename Enumeration, int32_t... Values>
    static consteval int32_t CountValues(std::integer_sequence<int32_t, Values...>) {
        int32_t count = 0;
        ((IsNamed<static_cast<Enumeration>(Values)>() ? count = Values + 1 : 0), ...);
        return count;
    }

    /// The compiler writes a value without a name as a cast: `(Colour)5`.
    template <auto Value>
    static consteval bool IsNamed() {
        const std::string_view signature = __PRETTY_FUNCTION__;
        return signature[signature.find("Value = ") + 8] != '(';
    }
};

}  // namespace vorel
