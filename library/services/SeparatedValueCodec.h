#pragma once

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

/// Writes texts, in groups of groups if need be, into one line, and reads them back.
class SeparatedValueCodec {
public:
    static Text Quote(const Text& text);  // empty for null
    static Text Unquote(const Text& quoted);
    /// The pieces between the separators, but for separators behind a backslash.
    static Array<Text> Split(const Text& text, char16_t separator);

    static Text Join(const Array<Text>& texts);
    static Text Join2(const Array<Array<Text>>& groups);
    static Text Join3(const Array<Array<Array<Text>>>& groups);
    static Array<Text> Parse(const Text& line);
    static Array<Array<Text>> Parse2(const Text& line);
    static Array<Array<Array<Text>>> Parse3(const Text& line);
};

}  // namespace vorel
