/*
 * Switches the language by changing a copy of the current tables and installing it once it is
 * complete. A selector is one of the two base languages, which need no file, or ends with the
 * language file extension and names entries of the shipped pack, or else stands for the downloaded
 * file; data that is passed in takes the place of either file. An error while reading, parsing or
 * storing leaves the installed tables in use.
 */
#include <utility>

#include "library/foundation/DebugLog.h"
#include "library/foundation/Error.h"
#include "library/graphics/MessageDialog.h"
#include "library/graphics/TextStyle.h"
#include "library/presentation/TextBox.h"
#include "library/storage/PrefsStore.h"
#include "library/storage/ResourcePack.h"
#include "library/storage/StoragePaths.h"
#include "library/storage/TextTools.h"
#include "library/text/LanguageCatalog.h"
#include "library/text/PreferenceKeys.h"
#include "library/text/TextResources.h"
#include "library/text/TextTables.h"
#include "library/text/TranslationCache.h"

namespace vorel {

namespace {

constexpr Text DownloadedFileName = u"language.csv";

bool IsFirstBase(const Text& selector) {
    return selector == BaseLanguages[0].selector;
}
bool IsSecondBase(const Text& selector) {
    return selector == BaseLanguages[1].selector;
}

/// Languages other than the first base language share the layout of the second.
void SelectIndex(TextTables& tables, const Text& selector) {
    // Drops an earlier forced choice before the index is asked for.
    tables.forcedIndex = -1;
    const int32_t index = tables.LanguageIndex();
    const bool wantsFirst = IsFirstBase(selector) || (index == 0 && selector.IsEmpty());
    if (index != 0 && index != 1) return;
    if (wantsFirst) {
        tables.pairTable = nullptr;
        tables.lengthIndexedPairs = nullptr;
    }
    // Forces an index only where the wanted one differs: the first base language at index 1 forces
    // 0, a language file at index 0 forces 1, and an empty selector at index 0 forces nothing.
    if (wantsFirst != (index == 0)) tables.forcedIndex = wantsFirst ? 0 : 1;
}

void StoreSelector(const Text& selector) {
    PrefsStore::SetString(PreferenceKeys::Language, u"" + selector);
    PrefsStore::Save();
}

/// The file comes first, so that no setting names one that isn't there.
void StoreDownloadedFile(const Text& selector, const Bytes& file) {
    StoragePaths::WriteAllBytes(DataKind::UserFiles, DownloadedFileName, file);
    // Must compare before the new code is stored below. Nothing is saved here; StoreSelector,
    // called next, does that.
    if (PrefsStore::GetString(PreferenceKeys::DownloadedCode) != selector)
        PrefsStore::SetInt(PreferenceKeys::DownloadFlag, 0);
    PrefsStore::SetString(PreferenceKeys::DownloadedCode, selector);
}

struct LanguageFiles {
    Bytes first, second;
};

LanguageFiles ReadPackedFiles(const Text& selector) {
    const Bytes bytes = StoragePaths::ReadAllBytes(DataKind::Shipped, TextResources::LanguagePackName);
    const ResourcePack pack = ResourcePack::OpenFromBytes(bytes);
    // A selector "a,b" reads entry a as the first file and b as the second; further names are
    // ignored.
    const Array<Text> names = TextTools::Split(selector, u",", {});
    return {pack.ReadBytes(names[0]), names.Length() > 1 ? pack.ReadBytes(names[1]) : nullptr};
}

}  // namespace

void TextResources::Install(TextTables tables) {
    // Read before the tables are moved away. A scale of 0 or less means 100 percent.
    const int32_t scale = tables.language.scalePercent;
    Cache().SetTables(MakeRef<const TextTables>(std::move(tables)), TranslationCache::Results::Forget);
    TextStyle::SetDefaultPercent(scale > 0 ? scale : 100);
    TextStyle::SetSizeFactor(0);
    TextBox::ReleaseCachedBoxes();
}

bool TextResources::SetLanguage(const Text& selector, const Bytes& data, Persist persist) {
    DebugLog::Log(u"language: " + (selector.IsNull() ? Text(u"none") : selector));
    const PlainFilesGuard guard;
    TextTables tables = *Tables();
    if (!selector.IsNull()) SelectIndex(tables, selector);

    if (IsFirstBase(selector) || IsSecondBase(selector)) {
        tables.requestedSelector = selector;
        tables.ParseTextFile(nullptr, nullptr);
        Install(std::move(tables));
        // The loader is handed no tables, so it runs after the new ones are installed.
        if (IsSecondBase(selector) && pairTableLoader) pairTableLoader();
        if (persist == Persist::Yes) StoreSelector(selector);
        return true;
    }

    // The ending of the whole selector counts, so in a list of two names only the last is looked
    // at.
    const bool isDownloaded = !selector.IsNullOrEmpty() && !selector.EndsWith(LanguageFileExtension);
    try {
        LanguageFiles files{data, nullptr};
        if (data.IsNull() && isDownloaded) {
            files.first = StoragePaths::ReadAllBytes(DataKind::UserFiles, DownloadedFileName);
            // Without a downloaded file the switch fails with no dialog, and nothing has been
            // changed.
            if (files.first.IsNull()) return false;
        } else if (data.IsNull() && !selector.IsNullOrEmpty()) {
            files = ReadPackedFiles(selector);
        }
        // Parsing comes before storing, so a file that can't be parsed changes no setting. With
        // neither data nor selector, both files are null here.
        tables.ParseTextFile(files.first, files.second);
        if (!isDownloaded) {
            const Text known = LanguageCatalog::DisplayNameOf(tables.language.code);
            if (!known.IsNull()) tables.language.displayName = known;
            tables.language.declaredName = DefaultLanguageName;
        }
        tables.requestedSelector = selector;

        // Stored before Install, so an error in writing doesn't leave a language in use that was
        // never kept.
        if (persist == Persist::Yes) {
            if (isDownloaded) StoreDownloadedFile(selector, files.first);
            StoreSelector(selector);
        }
        Install(std::move(tables));
        return true;
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        // For other languages the failure shows only in the log and in the returned false.
        if (isDownloaded) {
            const Ref<MessageDialog> dialog = MessageDialog::Create(0, u"The language can't be loaded.");
            dialog->SetMessage(Translate(u"This file can't be used.") + u"\n" + Text::FromUtf8(error.what()));
            dialog->Show();
        }
        return false;
    }
}

}  // namespace vorel
