/*
 * Changes the language while the program runs. SetLanguage takes a selector: a base language,
 * files of the shipped pack, or a download. It fills a copy of the current tables, stores the
 * choice if asked, and only then puts the copy in place through Install, so a file that can't be
 * parsed leaves the current language as it was. The preferences hold the selector, while a
 * downloaded file is kept beside them under one fixed name.
 */
#include <utility>

#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/values/Error.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/LetterScale.h"
#include "library/text/languages/PreferenceKeys.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextTables.h"
#include "library/text/translation/TranslationCache.h"

namespace vorel {

namespace {

bool IsFirstBase(const Text& selector) {
    return selector == BaseLanguages[0].selector;
}
bool IsSecondBase(const Text& selector) {
    return selector == BaseLanguages[1].selector;
}

/// All that doesn't name files of the pack of languages, such as the address "https://example.org/de.csv".
bool IsDownloaded(const Text& selector) {
    static const Pattern packed(u"^[^/]+\\.csv$", LetterCase::Ignored);
    return !selector.IsNullOrEmpty() && !packed.IsIn(selector);
}

/// Languages other than the first base language share the layout of the second.
void SelectIndex(TextTables& tables, const Text& selector) {
    // The old force is cleared before the index is read, so that the choice is compared with the
    // index that holds without it.
    tables.forcedIndex = -1;
    const int32_t index = tables.LanguageIndex();
    const bool wantsFirst = IsFirstBase(selector) || (index == 0 && selector.IsEmpty());
    if (index != 0 && index != 1) return;
    if (wantsFirst) {
        tables.pairTable = nullptr;
        tables.lengthIndexedPairs = nullptr;
    }
    // With index 0, "de.csv" forces 1 and "builtin:ja" forces nothing; with index 1, "builtin:ja"
    // forces 0. An empty selector keeps either index.
    if (wantsFirst != (index == 0)) tables.forcedIndex = wantsFirst ? 0 : 1;
}

void StoreSelector(const Text& selector) {
    PrefsStore::SetString(PreferenceKeys::Language, u"" + selector);
    PrefsStore::Save();
}

/// The file comes first, so that no setting names one that isn't there. Null: it is the stored one.
void StoreDownloadedFile(const Text& selector, const Bytes& file) {
    if (!file.IsNull())
        StoragePaths::WriteAllBytes(DataKind::UserFiles, TextResources::DownloadedFileName, file);
    // Compared before the new selector is written: the flag survives only when the same download
    // is chosen again. Saving is left to StoreSelector, which SetLanguage calls next.
    if (PrefsStore::GetString(PreferenceKeys::DownloadedCode) != selector)
        PrefsStore::SetInt(PreferenceKeys::DownloadFlag, 0);
    PrefsStore::SetString(PreferenceKeys::DownloadedCode, selector);
}

// The event is recorded in either case; the worker is started only for a choice that is kept.
void ReportChange(std::initializer_list<Text> details, Persist persist) {
    PersistedEntryList::RecordEvent(1, u"language", details);
    if (persist == Persist::Yes) PersistedEntryList::StartWorker();
}

struct LanguageFiles {
    Bytes first, second;
};

// "de.csv,more.csv" names two files, which are parsed together; with one name the second is null.
// Names after the second are ignored.
LanguageFiles ReadPackedFiles(const Text& selector) {
    const ResourcePack pack = ResourcePack::OpenShipped(TextResources::LanguagePackName);
    const Array<Text> names = TextTools::Split(selector, u",", {});
    return {pack.ReadBytes(names[0]), names.Length() > 1 ? pack.ReadBytes(names[1]) : nullptr};
}

/// Null where the program is shown in that base language as it is written.
Bytes ReadBaseFile(const Text& selector) {
    if (!IsFirstBase(selector)) return nullptr;
    const auto pack = ResourcePack::FindShipped(TextResources::LanguagePackName);
    return pack && pack->Exists(FirstBaseEntry) ? pack->ReadBytes(FirstBaseEntry) : nullptr;
}

}  // namespace

// Takes over finished tables. Earlier results are forgotten because they were made with the old
// ones, and the callback comes last so that it meets the new texts and scale.
void TextResources::Install(TextTables tables) {
    // Read before the tables are moved away. A file without a usable scale gives 0 or less here
    // and gets 100 percent.
    const int32_t scale = tables.language.scalePercent;
    Cache().SetTables(MakeRef<const TextTables>(std::move(tables)), TranslationCache::Results::Forget);
    LetterScale::SetDefaultPercent(scale > 0 ? scale : 100);
    LetterScale::SetSizeFactor(0);
    if (onTextsChange) onTextsChange();
}

void TextResources::TellOfFailure(int32_t dialogKind, const Error& error) {
    const Ref<MessageDialog> dialog = MessageDialog::Create(dialogKind, u"The language can't be loaded.");
    dialog->SetMessage(Translate(u"This file can't be used.") + u"\n" + Text::FromUtf8(error.what()));
    dialog->Show();
}

// Given data is used in place of any stored or packed file, except for a base language. A null
// selector leaves the index as it is. False means that the tables weren't replaced for want of a
// usable file.
bool TextResources::SetLanguage(const Text& selector, const Bytes& data, Persist persist) {
    DebugLog::Log(u"language: " + (selector.IsNull() ? Text(u"none") : selector));
    const PlainFilesGuard guard;
    // Done before the copy below, so that the copy is taken after whatever this loads.
    if (IsSecondBase(selector) && Tables()->decidedIndex == 0) LoadShippedPairTables();
    TextTables tables = *Tables();
    if (!selector.IsNull()) SelectIndex(tables, selector);

    // Has to come before IsDownloaded is asked, which would take "builtin:en" for a download
    // because it doesn't end in ".csv".
    if (IsFirstBase(selector) || IsSecondBase(selector)) {
        tables.requestedSelector = selector;
        tables.ParseTextFile(ReadBaseFile(selector), nullptr);
        Install(std::move(tables));
        if (persist == Persist::Yes) StoreSelector(selector);
        ReportChange({selector}, persist);
        return true;
    }

    const bool isDownloaded = IsDownloaded(selector);
    try {
        LanguageFiles files{data, nullptr};
        if (data.IsNull() && isDownloaded) {
            files.first = StoragePaths::ReadAllBytes(DataKind::UserFiles, DownloadedFileName);
            // A download whose file is gone fails without a dialog.
            if (files.first.IsNull()) return false;
        } else if (data.IsNull() && !selector.IsNullOrEmpty()) {
            // With a null or empty selector and no data, neither branch is taken and the tables
            // are parsed from two null files.
            files = ReadPackedFiles(selector);
        }
        tables.ParseTextFile(files.first, files.second);
        // A download keeps the names that its file declares. For the rest the catalog's name wins
        // if it has one: "zh-TW" gets its name from there, while "th" keeps that of the file.
        if (!isDownloaded) {
            const Text known = LanguageCatalog::DisplayNameOf(tables.language.code);
            if (!known.IsNull()) tables.language.displayName = known;
            tables.language.declaredName = DefaultLanguageName;
        }
        tables.requestedSelector = selector;

        // Reached only after parsing has succeeded, so a broken file is not stored.
        if (persist == Persist::Yes) {
            if (isDownloaded) StoreDownloadedFile(selector, data);
            StoreSelector(selector);
        }
        // Copied because the report below needs it after the tables have been moved away.
        const LanguageProperties language = tables.language;
        Install(std::move(tables));
        // The flag is read after StoreDownloadedFile, which sets it to 0 for a newly stored
        // selector. The selector is encoded and reported only when the flag is 1.
        if (isDownloaded && PrefsStore::GetInt(PreferenceKeys::DownloadFlag) == 1)
            ReportChange({language.code, language.declaredName, UrlEncoder::Encode(selector)}, persist);
        else
            ReportChange({language.code}, persist);
        return true;
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        if (isDownloaded) TellOfFailure(0, error);
        return false;
    }
}

}  // namespace vorel
