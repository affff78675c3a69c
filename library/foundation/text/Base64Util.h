#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Bytes as text of letters, digits, '+' and '/', padded with '='.
class Base64Util {
public:
    static Text Encode(const Bytes& bytes);
    static Text EncodeText(const Text& text);  // as UTF-8

    /// Null for malformed input. White space counts for nothing.
    static Bytes Decode(const Text& text);
    static Bytes DecodeBytes(const Bytes& text);
};

}  // namespace vorel
