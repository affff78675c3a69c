#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/text/translation/LengthIndex.h"
#include "library/text/translation/TextMarkup.h"
#include "library/text/translation/TranslationFiles.h"

namespace vorel {

using TextMap = std::unordered_map<Text, Text>;

/// The characters between the cells and lines of a shipped table.
struct EntrySeparators {
    char16_t line = u'\n', cell = u'\t';
};

/// Where translated texts stand in a shipped table: by line, and there by cell.
using PlacementIndex = std::map<int32_t, std::multimap<int32_t, Ref<const TranslationRecord>>>;

/// The player's language and everything that a look-up of texts reads. Once in force it never changes: the
/// main thread puts a changed copy in its place, while workers finish with the one that they hold.
struct TextTables {
    struct ReplacementRule {
        Pattern pattern;
        Text replacement;  // is translated before it's put in
    };

    // The language
    int32_t decidedIndex = 1;     // by the configuration or the user's locale
    int32_t forcedIndex = -1;     // by the choice of a language; -1: none
    LanguageProperties language;  // a null or empty code stands for that of the index
    Text requestedSelector;       // what was last switched to
    Array<Text> fallbackCodes;    // of the language and those closest to it; null without translation files
    bool translates = true;       // false: only the tag dictionary counts

    // Translations; null: none
    Ref<const LengthIndex> pairTable;                                // shipped, for texts drawn from tables
    Ref<const LengthIndex> lengthIndexedPairs;                       // shipped, searched first
    Ref<const LengthIndex> builtInPairs;                             // of the library's own texts
    Ref<const TextMap> terms;                                        // of the language's family
    Ref<const TextMap> tags;                                         // for developers
    Ref<const std::vector<ReplacementRule>> replacementRules;        // for developers
    Ref<const std::unordered_set<Text>> fileTranslatedTexts;         // need no term
    Ref<const RecordTable> records;                                  // of the translation files
    Ref<const std::unordered_map<Text, PlacementIndex>> placements;  // by table
    Ref<const std::unordered_map<Text, EntrySeparators>> entrySeparators;  // of the tables that have texts

    /// The tables before any start: in the language that the configuration or the user's locale names.
    static TextTables AtStart();

    int32_t LanguageIndex() const { return forcedIndex != -1 ? forcedIndex : decidedIndex; }
    const Text& LanguageCode() const;

    /// The whole way of a text, as `TextResources::Translate` answers it the first time.
    Text Translate(const Text& text, TabbedText tabbed) const;
    Text TranslateFromTable(const Text& text) const;
    std::optional<Text> LookupTerm(const Text& text) const;
    /// What the tag dictionary has for the text, with the colour kept in front; else the text itself.
    Text LookupKeepingTagPrefix(const Text& text) const;
    Bytes SubstituteEntryTexts(const Text& name, const Bytes& bytes) const;

    // Loading. An error leaves tables that are good for nothing, so this is done to a copy.

    /// Takes a language's two translation files, or null for the base language that was requested.
    void ParseTextFile(const Bytes& first, const Bytes& second);
    void BuildTermDictionary();
    void ReadShippedPairTables();
    void ReadDeveloperTables();

private:
    void ReadVersionPairs();
    void ReadReplacementRules();

    Text LookupText(const Text& text, TabbedText tabbed) const;
    Text LookupWithTrailingStrip(const Text& text) const;
    Text LookupPiece(const Text& text) const;
    Text LookupUncolored(const Text& text) const;
    Text ApplyReplacementRules(Text text) const;
    Text CellOfLanguage(const TextRow& row) const;
};

}  // namespace vorel
