/*
 * Sends requests by path through whichever client was made last. The static calls meet in
 * `Dispatch`, which logs in if needed, composes the address, waits for the reply and then lets the
 * client react. The session is shared between threads, so it is copied in and out under its mutex.
 */
#include "library/services/WebResourceClient.h"

#include <atomic>
#include <string>

#include "library/foundation/Error.h"

namespace vorel {
namespace {

std::atomic<WebResourceClient*> instance = nullptr;

Bytes FirstPart(const Array<Bytes>& parts) {
    return parts.IsNull() || parts.Length() == 0 ? nullptr : parts[0];
}

}  // namespace

WebResourceClient::WebResourceClient() {
    instance = this;
}
WebResourceClient::~WebResourceClient() {
    WebResourceClient* expected = this;
    // Clears the pointer only if it still names this client; a newer one stays in place.
    instance.compare_exchange_strong(expected, nullptr);
}

WebResourceClient& WebResourceClient::GetInstance() {
    if (WebResourceClient* const current = instance) return *current;
    // Its constructor registers it as the instance, so later calls return above until another
    // client is made.
    static DefaultWebClient withoutServer;
    return withoutServer;
}

void WebResourceClient::SyncServerTime() {
    throw IoError(std::string("web: can't ask for the time, ") + NoServer);
}

Array<Bytes> WebResourceClient::Dispatch(const Text& path, const Bytes& body, ReplyParts parts, Hooks hooks) {
    if (offline) return nullptr;
    WebResourceClient& client = GetInstance();
    Array<Bytes> reply;
    if (!path.IsNull()) {
        // A `Login` that itself dispatches with `Hooks::Run` before the session says that it's
        // logged in would end up here again.
        if (hooks == Hooks::Run && !client.GetSession().isLoggedIn) client.Login(false);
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

WebResourceClient::Session WebResourceClient::GetSession() const {
    const std::lock_guard lock(sessionMutex);
    return session;
}
void WebResourceClient::SetSession(const Session& newSession) {
    const std::lock_guard lock(sessionMutex);
    session = newSession;
}

}  // namespace vorel
