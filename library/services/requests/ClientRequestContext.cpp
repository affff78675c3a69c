/*
 * Ties a request context to the thread that makes it, through a list behind one mutex. The
 * constructor enters the context and Dispose removes it, after which error codes come from
 * ServerRequest again. The RequestContexts must outlive its contexts, as each refers back to it.
 */
#include "library/services/requests/ClientRequestContext.h"

#include <algorithm>

#include "library/services/requests/ServerRequest.h"

namespace vorel {

ClientRequestContext::ClientRequestContext(RequestContexts& contexts) : contexts(contexts) {
    const std::lock_guard lock(contexts.mutex);
    contexts.contexts.push_back(this);
}

void ClientRequestContext::Dispose() {
    const std::lock_guard lock(contexts.mutex);
    // Erasing twice does no harm, so the destructor may follow an explicit call.
    std::erase(contexts.contexts, this);
}

std::unique_ptr<ClientRequestContext> RequestContexts::NewRequestContext() {
    return std::make_unique<ClientRequestContext>(*this);
}

ClientRequestContext* RequestContexts::Find() {
    const std::lock_guard lock(mutex);
    const auto found =
        std::ranges::find(contexts, ThreadWrapper::GetCurrent(), &ClientRequestContext::GetThread);
    return found == contexts.end() ? nullptr : *found;
}

int32_t RequestContexts::GetLastErrorCode() {
    const ClientRequestContext* const context = Find();
    return context ? context->GetStatusCode() : ServerRequest::GetLastErrorCode();
}

}  // namespace vorel
