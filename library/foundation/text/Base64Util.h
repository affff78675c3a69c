#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Bytes as text of letters, digits, '+' and '/', padded with '='.
class Base64Util {
public:
    static Text Encode(const Bytes& bytes);

    /// Null for malformed input. White space counts for nothing.
    static Bytes Decode(const Text& text);

    // Nothing asks for these now

    static Text EncodeText(const Text& text);  // as UTF-8
    static Bytes DecodeBytes(const Bytes& text);
};

}  // namespace vorel
