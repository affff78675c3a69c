/*
 * Builds two maps for the chosen language: terms, which LookupTerm reads, and tags, which
 * LookupKeepingTagPrefix reads. Terms come from a built-in table, overlaid with the pairs from
 * LoadEmbeddedLanguagePairs. Tags come from extra pairs, overlaid with a shipped file, and are
 * built only where they are switched on. The language must be set before, as its code decides what
 * is read.
 */
#include "engine/files/Preferences.h"
#include "library/foundation/program/GameConfig.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/BuiltInTexts.h"
#include "library/text/translation/EmbeddedLanguagePairs.h"
#include "library/text/translation/TextTables.h"

namespace vorel {

namespace {

Ref<const TextMap> BuildTerms(int32_t family, const Text& code) {
    if (family == 0) return nullptr;  // texts are their own terms
    const auto terms = MakeRef<TextMap>();
    for (const auto& row : TermTable) {
        // A family without a term of its own takes that of column 1. If that is blank too, the
        // table gives no term for the text.
        const Text& term = row[family].IsEmpty() ? row[1] : row[family];
        if (!term.IsEmpty()) terms->insert_or_assign(row[0], term);
    }
    for (const auto& [text, term] : LoadEmbeddedLanguagePairs(code, EmbeddedTexts::AsWritten))
        terms->insert_or_assign(text, term);
    return terms;
}

bool IsTagDictionaryOn() {
    if (GameConfig::BuildKind == 2 || GameConfig::BuildKind == 3) return true;
    // Other builds need both desktop mode and the preference.
    return GameConfig::DesktopMode && engine::Preferences::Shared().GetString("texts.tags") == "on";
}

/// Lines of a text and its replacement in turn; '#' begins a comment.
Ref<const TextMap> ReadTags(int32_t family) {
    const auto tags = MakeRef<TextMap>();
    for (const auto& [text, replacement] : TextResources::extraTagPairs)
        tags->insert_or_assign(text, replacement);
    const Text name = u"tags-" + LanguageCatalog::CodeOfFamily(family) + u".txt";
    const Bytes bytes = StoragePaths::ReadAllBytes(DataKind::Shipped, name);
    if (bytes.IsNull()) return tags;

    // Null while a text is awaited, set while its replacement is. Comment lines don't disturb this
    // turn, and a last text without a replacement is dropped.
    Text key;
    for (const Text& line : TextTools::SplitWithFlag(TextTools::DecodeText(bytes), u"\n", true)) {
        if (line.StartsWith(u"#")) continue;
        // LookupKeepingTagPrefix searches without the leading colour and puts the text's own back,
        // so neither side may keep one.
        const Text text = TextMarkup::SplitColor(line).rest;
        if (key.IsNull()) {
            key = text;
            continue;
        }
        tags->insert_or_assign(key, text);
        key = nullptr;
    }
    return tags;
}

}  // namespace

void TextTables::BuildTermDictionary() {
    const int32_t family = LanguageCatalog::FamilyOf(LanguageCode(), LanguageIndex() == 0 ? 0 : 1);
    terms = BuildTerms(family, LanguageCode());
    tags = IsTagDictionaryOn() ? ReadTags(family) : nullptr;
}

}  // namespace vorel
