#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"
#include "library/foundation/ThreadWrapper.h"
#include "library/services/RequestObject.h"

namespace vorel {

class ClientRequestContext;

/// A request whose reply was fetched before anybody asked.
struct PrefetchEntry {
    Text address;
    Text key;      // the same for the same request, whatever the program's version and the time
    Bytes body;    // null: none was sent
    Bytes answer;  // null: none came, or it was taken
};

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

    /// While this is on, nobody is asked anything.
    static bool IsOffline() { return offline; }
    static void SetOfflineFlag(bool on) { offline = on; }

    /// Starts the `SyncedClock` with the server's time.
    virtual void SyncServerTime();

    /// Whether the game asks the server for anything.
    void SetEnabled(bool on) { enabled = on; }
    bool IsEnabled() const { return enabled; }
    /// Once a frame, before the screens step. May open and close some.
    virtual void OnFrame() {}

    // Around what a `BackgroundWorkerJob` does on the main thread
    virtual void BeforeMainThreadRun() {}
    virtual void AfterMainThreadRun() {}

    // Requests to the newest client's server, from a path with its parameters. They wait for the reply, so
    // make them on workers. Errors are those of `RequestObject::SendAndWait`.

    enum class Hooks { Skip, Run };  // the login before, if it's still to do, and `AfterRequest`
    /// Null while the client is offline, and for a null path, which only runs the hooks.
    static Array<Bytes> Dispatch(const Text& path, const Bytes& body, ReplyParts parts, Hooks hooks);
    static Array<Bytes> DispatchAll(const Text& path, ReplyParts parts);
    // Null when there is no reply
    static Bytes Get(const Text& path);
    static Bytes Post(const Text& path, const Bytes& body);

    // Addresses

    /// "&name=value" to be joined to a path; empty for a null or empty value. The name may be written with or
    /// without its "&" and "=".
    static Text EscapeParam(const Text& name, const Text& value);
    static Text EscapeIntParam(const Text& name, int32_t value);
    /// The whole address for a path: with what every request tells of this client, the parameters scrambled
    /// and signed. The body is signed too.
    Text ComposeUrl(const Text& path, const Bytes& body = nullptr) const;
    Text ComposeUrlFrom(int32_t versionNumber, const Text& userId, const Text& baseAddress, const Text& path,
                        const Bytes& body) const;
    /// The host for what is large.
    Text ChooseAltHost() const;
    /// Where the server offers what is the same for every application. Chosen once.
    Text GetApiBase();
    /// The start of the addresses of reports and of what players hand over; empty when there is none.
    static Text GetServerBase();
    /// The number that requests of this name are sent with. -1 stands for the usual digit.
    void SetCommandNumber(const Text& command, int32_t hundreds, int32_t tens, int32_t ones);

    // Requests with whole addresses

    /// Takes a thread's requests apart from those of others, as long as the context lives.
    std::unique_ptr<ClientRequestContext> NewRequestContext();
    Array<Bytes> ExecuteOnContext(const Text& address, const Bytes& body, ReplyStatus status,
                                  ReplyParts parts);
    /// For a reply with a status and one part.
    Bytes ExecuteFirstOnContext(const Text& address, const Bytes& body = nullptr);
    /// What is asked for by an address of `ComposeUrl`, readable, without what changes from run to run.
    static Text CanonicalRequestUrl(const Text& address);
    static bool MatchesRequest(const PrefetchEntry& entry, const Text& address, const Bytes& body);

protected:
    /// What requests tell of the client.
    struct Session {
        Text baseAddress;  // of the server, with a "/" at its end; empty: there is none
        int32_t versionNumber = 0;
        Text userId = u"";          // empty until the server gives one
        int32_t serverChoice = -1;  // -1: by the kind of build, 0: for tests, 1: the real one
        bool isLoggedIn = false;
    };
    Session GetSession() const;
    void SetSession(const Session& newSession);

    // For the client's own kind

    virtual void Login(bool /*networkAbsent*/) {}
    virtual void AfterRequest(const Text& /*path*/, const Bytes& /*body*/, ReplyParts /*parts*/) {}
    /// The last word on the address of a path on the client's own server.
    virtual Text RewriteUrl(const Text& address, const Text& /*path*/) const { return address; }

private:
    friend class ClientRequestContext;

    /// The reply that was fetched before; null when there is none.
    Array<Bytes> TakePrefetchedReply(const Text& address, const Bytes& body, ReplyStatus status,
                                     ReplyParts parts);
    ClientRequestContext* FindContext();
    int32_t GetCommandNumber(const Text& command) const;

    static inline std::atomic<bool> offline = false;
    bool enabled = false;

    mutable std::mutex sessionMutex;  // guards the three below
    Session session;
    std::unordered_map<Text, int32_t> commandNumbers;
    Text apiBase;  // null until it was asked for

    std::mutex contextMutex;
    std::vector<ClientRequestContext*> contexts;  // guarded by the mutex; each removes itself
};

/// The client of a program that brings none of its own.
class DefaultWebClient : public WebResourceClient {};

/// Carries out all requests of the thread that made it.
class ClientRequestContext : public RequestObject {
public:
    explicit ClientRequestContext(WebResourceClient& client);
    ~ClientRequestContext() override { Dispose(); }
    /// From now on the thread's requests go their usual way.
    void Dispose();

    const ThreadWrapper& GetThread() const { return thread; }

private:
    WebResourceClient& client;
    ThreadWrapper thread = ThreadWrapper::GetCurrent();
};

}  // namespace vorel
