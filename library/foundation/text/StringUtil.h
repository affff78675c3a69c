#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Rules for texts that `Text` itself doesn't have. The user's language changes none of them.
class StringUtil {
public:
    // Letter by letter: the length stays
    static Text ToLowerCase(const Text& text);
    static Text ToUpperCase(const Text& text);
    /// Null equals only null.
    static bool EqualsIgnoreCase(const Text& a, const Text& b);

    static Bytes ToUtf8Bytes(const Text& text);
    /// In a charset as `StringCodec` names them. What that can't express becomes '?'.
    static Bytes GetBytes(const Text& text, const Text& charset);

    // Nothing asks for these now

    /// Whether the prefix stands in the text at this place.
    static bool StartsWithAt(const Text& text, const Text& prefix, int32_t offset);
};

}  // namespace vorel
