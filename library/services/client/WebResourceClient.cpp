/*
 * Carries requests from a path to a reply, and keeps what the server has told. The static requests
 * go to the newest client, which logs in if need be, composes the address, and takes the reply
 * from the prefetch, the thread's context or a direct request, in this order. The session lies
 * under a mutex; readers get a copy, so no lock is held while a request waits. The offline switch
 * is shared by all clients.
 */
#include "library/services/client/WebResourceClient.h"

#include "engine/web/Web.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/services/questions/ServerQuestions.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

// Not an owner: clients enter themselves when made and leave when destroyed. Atomic, since workers
// read it for their requests.
std::atomic<WebResourceClient*> runningClient = nullptr;

Bytes FirstPart(const Array<Bytes>& parts) {
    return parts.IsNull() || parts.Length() == 0 ? nullptr : parts[0];
}

/// The error must not repeat the text, which names the player.
int32_t ParseAccount(const Text& text) {
    try {
        return BoxedInt::Parse(text);
    } catch (const FormatError&) {
        throw FormatError("web client: the player has no account number, or one that is none");
    }
}

}  // namespace

WebResourceClient::WebResourceClient() {
    runningClient = this;
}
WebResourceClient::~WebResourceClient() {
    WebResourceClient* expected = this;
    // Clears the pointer only if it still names this client. If A and then B were made, the end of
    // A leaves B in place; the end of B leaves null, and doesn't bring A back.
    runningClient.compare_exchange_strong(expected, nullptr);
}

WebResourceClient& WebResourceClient::GetInstance() {
    if (WebResourceClient* const current = runningClient) return *current;
    // Made at the first need. Its base constructor enters it as the running client, so the next
    // call already returns above, until a newer client takes its place.
    static DefaultWebClient withoutServer;
    return withoutServer;
}

void WebResourceClient::SetOffline(bool on) {
    offline = on;
    tableDownloadEnabled = nameRequestEnabled = !on;
}

Array<Bytes> WebResourceClient::Dispatch(const Text& path, const Bytes& body, ReplyParts parts, Hooks hooks) {
    if (offline) return nullptr;
    WebResourceClient& client = GetInstance();
    Array<Bytes> reply;
    if (!path.IsNull()) {
        // Before the address is composed, since the login can change the session that requests
        // tell of.
        if (hooks == Hooks::Run && !client.IsLoggedIn()) client.Login(false);
        reply = client.ExecuteOnContext(client.ComposeUrl(path, body), body, ReplyStatus::Leading, parts);
    }
    // Not reached when the request raises an error. A request made in `AfterRequest` with
    // `Hooks::Run` leads back here, so it needs `Hooks::Skip` or a condition that ends the chain.
    if (hooks == Hooks::Run) client.AfterRequest(path, body, parts);
    return reply;
}

Array<Bytes> WebResourceClient::ExecuteOnContext(const Text& address, const Bytes& body, ReplyStatus status,
                                                 ReplyParts parts) {
    // Asked first, so that a reply fetched ahead saves a request. It must match in address, body
    // and form of the reply, hence all four arguments.
    const Array<Bytes> fetched = prefetch.TakeReply(address, body, status, parts);
    if (!fetched.IsNull()) return fetched;
    if (ClientRequestContext* const context = contexts.Find())
        return context->SendAndWait(address, body, status, parts);
    return ServerRequest::Execute(address, body, status, parts);
}

Bytes WebResourceClient::ExecuteFirstOnContext(const Text& address, const Bytes& body) {
    return ExecuteOnContext(address, body, ReplyStatus::Leading, ReplyParts::One)[0];
}

Array<Bytes> WebResourceClient::DispatchAll(const Text& path, ReplyParts parts) {
    return Dispatch(path, nullptr, parts, Hooks::Run);
}
Bytes WebResourceClient::Get(const Text& path) {
    return FirstPart(Dispatch(path, nullptr, ReplyParts::One, Hooks::Run));
}
Bytes WebResourceClient::Post(const Text& path, const Bytes& body) {
    return FirstPart(Dispatch(path, body, ReplyParts::One, Hooks::Run));
}

void WebResourceClient::SetEnabled(bool on) {
    // `exchange` gives the former value, so a repeated call does nothing, and of two threads that
    // switch on at once only one calls `OnEnabled`.
    if (enabled.exchange(on) == on) return;
    if (on)
        PrefsStringList::OnEnabled();
    else
        PrefsStringList::OnDisabled();
}

void WebResourceClient::SyncPlatformAccount() {
    RunAndLogErrors([this] { RegisterDevice(); });
    RunAndLogErrors([this] { OnAccountSync(); });
    RunAndLogErrors([this] { deferredRequests.FlushDeferred(); });
}

// An override has to call this one as well, or frames no longer start the workers for snapshots
// and deferred requests.
void WebResourceClient::OnFrame() {
    snapshots.MaybeStartUploadWorker();
    deferredRequests.StartDeferredWorker();
}

void WebResourceClient::NotifyStateChanged() {
    RunAndLogErrors([this] { OnStateChanged(); });
}

