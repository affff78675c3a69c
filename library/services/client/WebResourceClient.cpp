#include "library/services/client/WebResourceClient.h"

#include "engine/Web.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/notices/PrefsStringList.h"

namespace vorel {
namespace {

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

void LogErrorOf(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
    }
}

}  // namespace

WebResourceClient::WebResourceClient() {
    runningClient = this;
}
WebResourceClient::~WebResourceClient() {
    WebResourceClient* expected = this;
    runningClient.compare_exchange_strong(expected, nullptr);
}

WebResourceClient& WebResourceClient::GetInstance() {
    if (WebResourceClient* const current = runningClient) return *current;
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
        if (hooks == Hooks::Run && !client.IsLoggedIn()) client.Login(false);
        reply = client.ExecuteOnContext(client.ComposeUrl(path, body), body, ReplyStatus::Leading, parts);
    }
    if (hooks == Hooks::Run) client.AfterRequest(path, body, parts);
    return reply;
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
    if (enabled.exchange(on) == on) return;
    if (on)
        PrefsStringList::OnEnabled();
    else
        PrefsStringList::OnDisabled();
}

void WebResourceClient::SyncPlatformAccount() {
    LogErrorOf([this] { RegisterDevice(); });
    LogErrorOf([this] { OnAccountSync(); });
    LogErrorOf([this] { FlushDeferred(); });
}

void WebResourceClient::OnFrame() {
    MaybeStartUploadWorker();
    StartDeferredWorker();
}

void WebResourceClient::NotifyStateChanged() {
    LogErrorOf([this] { OnStateChanged(); });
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

int32_t WebResourceClient::GetUserIdNumber() const {
    return ParseAccount(GetUserIdText());
}
int32_t WebResourceClient::GetUserNumberValue() const {
    return ParseAccount(GetUserNumberText());
}

int32_t WebResourceClient::GetEffectiveVersion() const {
    const Session now = GetSession();
    return now.serverVersionNumber != 0 ? now.serverVersionNumber : now.versionNumber;
}

Text WebResourceClient::GetLineText(int32_t index) const {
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

}  // namespace vorel
