#include <algorithm>

#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/ServerRequest.h"

namespace vorel {

ClientRequestContext::ClientRequestContext(WebResourceClient& client) : client(client) {
    const std::lock_guard lock(client.contextMutex);
    client.contexts.push_back(this);
}

void ClientRequestContext::Dispose() {
    const std::lock_guard lock(client.contextMutex);
    std::erase(client.contexts, this);
}

std::unique_ptr<ClientRequestContext> WebResourceClient::NewRequestContext() {
    return std::make_unique<ClientRequestContext>(*this);
}

/// The calling thread's own, or null. No other thread ends it, so it can be used without the lock.
ClientRequestContext* WebResourceClient::FindContext() {
    const std::lock_guard lock(contextMutex);
    const auto found =
        std::ranges::find(contexts, ThreadWrapper::GetCurrent(), &ClientRequestContext::GetThread);
    return found == contexts.end() ? nullptr : *found;
}

/// Of the calling thread's last request.
int32_t WebResourceClient::GetLastErrorCode() {
    const ClientRequestContext* const context = FindContext();
    return context ? context->GetStatusCode() : ServerRequest::GetLastErrorCode();
}

Array<Bytes> WebResourceClient::ExecuteOnContext(const Text& address, const Bytes& body, ReplyStatus status,
                                                 ReplyParts parts) {
    const Array<Bytes> fetched = TakePrefetchedReply(address, body, status, parts);
    if (!fetched.IsNull()) return fetched;
    if (ClientRequestContext* const context = FindContext())
        return context->SendAndWait(address, body, status, parts);
    return ServerRequest::Execute(address, body, status, parts);
}

Bytes WebResourceClient::ExecuteFirstOnContext(const Text& address, const Bytes& body) {
    return ExecuteOnContext(address, body, ReplyStatus::Leading, ReplyParts::One)[0];
}

bool WebResourceClient::MatchesRequest(const PrefetchEntry& entry, const Text& address, const Bytes& body) {
    if (entry.address != address || entry.body.IsNull() != body.IsNull()) return false;
    return body.IsNull() || std::ranges::equal(entry.body, body);
}

}  // namespace vorel
