#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <mutex>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class InputStream;
class OutputStream;
class WebResourceClient;

/// A request that may wait for better times.
struct DeferredRequest {
    static constexpr int32_t NoLimit = -1;

    Text address;
    Bytes body;            // null: none
    int64_t queuedAt = 0;  // milliseconds since the start of 1970
    int32_t attempts = 0;
    int32_t ageLimit = NoLimit;  // days, and attempts: when a failure is the last one
    int32_t attemptLimit = NoLimit;

    void Write(OutputStream& output) const;
    void Read(InputStream& input);
    bool MayTryAgain(int64_t now) const;
};

/// Requests that need not succeed at once. They are saved with the profile, sent in their order, and each one
/// until it succeeds or is at its limits. Any thread.
class DeferredRequests {
public:
    explicit DeferredRequests(WebResourceClient& client) : client(client) {}

    /// Ends with the first request that fails. Nothing while another thread is at it.
    void FlushDeferred();
    /// Flushes on a worker, if there is anything to send and the last failure is some time ago.
    void StartDeferredWorker();

    // Kept with the client's state
    using Queue = std::deque<Ref<DeferredRequest>>;
    void Write(OutputStream& output) const;
    static Queue Read(InputStream& input);
    void SetQueue(Queue newQueue);

    // Nothing asks for these now

    void EnqueueDeferred(const Text& path, const Bytes& body, int32_t attemptLimit, int32_t ageLimit);
    void EnqueueDeferredShort(const Text& path, const Bytes& body) { EnqueueDeferred(path, body, 2, 1); }
    int32_t DeferredCount() const;
    void FlushDeferredNow();  // never fails

private:
    Ref<DeferredRequest> TakeFirst();
    bool Send(const DeferredRequest& request);

    WebResourceClient& client;
    std::atomic<bool> isFlushing = false;

    mutable std::mutex mutex;  // guards all that follows; never held while calling out
    Queue queue;               // the one being sent stays in front
    int64_t lastFailure = 0;   // steady milliseconds; 0: none
    ThreadWrapper worker;
};

}  // namespace vorel
