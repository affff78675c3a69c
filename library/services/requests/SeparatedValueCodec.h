#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Writes texts, in groups of groups if need be, into one line, and reads them back.
class SeparatedValueCodec {
public:
    static Text Quote(const Text& text);  // empty for null
    static Text Unquote(const Text& quoted);
    /// The pieces between the separators, but for separators behind a backslash.
    static Array<Text> Split(const Text& text, char16_t separator);

    static Text Join(const Array<Text>& texts);
    static Text JoinGroups(const Array<Array<Text>>& groups);
    static Text JoinNestedGroups(const Array<Array<Array<Text>>>& groups);
    static Array<Text> Parse(const Text& line);
    static Array<Array<Text>> ParseGroups(const Text& line);
    static Array<Array<Array<Text>>> ParseNestedGroups(const Text& line);
};

}  // namespace vorel
