#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "library/foundation/threads/ThreadWrapper.h"
#include "library/services/requests/RequestObject.h"

namespace vorel {

class RequestContexts;

/// Carries out all requests of the thread that made it.
class ClientRequestContext : public RequestObject {
public:
    explicit ClientRequestContext(RequestContexts& contexts);
    ~ClientRequestContext() override { Dispose(); }
    /// From now on the thread's requests go their usual way.
    void Dispose();

    const ThreadWrapper& GetThread() const { return thread; }

private:
    RequestContexts& contexts;
    ThreadWrapper thread = ThreadWrapper::GetCurrent();
};

/// Keeps the requests of threads apart that ask for it.
class RequestContexts {
public:
    /// For the requests of this thread, as long as the context lives.
    std::unique_ptr<ClientRequestContext> NewRequestContext();
    /// The calling thread's own, or null. No other thread ends it, so it can be used without the lock.
    ClientRequestContext* Find();
    /// Of the calling thread's last request.
    int32_t GetLastErrorCode();

private:
    friend class ClientRequestContext;

    std::mutex mutex;
    std::vector<ClientRequestContext*> contexts;  // each removes itself
};

}  // namespace vorel
