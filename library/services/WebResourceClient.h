#pragma once

namespace vorel {

/// Speaks with the game's server. Without one, every request raises an `IoError`.
class WebResourceClient {
public:
    /// The newest client; one that has no server before any is made.
    static WebResourceClient& GetInstance();

    WebResourceClient();
    virtual ~WebResourceClient();
    WebResourceClient(const WebResourceClient&) = delete;
    WebResourceClient& operator=(const WebResourceClient&) = delete;

    /// Part of every error that says that there is no server, so that asking again is of no use.
    static constexpr const char* NoServer = "no server is set";

    /// Starts the `SyncedClock` with the server's time.
    virtual void SyncServerTime();

    // Around what a `BackgroundWorkerJob` does on the main thread
    virtual void BeforeMainThreadRun() {}
    virtual void AfterMainThreadRun() {}
};

}  // namespace vorel
