#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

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
    /// Replaces the records. A line that can't be understood raises a `FormatError`.
    void Parse(const Bytes& bytes);

    /// For any language: what the table says, else what the configuration makes of it.
    LanguageRecord Resolve(const Text& code) const;

    bool packPresent = false;  // whether languages are shipped at all

    // The values of "order" and "flags"; nothing for one that can't be understood
    static std::optional<int32_t> ParseNumber(const Text& text);
    static std::optional<int32_t> ParseFlags(const Text& text);

private:
    bool ApplyLine(const Text& section, const Text& key, const Text& value);

    std::vector<LanguageRecord> records;
    int32_t defaultFlags = LanguageRecord::NoFlags;
};

}  // namespace vorel
