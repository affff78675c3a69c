#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "library/foundation/values/ColorArgb.h"

namespace vorel {

/// A tag inside a text, such as <c=ff0000> or </c>.
struct MarkupTag {
    enum class Kind {
        Color,
        EndColor,
        Size,
        EndSize,
        Style,
        EndStyle,
        Blink,
        EndBlink,
        Align,
        Animation,
        Outline,
        EndOutline,
        Icon,
        LineBreak,
    };

    static constexpr size_t MaxDistance = 32;  // from '<' to '>'

    /// The tag that the text begins with; nothing if it begins with none, or with one that makes no sense.
    static std::optional<MarkupTag> ReadAtStart(std::u16string_view text);

    Kind kind;
    size_t length;              // from '<' to '>', with both
    std::u16string_view value;  // what follows '='

    // Of the value's parts between commas; 0 and nothing for one that is none
    int32_t Number(size_t part = 0) const { return numbers[part].value_or(0); }
    std::array<std::optional<int32_t>, 5> numbers;
    std::u16string_view FirstPart() const { return value.substr(0, value.find(u',')); }

    ColorArgb Color() const;
};

}  // namespace vorel
