/*
 * Keeps the player's account id and an install id in the preferences, and uses the account id for
 * requests to the server. Reads and writes of the preferences are passed to the main thread, so
 * callers may be on a worker. A round button shows whether an account id is kept, and a long hold
 * on it clears that id. Requests share one helper that gives an empty text when there is no id or
 * an error occurs.
 */
#include "game/online/server/AccountIdStore.h"

#include "game/online/RoundButton.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "library/device/pointer/InputEvent.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/images/CommonPictures.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/PrefsStore.h"

using vorel::MainThreadInvoker;
using vorel::RequestParameter;
using vorel::Text;

namespace game {
namespace {

constexpr Text AccountKey = u"account-id", InstallKey = u"account-install-id";
constexpr int32_t InstallIdLength = 12;
constexpr int32_t ButtonValue = 1;
constexpr int64_t ForgetHoldMs = 5000;

Text ReadPreference(const Text& key) {
    // The key is captured by reference, which holds because this call can't return before it has
    // the result.
    return MainThreadInvoker::RunWithResult([&] { return vorel::PrefsStore::GetString(key); });
}

void WritePreference(const Text& key, const Text& value) {
    MainThreadInvoker::Run([&] { vorel::PrefsStore::SetString(key, value); });
}

/// Empty: nothing has come.
Text AskWithAccount(const Text& parameters) {
    // The id is read once, so the one tested here is the one sent, even if the account is
    // forgotten meanwhile.
    const Text id = AccountIdStore::GetAccountId();
    if (id.IsEmpty()) return u"";
    Text reply = u"";
    // A vorel::Error is logged and leaves reply empty, so callers can't tell a failure from an
    // empty answer. The parameters travel in the address and the id in the body.
    vorel::RunAndLogErrors<vorel::Error>([&] {
        reply = vorel::StringCodec::DecodeUtf8(
            vorel::WebResourceClient::Post(vorel::GameConfig::BaseAddress + GamePath::Account + parameters,
                                           vorel::StringUtil::ToUtf8Bytes(id)));
    });
    return reply;
}

}  // namespace

Text AccountIdStore::GetAccountId() {
    return ReadPreference(AccountKey);
}

void AccountIdStore::SetAccountId(const Text& id) {
    WritePreference(AccountKey, id);
    // The log tells only whether an id is kept, never the id itself.
    vorel::DebugLog::Write(id.IsEmpty() ? Text(u"The account is forgotten") : Text(u"An account is kept"));
}

Text AccountIdStore::GetInstallId() {
    return ReadPreference(InstallKey);
}

void AccountIdStore::CreateInstallId() {
    // The dashes go first, so the 12 characters kept contain none.
    WritePreference(InstallKey,
                    vorel::PersistedEntryList::NewIdText().Replace(u"-", u"").Substring(0, InstallIdLength));
}

void AccountIdStore::DrawAccountButton(vorel::Graphics2D& g, vorel::IntPair middle) {
    DrawRoundButton(g,
                    HasAccountId() ? vorel::CommonPattern::SignedIn : vorel::CommonPattern::SignedOut,
                    middle,
                    ButtonValue);
}

bool AccountIdStore::HandleAccountButton(const vorel::InputEvent& event) {
    using Kind = vorel::InputEvent::Kind;
    // Events elsewhere are left to others.
    if (!IsOnRoundButton(event, ButtonValue)) return true;
    const int64_t now = vorel::SystemUtil::CurrentTimeMillis();
    if (event.kind == Kind::Press) pressTime = now;
    // The hold must last longer than the limit. After a press at 1000, an Over event at 6000 does
    // nothing yet, and one at 6001 forgets the account. The middle test keeps an unset pressTime
    // from being read.
    if (event.kind != Kind::Over || !pressTime || now - *pressTime <= ForgetHoldMs) return false;
    // Without this, every further Over event would clear the id again. Now a new press is needed.
    pressTime.reset();
    SetAccountId(u"");
    return true;
}

// True means that some text came back. What it says is not looked at.
bool AccountRequests::PostValue(const Text& value) {
    return !AskWithAccount(KeyValuePart(RequestParameter::Action, vorel::StartupCommand::End) +
                           KeyValuePart(RequestParameter::Value1, value))
                .IsEmpty();
}

std::optional<std::array<Text, 3>> AccountRequests::FetchThree() {
    const Text reply = AskWithAccount(KeyValuePart(RequestParameter::Action, GameAction::Details));
    const vorel::Array<Text> parts = SplitFields(reply);
    // A reply of two or four fields is refused whole, so the indexes below are in range.
    if (reply == NoAccountDetails || parts.Length() != 3) return std::nullopt;
    return std::array{parts[0], parts[1], parts[2]};
}

}  // namespace game
