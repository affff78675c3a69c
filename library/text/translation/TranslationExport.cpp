/*
 * Builds a translation file out of a shipped text table and the best translations at hand.
 * `ResolveLanguageStrings` picks the language, then `WriteHeader` and `WriteRecords` fill one
 * writer, and the finished text is stored before `MergeTranslations` may rearrange it. The file's
 * name comes last, because the merge has the first say about its suffix. Loaded translation
 * records are used in development mode; otherwise the embedded pairs supply what they can and the
 * source texts fill the rest.
 */
#include "library/text/translation/TranslationExport.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/PreferenceKeys.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/BuiltInTexts.h"
#include "library/text/translation/EmbeddedLanguagePairs.h"
#include "library/text/translation/TextTables.h"
#include "library/text/translation/TranslationFileWriter.h"

namespace vorel {

namespace {

constexpr Text StoredCopyName = u"translation.csv";

struct ExportedLanguage {
    Text code, displayName;
};

/// The language that a developer wants; null: none in particular.
Text GetPreferredCode() {
    // Null covers both a program that isn't in desktop mode and an empty preference, so callers
    // need to test for null alone.
    if (!GameConfig::DesktopMode) return nullptr;
    const Text code = MainThreadInvoker::RunWithResult(
        [] { return PrefsStore::GetString(PreferenceKeys::ExportedLanguage); });
    return code.IsEmpty() ? Text() : code;
}

Text ReadTable(const Text& name) {
    const Bytes bytes = StoragePaths::ReadAllBytes(DataKind::Shipped, name);
    if (bytes.IsNull()) throw IoError("translation export: there is no " + name.ToUtf8());
    // `ParseTextTable` ends a line at the line feed and would leave a carriage return at the end
    // of the source text.
    return TextTools::DecodeText(bytes).Replace(u"\r\n", u"\n");
}

Text FindDisplayName(const Text& code, const Text& otherwise) {
    static const ExportedLanguage languages[] = {
        {u"zh-CN", u"简体中文"},
        {u"zh-TW", u"繁體中文"},
        {u"ko", u"한국어"},
        {u"fr", u"Français"},
        {u"de", u"Deutsch"},
        {u"es", u"Español"},
        {u"pt", u"Português"},
        {u"it", u"Italiano"},
        {u"ru", u"Русский"},
        {u"th", u"ไทย"},
        {u"id", u"Bahasa Indonesia"},
        {u"vi", u"Tiếng Việt"},
        {u"tr", u"Türkçe"},
    };
    const auto found = std::find_if(std::begin(languages), std::end(languages), [&](const auto& language) {
        return StringUtil::EqualsIgnoreCase(language.code, code);
    });
    // The comparison ignores case, so "ZH-cn" gets the name of "zh-CN"; a code without a row here,
    // such as "nl", gets `otherwise`.
    return found == std::end(languages) ? otherwise : found->displayName;
}

/// Whether the program itself knows how the text is called in that language.
bool IsBuiltInTerm(const Text& text, const Text& languageCode) {
    const int32_t family = LanguageCatalog::FamilyOf(languageCode, 1);
    return std::any_of(std::begin(TermTable), std::end(TermTable), [&](const auto& row) {
        // A line break may stand in the row as a real one and in the text as a backslash with an
        // n, so both spellings are compared.
        const bool isTerm = row[0] == text || row[0].Replace(u"\n", u"\\n") == text;
        // One filled cell is enough, either in the family's column or in column 1. A row with both
        // empty doesn't count, and its record is still exported.
        return isTerm && !(row[family].IsEmpty() && row[1].IsEmpty());
    });
}

void WriteHeader(TranslationFileWriter& writer, const ExportedLanguage& language, int32_t version) {
    // The last two digits go behind the point, padded with a zero: 1205 becomes "12.05" and 7
    // becomes "0.07".
    const Text versionText =
        BoxedInt::ToText(version / 100) + u"." + TextTools::PadNumberLeft(version % 100, 2, u'0');
    writer.AddDirective(u"@display", language.displayName);
    writer.AddDirective(u"@code", language.code);
    writer.AddDirective(u"@scale", u"auto");
    writer.AddDirective(u"@title", BoxedInt::ToText(GameConfig::TitleNumber));
    writer.AddDirective(u"@version", versionText);
    writer.AddDirective(u"@name", DefaultLanguageName);
}

/// Each record with its translations, if `translated` has them, else with its source texts. `pairs` help out
/// with the library's own texts, each pair once.
void WriteRecords(TranslationFileWriter& writer, const RecordTable& records, const RecordTable& translated,
                  TextMap pairs, const Text& languageCode) {
    for (const Ref<TranslationRecord>& record : records) {
        if (!record || IsBuiltInTerm(record->sourceTexts.front(), languageCode)) continue;
        const auto id = static_cast<size_t>(record->id);
        // `translated` may be shorter than `records` and have gaps, so the number is checked
        // against its size before the slot is looked at.
        if (id < translated.size() && translated[id] && !translated[id]->translations->empty()) {
            writer.AddRecord(record->id, *translated[id]->translations);
            continue;
        }

        std::vector<Text> texts = record->sourceTexts;
        // `extract` takes the pair out of this function's own copy of the map. A later record with
        // the same first text therefore keeps its source text.
        if (record->entryKey == InterfaceKey)
            if (const auto pair = pairs.extract(texts.front())) texts.front() = pair.mapped();
        for (Text& text : texts) text = text.Replace(TextMarkup::Untranslated, u"");
        // Tested after the mark is removed, so a record that held nothing but the mark is left out
        // of the file.
        if (std::any_of(texts.begin(), texts.end(), [](const Text& text) { return !text.IsEmpty(); }))
            writer.AddRecord(record->id, texts);
    }
}

/// What the file's name says of the language; null: nothing.
Text SuffixOfCode(const Text& code) {
    if (code.IsNull()) return nullptr;
    const Text lower = StringUtil::ToLowerCase(code);
    // These two keep their region because it tells them apart: "zh-TW" gives "zh_tw", while
    // "pt-BR" gives just "pt".
    if (lower == u"zh-cn" || lower == u"zh-tw") return lower.Replace(u"-", u"_");
    const int32_t hyphen = lower.IndexOf(u'-');
    return hyphen < 0 ? lower : lower.Substring(0, hyphen);
}

Text MakeFileName(const Text& suffix) {
    static const Pattern strange(u"[^A-Za-z0-9_-]");
    Text name = GameConfig::TextTableName;
    if (!suffix.IsNullOrEmpty()) name += suffix.StartsWith(u"_") ? suffix : u"_" + suffix;
    // The extension is added after the clean-up, which would otherwise remove its dot.
    return strange.ReplaceAll(name, u"") + TextResources::LanguageFileExtension;
}

}  // namespace

TranslationExport TextResources::ResolveLanguageStrings(bool fromFirstBase, int32_t version,
                                                        ReusedTexts reused) {
    // One reference is held for the whole export, so the records, the code and the display name
    // belong to the same tables even if others come into force meanwhile.
    const Ref<const TextTables> tables = Tables();
    const bool hasRecords = tables->records && !tables->records->empty();
    const bool fromRecords = GameConfig::DevelopmentMode && hasRecords;
    const Text preferredCode = GetPreferredCode();
    const Text tableText = ReadTable(fromFirstBase ? FirstBaseTableName : MasterTableName);

    const BaseLanguage& base = BaseLanguages[fromFirstBase ? 0 : 1];
    // The base language is the fallback. Loaded records outrank the preferred code, since the
    // texts written below are then theirs.
    ExportedLanguage language = {base.code, base.displayName};
    if (fromRecords)
        language = {tables->LanguageCode(), tables->language.displayName};
    else if (!preferredCode.IsNull())
        language = {preferredCode, FindDisplayName(preferredCode, base.displayName)};

    TextMap pairs;
    const bool isPlain = !fromFirstBase && !fromRecords;
    // Without a preferred code, pairs are loaded just for the master table, and then in the
    // current language. An export from the first base or from loaded records starts with no pairs
    // in that case.
    if (isPlain || !preferredCode.IsNull())
        pairs = LoadEmbeddedLanguagePairs(
            preferredCode.IsNull() ? CurrentLanguageCode() : preferredCode,
            fromFirstBase ? EmbeddedTexts::AsWritten : EmbeddedTexts::OfSecondLanguage);

    TranslationFileWriter writer;
    WriteHeader(writer, language, version);
    // Being a const object like the loaded records, it lets the choice below yield a reference to
    // either one without copying a table.
    const RecordTable noTranslations;
    WriteRecords(writer,
                 ParseTextTable(tableText).records,
                 fromRecords ? *tables->records : noTranslations,
                 std::move(pairs),
                 language.code);

    TranslationExport result{.fileName = {}, .mainText = writer.ToText(), .secondText = {}};
    // Stored before the merge, so this copy holds the export as written above, whatever the merge
    // changes or fails at.
    StoragePaths::WriteAllBytes(
        DataKind::UserFiles, StoredCopyName, StringUtil::ToUtf8Bytes(result.mainText));

    Text suffix;
    try {
        // Loaded records rule out the split even outside development mode, where the export itself
        // doesn't use them.
        const bool splits = reused == ReusedTexts::Apart && fromFirstBase && !hasRecords;
        const MergedTranslations merged = MergeTranslations(
            result.mainText, tableText, splits ? ReusedTexts::Apart : ReusedTexts::AmongOthers);
        suffix = merged.suffix;
        // `result` is touched only once the merge has returned, so an error leaves the complete
        // unmerged text in place.
        result.mainText = merged.firstText;
        // The merge says "none" with an empty text, the export with null, so an empty one isn't
        // passed on.
        if (!merged.secondText.IsEmpty()) result.secondText = merged.secondText;
    } catch (const Error& error) {
        if (GameConfig::DevelopmentMode) throw;
        DebugLog::LogObject(error);  // the export as it was does too
    }

    // The first source that yields a suffix wins: the merge, the preferred code, the first base's
    // own code, and last the language of the loaded records. If all are null, the name has no
    // suffix.
    if (suffix.IsNull()) suffix = SuffixOfCode(preferredCode);
    if (suffix.IsNull() && fromFirstBase) suffix = base.code;
    const bool isTranslated =
        fromRecords && !StringUtil::EqualsIgnoreCase(language.code, BaseLanguages[1].code);
    // Here the region stays and the case too: "pt-BR" becomes "pt_BR", where `SuffixOfCode` would
    // give "pt".
    if (suffix.IsNull() && isTranslated) suffix = language.code.Replace(u"-", u"_");
    result.fileName = MakeFileName(suffix);
    DebugLog::Log(u"translation export: " + result.fileName);
    return result;
}

}  // namespace vorel
