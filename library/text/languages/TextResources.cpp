/*
 * Translates through a cache in front of one set of tables that is treated as fixed. A lookup asks
 * the cache first; on a miss it works from the tables in force and stores the result together with
 * them. Changes never touch those tables: a copy is altered and then put in their place, so a
 * translation already running keeps the set it started with.
 */
#include "library/text/languages/TextResources.h"

#include <utility>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/files/TextTools.h"
#include "library/text/translation/TextTables.h"
#include "library/text/translation/TranslationCache.h"

namespace vorel {

// Built at the first call, which may come from any thread, with the tables that hold before a
// language is loaded.
TranslationCache& TextResources::Cache() {
    static TranslationCache cache(MakeRef<const TextTables>(TextTables::AtStart()));
    return cache;
}

Ref<const TextTables> TextResources::Tables() {
    return Cache().GetTables();
}

// If `change` throws, the copy is dropped and the old tables and cached results stay. Two changes
// at once would lose one of them, hence the rule that only the main thread makes them.
void TextResources::Change(const std::function<void(TextTables&)>& change) {
    TextTables tables = *Tables();
    change(tables);
    Cache().SetTables(MakeRef<const TextTables>(std::move(tables)), TranslationCache::Results::Forget);
}

Text TextResources::Translate(const Text& text, TabbedText tabbed) {
    if (text.IsNullOrEmpty()) return text;
    if (std::optional<Text> known = Cache().Get(text, nullptr)) return *std::move(known);

    // One reference serves both the translation and `Put`, so the result is filed with the very
    // tables it came from, even if others are installed meanwhile.
    const Ref<const TextTables> tables = Tables();
    const Text result = tables->Translate(text, tabbed);
    Cache().Put(tables, text, nullptr, result);
    return result;
}

Text TextResources::TranslateWithArgs(const Text& text, const Text& arguments) {
    // Only null arguments skip the filling; an empty string still goes on to
    // `FormatWithArguments`.
    if (text.IsNullOrEmpty() || arguments.IsNull()) return Translate(text);
    if (std::optional<Text> known = Cache().Get(text, arguments)) return *std::move(known);

    const Ref<const TextTables> tables = Tables();
    const Text result = FormatWithArguments(Translate(text), arguments);
    Cache().Put(tables, text, arguments, result);
    return result;
}

Text TextResources::TranslateWithNumber(const Text& text, int64_t number) {
    return TranslateWithArgs(text, BoxedLong::ToText(number));
}

Text TextResources::TranslateFromTable(const Text& text) {
    return Tables()->TranslateFromTable(text);
}

Text TextResources::LookupKeepingTagPrefix(const Text& text) {
    return Tables()->LookupKeepingTagPrefix(text);
}

Text TextResources::FormatWithArguments(const Text& text, const Text& arguments) {
    if (text.IsNull()) return text;
    Text result = text;
    int32_t index = 0;
    // The first part belongs to {0}: "{0} of {1}" with "3", a tab and "10" becomes "3 of 10" if
    // the numbers have no translation.
    for (const Text& argument : TextTools::Split(arguments, u"\t", {}))
        result = TextTools::ReplaceAll(result, u"{" + BoxedInt::ToText(index++) + u"}", Translate(argument));
    return result;
}

void TextResources::PurgeCache() {
    Cache().Purge();
}

bool TextResources::GetSegmentMode() {
    return Tables()->translates;
}

void TextResources::SetSegmentMode(bool on) {
    TextTables tables = *Tables();
    // Setting the present value again must not disturb the text boxes, so it ends before
    // `onTextsChange`.
    if (tables.translates == on) return;
    if (onTextsChange) onTextsChange();
    tables.translates = on;
    Cache().SetTables(MakeRef<const TextTables>(std::move(tables)), TranslationCache::Results::Keep);
}

void TextResources::SetPairTable(const Array<Array<Text>>& rows) {
    Change([&](TextTables& tables) { tables.pairTable = LengthIndex::FromPairs(rows); });
}

void TextResources::SetLengthIndexedPairs(const Array<Array<Text>>& rows) {
    Change([&](TextTables& tables) { tables.lengthIndexedPairs = LengthIndex::FromMarkup(rows); });
}

void TextResources::LoadShippedPairTables() {
    if (pairTableLoader) return pairTableLoader();
    RunAndLogErrors([] { Change([](TextTables& tables) { tables.ReadShippedPairTables(); }); });
}

void TextResources::SetPairTableLoader(std::function<void()> loader) {
    pairTableLoader = std::move(loader);
}

void TextResources::LoadShippedTables() {
    Change([](TextTables& tables) { tables.ReadDeveloperTables(); });
}

Bytes TextResources::SubstituteEntryTexts(const Text& name, const Bytes& bytes) {
    return Tables()->SubstituteEntryTexts(name, bytes);
}

}  // namespace vorel
