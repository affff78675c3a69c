/*
 * Runs one errand for the daily gift from the screen's idle step. The mode picks the errand, and
 * each one ends with this screen closed, at once or when the answer has come. Register and
 * Synchronise give AskServer a job, a handler for its answer and one for its failure. The handlers
 * open further screens, hand the gift to the sync client or show a message.
 */
#include "game/online/notices/ServerSyncScreen.h"

#include "game/online/BusyScreen.h"
#include "game/online/notices/ServerSyncService.h"
#include "game/online/server/AccountIdStore.h"
#include "game/online/server/GameWebClient.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/WebPageView.h"
#include "library/services/client/ServiceTexts.h"

using vorel::MakeRef;
using vorel::Text;

namespace game {
namespace {

constexpr Text NoPage = u"The page can't be opened.", NoGift = u"The post has nothing for you yet.";

vorel::Bytes BuildState() {
    return GameWebClient::Instance().sync.BuildState(AccountIdStore::GetAccountId());
}

}  // namespace

void ServerSyncScreen::UpdateIdle() {
    switch (mode) {
        case Mode::Register:
            return Register();
        case Mode::Synchronise:
            return Synchronise();
        case Mode::Page:
            return ShowPage();
        case Mode::Information:
            if (!device.webPages.OpenUrl(vorel::ServiceTexts::GetInformationPage()))
                OpenMessageWindow(NoPage);
            return CloseChildWindow();
    }
}

void ServerSyncScreen::Register() {
    GameWebClient::Instance().OnCommit();
    if (!AccountIdStore::HasAccountId()) return CloseChildWindow();
    // The state is built while the lambda is made, so the job carries its own copy and needn't
    // reach into the sync client, which belongs to the main thread.
    AskServer([state = BuildState()] { return ServerSyncService::Register(state); },
              [this](const Text& code) { ShowAccount(code); },
              [this](const JobFailure& failure) { CloseWithMessage(failure.text); });
}

void ServerSyncScreen::ShowAccount(const Text& code) {
    OpenChild(MakeRef<ServerSyncScreen>(Mode::Page, ServerSyncService::GetPageAddress(code)));
    // The new screen gets the code just received, which spares it a second registration.
    if (GameWebClient::Instance().sync.IsDue()) OpenChild(MakeRef<ServerSyncScreen>(Mode::Synchronise, code));
    CloseChildWindow();
}

void ServerSyncScreen::Synchronise() {
    const auto exchange = [code = subject, state = BuildState()] {
        // Without a code the same job registers first, and both requests send the same state.
        return ServerSyncService::Exchange(code.IsNull() ? ServerSyncService::Register(state) : code, state);
    };
    AskServer(
        exchange,
        [this](const std::optional<ServerSyncResult>& result) { TakeGift(result); },
        [this](const JobFailure& failure) { CloseWithMessage(failure.text); });
}

void ServerSyncScreen::TakeGift(const std::optional<ServerSyncResult>& result) {
    ServerSyncClient& sync = GameWebClient::Instance().sync;
    // Kept even when the gift is then turned down. An empty answer leaves the earlier result in
    // place.
    if (result) sync.lastResult = result;
    // The reply is there whenever a result is, because ParseExchange either reads one or raises an
    // error.
    if (!result || !sync.ShouldApply(*result->reply)) return CloseWithMessage(NoGift);
    CloseChildWindow();
    sync.Receive(*result->reply);
}

void ServerSyncScreen::ShowPage() {
    const int32_t width = mainView.GetLogicalWidth(), height = mainView.GetLogicalHeight();
    // A view of 240 by 320 gets a page of 228 by 256, with its corner at 6, 32.
    const int32_t pageWidth = width * 95 / 100, pageHeight = height * 80 / 100;
    vorel::WebPageView page;
    page.SetRect(&mainView, {(width - pageWidth) / 2, (height - pageHeight) / 2, pageWidth, pageHeight});
    page.SetVisible(true);
    page.Open(subject);
    CloseChildWindow();
}

void ServerSyncScreen::CloseWithMessage(const Text& text) {
    OpenMessageWindow(text);
    CloseChildWindow();
}

void ServerSyncScreen::DrawContent(vorel::Graphics2D& g) {
    if (IsBusy()) BusyScreen::DrawOverlay(g, *this, updateCount);
}

}  // namespace game
