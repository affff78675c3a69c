#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Writes texts as parts of addresses and form bodies, and reads them back. All but "*", "-", "." and "_" is
/// written as "%" and two hexadecimal digits for each byte; a space is "+".
class UrlEncoder {
public:
    static Text Encode(const Text& text) { return EncodeWithCharset(text, u"UTF-8"); }
    static Text EncodeWithCharset(const Text& text, const Text& charset);

    static Text Decode(const Text& text) { return DecodeWithCharset(text, u"UTF-8"); }
    /// A "%" without two characters after it raises an `IndexError`, other digits a `FormatError`.
    static Text DecodeWithCharset(const Text& text, const Text& charset);
};

}  // namespace vorel
