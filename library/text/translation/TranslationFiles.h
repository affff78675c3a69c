#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// Where a text stands in a shipped table, both counted from 0.
struct TextPlacement {
    int32_t line, cell;
};

/// One text of the game's tables with its translation. Some fill several cells side by side: they have as
/// many source texts.
struct TranslationRecord {
    int32_t id = 0;
    Text entryKey;  // the table's name in lower case; null when only a translation file names the record
    std::vector<TextPlacement> placements;
    std::vector<Text> sourceTexts;                                       // English
    Ref<std::vector<Text>> translations = MakeRef<std::vector<Text>>();  // records of one text can share them
    bool reused = false;             // the translation comes from an older file
    Weak<TranslationRecord> sameAs;  // the record whose text this one repeats
};

/// Records by their number; null where there's none.
using RecordTable = std::vector<Ref<TranslationRecord>>;

/// The list of all texts to translate: lines of "number,table,line-cell&line-cell,text". A line without a
/// number brings one more source text of the record before it.
struct TextTable {
    RecordTable records;
    std::unordered_map<Text, std::vector<Ref<TranslationRecord>>> entries;  // by entry key, in their order
};

// Among the shipped files: that of the game, and the same with the texts of the first base language
inline constexpr Text MasterTableName = u"texts.csv", FirstBaseTableName = u"texts-first.csv";
inline constexpr Text InterfaceKey = u"interface";  // the entry key of the library's own texts

TextTable ReadTextTable(const Bytes& bytes);
TextTable ParseTextTable(const Text& text);

/// What a language says of itself.
struct LanguageProperties {
    Text code;                  // such as "pt-BR"
    Text displayName;           // in the language itself
    Text declaredName;          // as its file names it
    int32_t scalePercent = -1;  // the size of letters; -1: measured
};

/// Reads a translation file, lines of "#number,translation", into the records. A line without a key brings
/// one more translation of the record before it; "@name", "@code", "@display" and "@scale" describe the
/// language.
void ReadTranslationFile(const Bytes& bytes, const RecordTable& records, LanguageProperties& properties);

/// Works out the translations that are put together from others, such as "='New 'MID(#12,1,4)".
void ExpandFormulas(const RecordTable& records);

/// Records with nothing but the translations of a file, to compare and merge files. Quotation marks stay
/// doubled.
RecordTable ParseTranslationRecords(const Text& text);

/// Without what has no place in a code.
Text CleanLanguageCode(const Text& code);

/// As UTF-8, unless a byte-order mark tells otherwise.
Text DecodeTranslationFile(const Bytes& bytes);

}  // namespace vorel
