/*
 * Shows the languages as a selection list and acts on the chosen row: it switches the language,
 * fetches a language file from a typed address, shares texts with the server or opens a web page.
 * Update goes from Unlisted to Listed, and a download leads on to Typing. The slow work runs in
 * background job screens, whose callbacks carry copies of what they need and so do not depend on
 * this screen. A failed download ends in a new LanguageScreen that remembers the address.
 */
#include "game/online/languages/LanguageScreen.h"

#include "game/context/saving/RecordSlots.h"
#include "game/context/values/Formatting.h"
#include "game/online/BackgroundJobScreen.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/SelectionListScreen.h"
#include "library/device/dialogs/TextEntryValidation.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/ServerQuestions.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/packing/Crc64.h"
#include "library/text/languages/TextResources.h"

using vorel::Bytes;
using vorel::GameConfig;
using vorel::MakeRef;
using vorel::SelectionListScreen;
using vorel::ServerQuestions;
using vorel::Text;
using vorel::TextResources;
using vorel::WebResourceClient;

namespace game {
namespace {

constexpr Text DownloadRow = u"From the web...", ShareRow = u"Help to translate";
constexpr Text ShareFromBaseRow = u"Translate from the base", InformRow = u"About languages";
constexpr Text SourceCaption = u"Address of a language file";
constexpr Text NoWebAddress = u"The address must begin with http:// or https://.";
constexpr Text NoLanguageFile = u"There is no language file at this address.";
constexpr int32_t LongestSource = 200;

constexpr Text FileKey = u"file", FirstNameKey = u"first", SecondNameKey = u"second";
constexpr Text OpenSuffix = u"-open", DoneSuffix = u"-done";

/// Of the language that was fetched earlier; null: there is none.
Text FindDownloadedName() {
    // The stored preference becomes the selector of this row, so without one the file is not even
    // read.
    if (TextResources::GetStoredPreference().IsNullOrEmpty()) return nullptr;
    try {
        const Bytes file =
            vorel::StoragePaths::ReadAllBytes(vorel::DataKind::UserFiles, TextResources::DownloadedFileName);
        if (file.IsNull()) return nullptr;
        const vorel::LanguageFileInfo info = TextResources::ReadLanguageFileInfo(file);
        return AsShownName(info.code.IsNullOrEmpty() ? info.name : info.name + u" / " + info.code);
    } catch (const vorel::Error&) {
        // An unreadable file costs the list one row and no more.
        return nullptr;
    }
}

void ShareText(const Text& name, const Text& text) {
    // Only the low 32 bits of the checksum are kept. The text itself is posted only if the
    // server's flag for this name, version and hash is set, which otherwise spares the upload.
    const auto hash =
        static_cast<int32_t>(vorel::Crc64::Compute(vorel::StringUtil::ToUtf8Bytes(text).Span()));
    if (ServerQuestions::QueryTableFlag(name, DataVersion, hash))
        ServerQuestions::PostTableText(name, DataVersion, hash, text);
}

void ShareLanguageJob(bool fromBase, BackgroundJobRecord& record) {
    RequireServer();
    const vorel::TranslationExport texts = TextResources::ResolveLanguageStrings(fromBase, DataVersion);
    const auto share = [&](const Text& key, const Text& name, const Text& text) {
        ShareText(name, text);
        record.values[key] = name;
    };
    // A lone text keeps its file name as it is and leaves SecondNameKey unset. Two texts share a
    // lower-case stem: "German" gives "german-open" and "german-done".
    if (texts.secondText.IsNull()) return share(FirstNameKey, texts.fileName, texts.mainText);
    const Text stem = vorel::StringUtil::ToLowerCase(texts.fileName);
    share(FirstNameKey, stem + OpenSuffix, texts.mainText);
    share(SecondNameKey, stem + DoneSuffix, texts.secondText);
}

void OpenSharedLanguagePage(const BackgroundJobRecord& record) {
    ServerQuestions::OpenApiPage(record.Get<Text>(FirstNameKey), record.Get<Text>(SecondNameKey));
}

// The list that led here closes after its choice, so a new one is opened with the address to start
// from. The message is posted after it, so as to lie on top.
void OfferListAgain(const LanguageListener& onChanged, const Text& source, const Text& problem) {
    GameScreenManager& manager = GameScreenManager::GetInstance();
    manager.PostOpen(MakeRef<LanguageScreen>(onChanged, source));
    manager.PostOpen(CreateSimpleMessageWindow(problem));
}

/// Any page of the web can be read as a language without texts, but only a language names itself.
bool IsLanguageFile(const Bytes& file) {
    return !TextResources::ReadLanguageFileInfo(file).code.IsNullOrEmpty();
}

/// False: the language is the old one.
bool ChangeLanguage(const Text& selector, const Bytes& file, const LanguageListener& onChanged) {
    // The listener hears only of a change that succeeded. It may be empty, and calling an empty
    // std::function would throw.
    if (!TextResources::SetLanguage(selector, file, vorel::Persist::Yes)) return false;
    if (onChanged) onChanged();
    return true;
}

}  // namespace

LanguageScreen::LanguageScreen(LanguageListener onChanged, const Text& failedSource)
    : ScreenBase(ScreenId::Language), onChanged(std::move(onChanged)), failedSource(failedSource) {}

bool LanguageScreen::Update() {
    ScreenBase::Update();
    if (stage == Stage::Unlisted) {
        stage = Stage::Listed;
        ListRows();
        std::vector<Text> names;
        // The order must stay that of rows, since the dialog answers with an index into them.
        for (const Row& row : rows) names.push_back(row.name);
        SelectionListScreen::ShowListDialog(std::move(names), FindFirstRow());
    } else if (stage == Stage::Listed && SelectionListScreen::IsListDialogDone()) {
        // No value means that nothing was chosen, and the screen just closes.
        if (const auto choice = SelectionListScreen::GetListDialogResult()) Act(rows.at(*choice));
        // While an address is being typed the screen must live on: the dialog's callback holds it
        // only weakly and would drop the answer. That callback closes it later.
        if (stage != Stage::Typing) CloseChildWindow();
    }
    return true;
}

void LanguageScreen::ListRows() {
    for (const vorel::LanguageRow& language : TextResources::GetLanguageList())
        rows.push_back({language.displayName, Action::Choose, language.selector});
    if (const Text name = FindDownloadedName(); !name.IsNull())
        rows.push_back({name, Action::Choose, TextResources::GetStoredPreference()});

    // The rows below all lead to the web, so offline the list ends with the languages.
    if (WebResourceClient::IsOffline()) return;
    rows.push_back({Localize(DownloadRow), Action::Download});
    rows.push_back({Localize(ShareRow), Action::Share});
    if (GameConfig::DevelopmentMode) rows.push_back({Localize(ShareFromBaseRow), Action::ShareFromBase});
    rows.push_back({Localize(InformRow), Action::Inform});
}

// Searches from the end, so of two rows with the current selector the later one wins. Row 0 is not
// tested, being the answer when nothing matches, as with an empty list. With three languages, a
// fetched one and then the download row, a failed download gives 4.
int32_t LanguageScreen::FindFirstRow() const {
    const Text current = TextResources::GetRequestedLanguageCode();
    for (auto i = static_cast<int32_t>(rows.size()) - 1; i > 0; --i)
        if (failedSource.IsNull() ? rows[i].action == Action::Choose && rows[i].selector == current
                                  : rows[i].action == Action::Download)
            return i;
    return 0;
}

void LanguageScreen::Act(const Row& row) {
    switch (row.action) {
        case Action::Choose:
            // Choosing the language already in use neither sets it again nor calls the listener.
            if (row.selector != TextResources::GetRequestedLanguageCode())
                ChangeLanguage(row.selector, nullptr, onChanged);
            break;
        case Action::Download:
            AskForSource();
            break;
        case Action::Share:
        case Action::ShareFromBase:
            Share(row.action == Action::ShareFromBase);
            break;
        case Action::Inform:
            device.webPages.OpenUrl(GameConfig::BaseAddress + GamePath::LanguagePage);
            break;
    }
}

void LanguageScreen::AskForSource() {
    stage = Stage::Typing;
    const Text known = failedSource.IsNull() ? TextResources::GetStoredPreference() : failedSource;
    const auto entry = MakeRef<vorel::TextEntryValidation>(
        Localize(SourceCaption), known + u"", LongestSource, vorel::TextEntryValidation::CodeMode);
    entry->AllowAddresses();
    entry->Begin(device, [weak = WeakSelf(this)](const Text& source) {
        const auto self = weak.lock();
        if (!self) return;
        // A null answer starts no download, but the screen closes either way, because in the
        // Typing stage Update no longer does that.
        if (!source.IsNull()) self->Download(source.Trim());
        self->CloseChildWindow();
    });
}

void LanguageScreen::Download(const Text& source) {
    if (!source.StartsWith(vorel::Protocol::PlainScheme) && !source.StartsWith(vorel::Protocol::SecureScheme))
        return OfferListAgain(onChanged, source, NoWebAddress);

    // The address is captured by value: the caller's trimmed text is a temporary, which the job
    // may outlive.
    const auto fetch = [source](BackgroundJobRecord& record) {
        record.values[FileKey] =
            vorel::ServerRequest::ExecuteFirst(source, nullptr, vorel::ReplyStatus::None);
    };
    // Failures arrive here too, so the order of the tests matters: the file is taken only from a
    // finished job, and one without a language code does not get as far as SetLanguage. The
    // address itself serves as the selector of the fetched language.
    const auto use = [source, listener = onChanged](const BackgroundJobRecord& record) {
        if (!record.IsFinished())
            OfferListAgain(listener, source, record.failure->text);
        else if (const Bytes file = record.Get<Bytes>(FileKey);
                 !IsLanguageFile(file) || !ChangeLanguage(source, file, listener))
            OfferListAgain(listener, source, NoLanguageFile);
    };
    OpenChild(MakeRef<BackgroundJobScreen>(fetch, use, BackgroundJobScreen::Failures::HandedOver));
}

void LanguageScreen::Share(bool fromBase) {
    OpenChild(MakeRef<BackgroundJobScreen>(
        [fromBase](BackgroundJobRecord& record) { ShareLanguageJob(fromBase, record); },
        OpenSharedLanguagePage));
}

}  // namespace game
