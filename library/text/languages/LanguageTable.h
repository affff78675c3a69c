#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// How one language stands in the player's choice of languages.
struct LanguageRecord {
    enum Flag {
        Chosen = 1,  // the player's choice is kept
        Marked = 2,
        Hidden = 4,
    };
    static constexpr int32_t NoOrder = -1, NoFlags = 255;

    Text code;                // in lower case
    int32_t order = NoOrder;  // the highest comes first
    int32_t flags = NoFlags;

    bool HasFlag(int32_t mask) const { return (flags & mask) != 0; }
};

/// Order and flags of the languages, from a text with sections:
///
///     [header]
///     version = 1
///     [defaults]
///     flags = choice
///     [languages]
///     code = fr
///     order = 2
///     flags = choice | mark
///
/// "[languages en]" holds only where English is the configured language. A '!' after a code hides the
/// language.
class LanguageTable {
public:
    /// Replaces the records; null changes nothing. A line that can't be understood raises a `FormatError`.
    void Parse(const Bytes& bytes);

    /// For any language: what the table says, else what the configuration makes of it.
    LanguageRecord Resolve(const Text& code) const;

    int32_t version = 0;  // of the text; -1: left empty

    // Known from the start of the program on
    bool packPresent = false;  // whether languages are shipped at all
    bool anyChosen = false;    // whether a language that is offered has the flag `Chosen`
    bool anyMarked = false;    // the same for `Marked`

    // The values of "version" or "order", and of "flags"; nothing for one that can't be understood
    static std::optional<int32_t> ParseNumber(const Text& text);
    static std::optional<int32_t> ParseFlags(const Text& text);

private:
    bool ApplyLine(const Text& section, const Text& key, const Text& value);

    std::vector<LanguageRecord> records;
    int32_t defaultFlags = LanguageRecord::NoFlags;
};

}  // namespace vorel
