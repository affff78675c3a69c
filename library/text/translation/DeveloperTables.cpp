/*
 * Adds two shipped sources to the look-up tables of TextTables: a pack with two versions of its
 * tables, and a file of pattern rules. The versions are compared cell by cell, and pairs that
 * differ extend the index that LookupUncolored asks first. The rules are applied later by
 * ApplyReplacementRules, to what TranslateFromTable gives.
 */
#include <algorithm>
#include <unordered_map>
#include <vector>

#include "library/foundation/text/StringCodec.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/translation/TextTables.h"

namespace vorel {

namespace {

// The pack holds each table twice.
constexpr Text VersionPackName = u"versions.pack";
constexpr Text FirstFolder = u"first/", SecondFolder = u"second/";
constexpr Text TableExtension = u".txt";
constexpr Text RuleFileName = u"rules.txt";

constexpr int32_t LongestSource = 127;

/// Plain letters are too common to stand for one text alone.
bool HasWideLetter(const Text& text) {
    // Units above 0xFF lie outside Latin-1, so "é" (0xE9) doesn't count as wide.
    const std::u16string_view units = text.View();
    return std::any_of(units.begin(), units.end(), [](char16_t unit) { return unit > 0xFF; });
}

}  // namespace

// Run this after ParseTextFile: ReadShippedPairTables can set lengthIndexedPairs afresh and so
// drop the pairs added here, and SubstituteEntryTexts needs the records of the language.
void TextTables::ReadDeveloperTables() {
    if (LanguageIndex() != 0) ReadVersionPairs();
    ReadReplacementRules();
}

void TextTables::ReadVersionPairs() {
    ResourcePack pack = ResourcePack::OpenShipped(VersionPackName);
    pack.SetLocalizeText(false);
    const auto split = [](const Bytes& table) {
        return TextTools::Split(StringCodec::DecodeUtf8(table), u"\t", {});
    };

    std::vector<TextRow> rows;
    std::unordered_map<Text, size_t> positions;  // in `rows`, by source text
    for (const Text& name : pack.ListEntryNames()) {
        if (!name.StartsWith(FirstFolder) || !name.EndsWith(TableExtension)) continue;
        const Text secondName = SecondFolder + name.Substring(FirstFolder.Length());
        if (!pack.Exists(secondName)) continue;

        const Array<Text> first = split(pack.ReadBytes(name));
        // The second table alone gets the language's translations; the first stays as written,
        // since its cells become the keys.
        const Array<Text> second = split(SubstituteEntryTexts(secondName, pack.ReadBytes(secondName)));
        for (int32_t i = 0; i < std::min(first.Length(), second.Length()); ++i) {
            const Text& source = first[i];
            if (source == second[i] || source.Length() > LongestSource) continue;
            // The tables are split at tabs alone, so a piece that spans a line end holds a line
            // break and is left out here.
            if (source.Contains(u"\n") || !HasWideLetter(source)) continue;
            const auto [position, isNew] = positions.try_emplace(source, rows.size());
            if (isNew) rows.emplace_back();
            // A source that comes again overwrites its row in place, so the last pair counts
            // although Find takes the first row of a key.
            rows[position->second] = {source, second[i]};
        }
    }
    lengthIndexedPairs = LengthIndex::Extend(lengthIndexedPairs, Array<TextRow>::Of(rows));
}

/// Lines of a pattern and, behind the last tab, its replacement; '#' begins a comment.
void TextTables::ReadReplacementRules() {
    // A list that isn't null, even an empty one, lets LookupText go on with a text after removing
    // its Untranslated mark.
    if (!replacementRules) replacementRules = MakeRef<const std::vector<ReplacementRule>>();
    const Bytes bytes = StoragePaths::ReadAllBytes(DataKind::Shipped, RuleFileName);
    if (bytes.IsNull()) return;

    std::vector<ReplacementRule> rules;
    for (const Text& line : TextTools::Split(StringCodec::DecodeUtf8(bytes), u"\n", {})) {
        const Array<Text> fields = TextTools::Split(line, u"\t", {});
        if (line.StartsWith(u"#") || fields.Length() < 2) continue;
        const Text pattern = fields[0].Trim();
        if (pattern.IsEmpty() || (LanguageIndex() == 0 && HasWideLetter(pattern))) continue;
        rules.push_back({Pattern(pattern), fields[fields.Length() - 1].Trim()});
    }
    replacementRules = MakeRef<const std::vector<ReplacementRule>>(std::move(rules));
}

}  // namespace vorel
