#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <mutex>

#include "library/foundation/lists/Array.h"
#include "library/foundation/threads/ThreadWrapper.h"

namespace vorel {

class WebResourceClient;

/// Sends a snapshot of the game every few days while `WebClientState::GetSendSwitch` is on, and whenever
/// `WebClientState::RequestUpload` asks for one.
class SnapshotUpload {
public:
    explicit SnapshotUpload(WebResourceClient& client) : client(client) {}

    using SnapshotSource = std::function<Bytes()>;  // called on a worker; null: nothing to send
    /// Sends a snapshot now. Returns what the server says; null while offline.
    Bytes UploadSnapshot(const Bytes& snapshot);

    /// Once a frame.
    void MaybeStartUploadWorker();

    // Nothing asks for these now

    /// With an interval of three to seven days, by chance. Main thread only.
    void SetUploadSource(SnapshotSource newSource);
    /// In milliseconds; 0: only when one is asked for. Main thread only.
    void SetUploadSourceWithInterval(SnapshotSource newSource, int64_t newInterval);

private:
    void RunWorker();
    bool TryUpload();

    WebResourceClient& client;
    std::mutex mutex;  // guards all that follows, but for the failures; never held while calling out
    SnapshotSource source;
    int64_t interval = 0;  // milliseconds; 0: none
    ThreadWrapper worker;
    size_t failures = 0;  // in a row
};

}  // namespace vorel