bool WebResourceClient::IsNetworkReachable() {
    return engine::Web::Get().IsReachable();
}
WebResourceClient::Session WebResourceClient::GetSession() const {
    const std::lock_guard lock(mutex);
    return session;
}
void WebResourceClient::SetSession(const Session& newSession) {
    const std::lock_guard lock(mutex);
    session = newSession;
}

// Changes the one field under the lock. `GetSession` followed by `SetSession` would write back the
// whole copy, and undo what another thread stored in between.
void WebResourceClient::ForgetLogin() {
    const std::lock_guard lock(mutex);
    session.isLoggedIn = false;
}

int32_t WebResourceClient::GetUserIdNumber() const {
    return ParseAccount(GetUserIdText());
}
int32_t WebResourceClient::GetUserNumberValue() const {
    return ParseAccount(GetUserNumberText());
}

int32_t WebResourceClient::GetEffectiveVersion() const {
    const Session now = GetSession();
    // The server's number goes first once it is told: 12 here and 0 there give 12, 12 here and 15
    // there give 15.
    return now.serverVersionNumber != 0 ? now.serverVersionNumber : now.versionNumber;
}

Text WebResourceClient::GetLineText(int32_t index) const {
    // The length and the line come from the same copy, so a login that replaces the lines
    // meanwhile can't put the index out of range.
    const Array<Text> lines = GetSession().lineTexts;
    return index < 0 || index >= lines.Length() ? Text(u"") : lines[index];
}
int32_t WebResourceClient::GetLineNumber(int32_t index) const {
    const Array<int32_t> numbers = GetSession().lineNumbers;
    return index < 0 || index >= numbers.Length() ? 0 : numbers[index];
}

int32_t WebResourceClient::GetLaunchCount() const {
    const std::lock_guard lock(mutex);
    return launchCount;
}

void WebResourceClient::SyncServerClock() {
    SyncedClock::Start(BoxedLong::Parse(ServerQuestions::FetchServerTimeText()), 10);
}
int32_t WebResourceClient::FetchServerVersion() {
    const int32_t version = BoxedInt::Parse(ServerQuestions::FetchServerVersionText());
    // Locked only after the reply has come: a request that reads the session would otherwise wait
    // for the mutex that its own thread holds.
    const std::lock_guard lock(mutex);
    return session.serverVersionNumber = version;
}

Array<Text> WebResourceClient::QueryLines(const Text& userId, const Text& region, const Text& host,
                                          const Text& action, Bytes body) {
    if (offline) return nullptr;
    Text path = ServerPath::Login + RequestAddress::EscapeParam(RequestParameter::User, userId) +
                RequestAddress::EscapeParam(RequestParameter::Region, region) +
                RequestAddress::EscapeParam(RequestParameter::Host, host) +
                RequestAddress::EscapeParam(RequestParameter::Action, action);
    // May change path and body, so it must precede `ComposeUrl`, which signs both. The request
    // avoids `Dispatch`, whose hooks could call for the login that this is part of.
    BeforeQuery(path, body);
    const Bytes reply = ExecuteFirstOnContext(ComposeUrl(path, body), body);
    AfterQuery(path, body, reply);
    return TextTools::SplitText(StringCodec::DecodeUtf8(reply), Protocol::LineSeparator);
}

Array<Bytes> WebResourceClient::RequestByName(const Text& value) {
    return Dispatch(GetApiBase() + ServerPath::ApiNames +
                        RequestAddress::EscapeParam(RequestParameter::Action, ServerAction::ByValue) +
                        RequestAddress::EscapeParam(RequestParameter::Text1, value),
                    nullptr,
                    ReplyParts::Several,
                    Hooks::Skip);
}
Array<Bytes> WebResourceClient::RequestByNameIfEnabled(const Text& name) {
    if (!nameRequestEnabled) return nullptr;
    const Array<Bytes> reply =
        Dispatch(GetApiBase() + ServerPath::ApiNames +
                     RequestAddress::EscapeParam(RequestParameter::Action, ServerAction::ByName) +
                     RequestAddress::EscapeParam(RequestParameter::Name, name),
                 nullptr,
                 ReplyParts::Several,
                 Hooks::Skip);
    // An empty reply becomes null, so callers have one test for a name that has nothing.
    return reply.IsNull() || reply.Length() == 0 ? nullptr : reply;
}

Array<LocalTableRow> WebResourceClient::GetTableRows(bool filterLanguage, bool filterKind) {
    return applicationTable.GetTableRows(filterLanguage, filterKind);
}

void WebResourceClient::RegisterDevice() {
    const PrefsStringList* const messages = PrefsStringList::GetInstance();
    if (!messages || !messages->IsSendingAllowed()) return;
    const Text device = PlatformFacade::GetEnvironmentText();
    {
        const std::lock_guard lock(mutex);
        if (device.IsNullOrEmpty() || device == platformAccountText) return;
    }
    ServerQuestions::RegisterDeviceText(device);
    // Noted only after the request has succeeded: if it raises an error, the old name stays, and
    // the next call tries again. Once noted, the same name is not sent a second time.
    const std::lock_guard lock(mutex);
    platformAccountText = device;
}

}  // namespace vorel
