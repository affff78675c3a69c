/*
 * Loads a language into TextTables and builds the tables that depend on it. ParseTextFile reads
 * the master table, works one or two translation files into its records, and derives the letter
 * scale, the fallback codes and the placements from them. The interface index, the term dictionary
 * and the pair tables follow, also when there is no translation file and a base language is used.
 * The pair tables come last because SubstituteEntryTexts fills them from the records and
 * placements set before.
 */
#include <algorithm>

#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/LetterScale.h"
#include "library/text/translation/BuiltInTexts.h"
#include "library/text/translation/TextTables.h"

namespace vorel {

namespace {

constexpr Text TextPackName = u"texts.pack";

constexpr Text SampleKey = u"dialogs";  // the entry of long texts, which tell how wide a language is

/// The code and what it falls back to, the closest first.
Array<Text> FallbackCodesOf(const Text& code) {
    // "pt-BR" gives itself, then its relative if the catalog has one, then "pt".
    std::vector<Text> codes = {code};
    if (const Text relative = LanguageCatalog::RelativeOf(code); !relative.IsNull())
        codes.push_back(relative);
    if (const int32_t hyphen = code.IndexOf(u'-'); hyphen >= 0) codes.push_back(code.Substring(0, hyphen));
    return Array<Text>::Of(codes);
}

/// "PT-br" as "pt-BR".
Text WithUsualCase(const Text& code) {
    const Array<Text> parts = TextTools::Split(code, u"-", {});
    // A code without a region, or with more than two parts, stays as it is.
    if (parts.Length() != 2) return code;
    return StringUtil::ToLowerCase(parts[0]) + u"-" + StringUtil::ToUpperCase(parts[1]);
}

/// How small letters must be for long translations to take the room of the source texts.
int32_t MeasureScale(const std::vector<Ref<TranslationRecord>>& records) {
    std::vector<const TranslationRecord*> samples;
    for (const Ref<TranslationRecord>& record : records) {
        // Widths are compared text against text, so records that split or merge texts are passed
        // over.
        if (record->sourceTexts.size() != 1 || record->translations->size() != 1) continue;
        const int32_t length = record->sourceTexts[0].Length();
        if (length >= 50 && length < 200) samples.push_back(record.get());
    }

    const int32_t scaleBefore = LetterScale::GetDefaultPercent();  // stays if this language can't be loaded
    // The default is 100 only while the style is made, and is put back before any text is
    // measured.
    LetterScale::SetDefaultPercent(100);
    const TextStyle style;
    LetterScale::SetDefaultPercent(scaleBefore);
    const auto width = [&](const Text& text) {
        // The mark asks for the text as written, so that its own width is measured and not that of
        // a translation.
        return style.MeasureWidthInt(TextMarkup::Untranslated + TextBox::StripResourcePattern(text));
    };
    int32_t sum = 0, count = 0;
    // Spreads the samples over the whole list: 100 give a step of 5 and so 20 measurements, while
    // up to 39 give a step of 1 and are all measured. The minimum of 1 keeps the loop moving.
    for (size_t i = 0; i < samples.size(); i += std::max<size_t>(samples.size() / 20, 1)) {
        const int32_t translated = width(samples[i]->translations->front());
        if (translated <= 0) continue;
        // A source 300 wide and a translation 400 wide give 75 percent.
        sum += width(samples[i]->sourceTexts[0]) * 100 / translated;
        ++count;
    }
    const int32_t scale = count == 0 ? 100 : sum / count;
    // The mean ends up between 75 and 100: 60 gives 75, 88 stays, and 96 gives 100.
    return scale > 95 ? 100 : std::max(scale, 75);
}

// A scale of -1 asks for measuring. If the table lacks the sample entry, -1 reaches the next test
// and becomes 100, as do 0 and other negative values.
int32_t FinalScale(const LanguageProperties& language, const TextTable& table) {
    int32_t scale = language.scalePercent;
    const auto samples = table.entries.find(SampleKey);
    if (scale == -1 && samples != table.entries.end()) scale = MeasureScale(samples->second);
    if (scale <= 0) scale = 100;
    // Marks above and below the letters need room between the lines.
    const bool isTall = StringUtil::ToLowerCase(language.code).StartsWith(u"th");
    // The cast cuts off the fraction: 75 becomes 63.
    return isTall ? static_cast<int32_t>(static_cast<float>(scale) * 0.85f) : scale;
}

// Groups the records by entry, line and cell, the order in which SubstituteEntryTexts goes through
// them. Where two records claim one cell, emplace keeps the first.
Ref<const std::unordered_map<Text, PlacementIndex>> IndexPlacements(const TextTable& table) {
    const auto index = MakeRef<std::unordered_map<Text, PlacementIndex>>();
    for (const auto& [key, records] : table.entries)
        for (const Ref<TranslationRecord>& record : records)
            for (const TextPlacement& place : record->placements)
                (*index)[key][place.line].emplace(place.cell, record);
    return index;
}

/// The translations of the library's own texts. A record is found by its source text or, better, by the text
/// that the table of the first base language has under its number, where that table is shipped.
TextMap FindInterfaceTranslations(const TextTable& table) {
    TextMap translations;
    if (!table.entries.contains(InterfaceKey)) return translations;
    // Source texts and translations are matched by number, so both tables must number their
    // records alike. A number missing on either side is passed over.
    const auto addBy = [&](const RecordTable& sources) {
        for (size_t id = 0; id < std::min(sources.size(), table.records.size()); ++id) {
            const Ref<TranslationRecord>& record = table.records[id];
            if (sources[id] && record && record->entryKey == InterfaceKey && !record->translations->empty())
                translations.insert_or_assign(sources[id]->sourceTexts[0], record->translations->front());
        }
    };
    addBy(table.records);
    const Bytes firstBase = StoragePaths::ReadAllBytes(DataKind::Shipped, FirstBaseTableName);
    // Runs second, so that a text of the first base table replaces an equal key from the
    // language's own table.
    if (!firstBase.IsNull()) addBy(ReadTextTable(firstBase).records);
    return translations;
}

/// Rows of {text, text}, with the translation as a third cell where the language has one.
Ref<const LengthIndex> IndexInterfaceTexts(const TextTable& table) {
    const TextMap translations = FindInterfaceTranslations(table);
    std::vector<TextRow> rows;
    for (const Text& text : InterfaceTexts) {
        const auto found = translations.find(text);
        // CellOfLanguage takes a third cell when records are loaded and otherwise falls back to
        // the second, so an untranslated text is found as itself.
        rows.push_back(found == translations.end() ? TextRow{text, text}
                                                   : TextRow{text, text, found->second});
    }
    return LengthIndex::FromMarkup(Array<TextRow>::Of(rows));
}

// Keeps row i at line i, which the comparison in ReadShippedPairTables relies on.
Array<TextRow> SplitRows(const Array<Text>& lines) {
    Array<TextRow> rows(lines.Length());
    std::transform(lines.begin(), lines.end(), rows.begin(), [](const Text& line) {
        return TextTools::Split(line, u"\t", {});
    });
    return rows;
}

}  // namespace

void TextTables::ParseTextFile(const Bytes& first, const Bytes& second) {
    const BaseLanguage& base = BaseLanguages[requestedSelector == BaseLanguages[0].selector ? 0 : 1];
    language = {base.code, base.displayName, DefaultLanguageName};
    // Cleared before anything is read, so that a failed load leaves no records of the previous
    // language.
    fallbackCodes = nullptr;
    records = nullptr;
    placements = nullptr;

    TextTable table;
    if (!first.IsNull()) {
        const Bytes master = StoragePaths::ReadAllBytes(DataKind::Shipped, MasterTableName);
        if (master.IsNull()) throw IoError("language: there is no " + MasterTableName.ToUtf8());
        table = ReadTextTable(master);
        if (!second.IsNull()) ReadTranslationFile(second, table.records, language);
        // The first file goes in last, after the second has worked on the same records and
        // properties.
        ReadTranslationFile(first, table.records, language);
        ExpandFormulas(table.records);

        // The code gets its final form before the display name, the scale and the fallback codes
        // are taken from it.
        language.code = WithUsualCase(language.code);
        if (language.displayName.IsNullOrEmpty()) language.displayName = language.code;
        language.scalePercent = FinalScale(language, table);
        fallbackCodes = FallbackCodesOf(LanguageCode());
        // Copied and not moved, as the table is still needed for the placements and the interface
        // texts.
        records = MakeRef<const RecordTable>(table.records);
        placements = IndexPlacements(table);
    }
    builtInPairs = IndexInterfaceTexts(table);
    BuildTermDictionary();
    ReadShippedPairTables();
}

void TextTables::ReadShippedPairTables() {
    ResourcePack pack = ResourcePack::OpenShipped(TextPackName);
    pack.SetLocalizeText(false);

    // Source texts whose second cell was changed by the language's records. For these Translate
    // prefers the look-up's result to a term.
    const auto translated = MakeRef<std::unordered_set<Text>>();
    const auto readRows = [&](const Text& name) -> Array<TextRow> {
        if (!pack.Exists(name)) return nullptr;
        const Bytes written = pack.ReadBytes(name);
        const auto split = [](const Bytes& table) {
            return SplitRows(TextTools::Split(StringCodec::DecodeUtf8(table), u"\n", {}));
        };
        const Array<TextRow> before = split(written), rows = split(SubstituteEntryTexts(name, written));
        for (int32_t i = 0; i < std::min(before.Length(), rows.Length()); ++i)
            if (rows[i].Length() > 1 && before[i].Length() > 1 && rows[i][1] != before[i][1])
                translated->insert(rows[i][0]);
        return rows;
    };

    if (const Array<TextRow> rows = readRows(u"pairs.txt"); !rows.IsNull())
        pairTable = LengthIndex::FromPairs(rows);
    if (const Array<TextRow> rows = readRows(u"phrases.txt"); !rows.IsNull()) {
        // A line break would end the row, so the table writes a backslash and n instead. These
        // must become real breaks before FromMarkup derives the keys.
        for (const TextRow& row : rows)
            for (Text& cell : row) cell = cell.Replace(u"\\n", u"\n");
        lengthIndexedPairs = LengthIndex::FromMarkup(rows);
    }
    fileTranslatedTexts = translated;
}

}  // namespace vorel
