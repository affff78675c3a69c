#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

/// How the letters of one language are put into the order and the forms that a simple font has.
struct SubstitutionRules {
    using Pairs = std::vector<std::pair<Text, Text>>;

    Text languageCode;
    Text trailingMark;         // written after its character, shown before it
    Text leadingForm;          // what it then looks like
    char16_t joiner = 0;       // makes one cluster of the characters around it
    Text prefixMark;           // two units, written before a cluster, shown after it
    Text endMark;              // what it then looks like
    Text clusterMarks;         // characters that belong to the cluster after a prefix mark
    Text endGuard;             // two units that end the last cluster
    Pairs early, forms, late;  // replacements in their order; no form may contain what it replaces
    Text excluded;             // characters that the font lacks: forms with one of them are left out
};

/// For Hindi in a font without tables for shaping, which has the joined forms from U+0100 on. A translation
/// asks for them with the code "hi-XG"; all other languages are shaped by the engine.
SubstitutionRules GetGlyphFontRules();

/// Rewrites texts by such rules, and keeps the results while they are asked for. Main thread only.
class CharacterSubstitution {
public:
    explicit CharacterSubstitution(SubstitutionRules rules);

    const Text& LanguageCode() const { return rules.languageCode; }
    /// What doesn't follow the rules comes back as far as it could be rewritten.
    Text Convert(const Text& text, int32_t frame);

    /// The units from '@' to '}' moved to where such fonts have their glyphs, U+0100 and beyond.
    static Text ShiftToGlyphRange(const Text& text);

private:
    void MoveTrailingMarks(Text& text) const;
    void MovePrefixMarks(Text& text) const;
    void ReplaceForms(Text& text) const;
    void Forget(int32_t frame);

    struct Entry {
        Text result;
        int32_t frame;  // of the last use
    };

    SubstitutionRules rules;
    std::unordered_map<Text, Entry> results;
    int32_t purgeFrame = 0;
};

}  // namespace vorel
