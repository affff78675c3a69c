#pragma once

#include <concepts>
#include <cstdint>
#include <exception>
#include <string_view>
#include <type_traits>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {

/// Turns bytes and values into texts. Bytes that mean nothing become the replacement character; only an
/// unknown charset, a missing array, or a slice outside the array raises an error.
///
/// The name "Shift_JIS", in any letter case, stands for code page 932.
class StringCodec {
public:
    /// Skips a byte-order mark at the head.
    static Text DecodeUtf8(const Bytes& bytes);
    static Text DecodeUtf8Range(const Bytes& bytes, int32_t offset, int32_t count);

    /// Skips the mark of UTF-8 at the head, whatever the charset but Shift_JIS.
    static Text DecodeWithCharset(const Bytes& bytes, const Text& charset);
    static Text DecodeRangeWithCharset(const Bytes& bytes, int32_t offset, int32_t count,
                                       const Text& charset);

    /// Unknown codes become U+0000. A slice that ends within a code raises an `IndexError`.
    static Text ShiftJisDecode(const Bytes& bytes, int32_t offset, int32_t count);
    /// The unit for a byte, or for lead byte × 256 + trail byte; 0 when there is none.
    static char16_t LookupShiftJis(uint16_t code);

    /// The text of a number, flag, letter or error, of what has a `ToString` or `ToText`, or of what a
    /// pointer names; "null" for null.
    template <typename T>
    static Text ObjectToText(const T& object) {
        if constexpr (std::same_as<T, Text>)
            return object.IsNull() ? NullText : object;
        else if constexpr (std::convertible_to<const T&, std::u16string_view>)
            return Text(std::u16string_view(object));
        else if constexpr (std::same_as<T, bool>)
            return BoxedBool::ToText(object);
        else if constexpr (std::same_as<T, char16_t>)
            return Text(object);
        else if constexpr (std::integral<T> || std::is_enum_v<T>)
            return BoxedLong::ToText(static_cast<int64_t>(object));
        else if constexpr (std::floating_point<T>)
            return BoxedReal<T>::ToText(object);
        else if constexpr (requires { object.ToString(); })
            return object.ToString();
        else if constexpr (requires { object.ToText(); })
            return object.ToText();
        else if constexpr (std::derived_from<T, std::exception>)
            return Text::FromUtf8(object.what());
        else
            return object ? ObjectToText(*object) : NullText;
    }

private:
    static constexpr Text NullText = u"null";
};

}  // namespace vorel
