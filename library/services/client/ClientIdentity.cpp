#include "library/services/client/ClientIdentity.h"

#include <atomic>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/requests/FormPostJob.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/PrefsStore.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr Text InstallKey = u"identity.install";
constexpr Text UserKey = u"identity.user";

std::atomic<bool> isBusy = false;
std::atomic<bool> isPageShown = false;  // and the player has not come back from it
std::atomic<bool> hasFailed = false;    // to show the page

/// The player goes on in the browser, with a ticket that the server has given.
bool ShowSignInPage(const Text& ticket) {
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (ticket.IsEmpty() || !device) return false;
    return device->webPages.OpenUrl(GameConfig::FormPostAddress + ServerPath::SignInPage +
                                    Protocol::QueryMark + RequestParameter::Ticket.Substring(1) +
                                    UrlEncoder::Encode(ticket) + RequestParameter::Install +
                                    ClientIdentity::GetInstallId());
}

void KeepUserId(const Text& userId) {
    if (userId.IsEmpty()) return;
    PrefsStore::SetString(UserKey, userId);
    PrefsStore::Save();
}

}  // namespace

Text ClientIdentity::GetInstallId() {
    return MainThreadInvoker::RunWithResult([] {
        Text id = PrefsStore::GetString(InstallKey);
        if (id.IsEmpty()) {
            id = PersistedEntryList::NewIdText().Replace(u"-", u"").Substring(0, 12);
            PrefsStore::SetString(InstallKey, id);
        }
        return id;
    });
}

Text ClientIdentity::GetUserId() {
    return MainThreadInvoker::RunWithResult([] { return PrefsStore::GetString(UserKey); });
}

bool ClientIdentity::RequestUserIdAndWait() {
    if (MainThreadInvoker::IsMainThread()) throw Error("identity: the main thread can't wait for the player");
    if (!isBusy.exchange(true)) {
        hasFailed = false;
        const Text fields[] = {BoxedInt::ToText(GameConfig::TitleNumber), u"desktop"};
        FormPostJob::Start(GameConfig::FormPostAddress + ServerPath::SignIn, fields, [](const Text& answer) {
            isPageShown = ShowSignInPage(answer.Trim());
            if (isPageShown) return;
            hasFailed = true;
            isBusy = false;
        });
    }
    while (isBusy) ThreadWrapper::Sleep(100);
    if (hasFailed)
        throw LibraryException("identity: there is no page to sign in on",
                               TextResources::Translate(u"The server doesn't answer."));
    return HasUserId();
}

bool ClientIdentity::IsBusy() {
    return isBusy;
}

void ClientIdentity::SetBusy(bool on) {
    isPageShown = on;
    isBusy = on;
}

void ClientIdentity::ResumeUserIdFetch() {
    if (isPageShown.exchange(false)) StartUserIdFetch();
}

void ClientIdentity::StartUserIdFetch() {
    const Text fields[] = {GetInstallId()};
    FormPostJob::Start(GameConfig::FormPostAddress + ServerPath::UserId, fields, [](const Text& answer) {
        KeepUserId(answer.Trim());
        SetBusy(false);
    });
}

}  // namespace vorel
