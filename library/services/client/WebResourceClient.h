#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/services/client/ClientService.h"
#include "library/services/client/DailyTotals.h"
#include "library/services/client/DeferredRequests.h"
#include "library/services/client/StartupQueue.h"
#include "library/services/client/UsageCounters.h"
#include "library/services/questions/ApplicationTable.h"
#include "library/services/questions/SnapshotUpload.h"
#include "library/services/requests/ClientRequestContext.h"
#include "library/services/requests/RequestObject.h"
#include "library/services/requests/RequestPrefetch.h"

namespace vorel {

class InputStream;
class OutputStream;

/// What the start makes of the machine's network.
enum class NetworkUse {
    IfThere,
    Required,  // without it, the program ends
    Doubtful,  // the same, and failures of the login are taken for those of the network
};

struct StartSettings {
    int32_t versionNumber = 0;
    Text developmentAddress = u"", productionAddress = u"";  // empty: there is no such server
    NetworkUse network = NetworkUse::IfThere;
};

/// Speaks with the game's server. Without one, every request raises an `IoError`, or answers as if the server
/// had nothing to say, once the client has found out and is offline.
///
/// Requests wait for their reply, so make them on workers. Errors are those of `RequestObject::SendAndWait`.
/// Everything else is for any thread.
///
/// What is asked stands elsewhere: records in `RecordStore`, files in `StoredFiles` and `Transfers`, the rest
/// in `ServerQuestions`. `RequestAddress` writes the parameters.
class WebResourceClient {
public:
    /// The newest client; one that has no server before any is made.
    static WebResourceClient& GetInstance();

    WebResourceClient();
    virtual ~WebResourceClient();
    WebResourceClient(const WebResourceClient&) = delete;
    WebResourceClient& operator=(const WebResourceClient&) = delete;

    StartupQueue startup;
    DeferredRequests deferredRequests{*this};
    UsageCounters counters{*this};
    DailyTotals dailyTotals{*this};
    SnapshotUpload snapshots{*this};
    ApplicationTable applicationTable{*this};
    RequestPrefetch prefetch;
    RequestContexts contexts;

    // Requests to the newest client's server, from a path with its parameters

    enum class Hooks { Skip, Run };  // the login before, if it's still to do, and `AfterRequest`
    /// Null while the client is offline, and for a null path, which only runs the hooks.
    static Array<Bytes> Dispatch(const Text& path, const Bytes& body, ReplyParts parts, Hooks hooks);
    static Array<Bytes> DispatchAll(const Text& path, ReplyParts parts);
    // Null when there is no reply
    static Bytes Get(const Text& path);
    static Bytes Post(const Text& path, const Bytes& body);

    /// Part of every error that says that there is no server, so that asking again is of no use.
    static constexpr const char* NoServer = "no server is set";
    /// While this is on, nobody is asked anything.
    static bool IsOffline() { return offline; }
    static bool IsTableDownloadEnabled() { return tableDownloadEnabled; }
    /// Off also turns the download of tables and the requests by name on, and the other way round.
    static void SetOffline(bool on);

    // The start: `Start` on the main thread, then `RunCommandQueue` on a worker

    bool IsStarted() const;
    void ClearStarted();
    /// Logs in, gets a newer table, and does what else is queued.
    void RunCommandQueue();
    /// Nothing when that is done already. One thread does it, others wait for it.
    virtual void Login(bool networkAbsent);
    bool IsLoggedIn() const { return GetSession().isLoggedIn; }
    /// Has the next request log in again, since the server no longer knows the user.
    void ForgetLogin();

    // What is saved with the player's profile, and what with each game. Damaged blocks raise an error.

    Bytes SaveState();  // empty before the start
    void LoadState(const Bytes& block);
    /// Takes only what was earned and received, which belongs to the player's purse.
    void LoadEarnings(const Bytes& block);
    /// The present state, but with the earnings of another. Main thread only.
    Bytes SaveStateWithEarningsOf(const Bytes& other);
    Bytes SaveGameState();
    void LoadGameState(const Bytes& block);
    void OnNewGame();
    void SetServices(const ClientServices& newServices) { services = newServices; }

    // What the server has told

    Text GetUserIdText() const { return GetSession().userId; }          // a secret; empty: none yet
    Text GetUserNumberText() const { return GetSession().userNumber; }  // for everybody; empty: none yet
    int32_t GetUserNumberValue() const;
    int32_t GetLaunchCount() const;

    // Switches

    /// Bits 0 to 15 belong to the profile, the others to the game.
    bool HasFlags(int32_t bits) const { return (flags & bits) != 0; }
    void SetFlags(int32_t bits) { flags |= bits; }
    void ClearFlags(int32_t bits) { flags &= ~bits; }
    /// Whether the game asks the server for anything.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool on);
    /// Off while the game speaks with the platform's host.
    void SetIdle(bool on) { idle = on; }

    // Whole addresses, and requests with them

    /// The whole address for a path: with what every request tells of this client, the parameters scrambled
    /// and signed. The body is signed too.
    Text ComposeUrl(const Text& path, const Bytes& body = nullptr) const;
    Text ComposeUrlFrom(int32_t versionNumber, const Text& userId, const Text& baseAddress, const Text& path,
                        const Bytes& body) const;
    /// Whether it leads to one of the hosts that `ComposeUrl` and `GetApiBase` name.
    bool IsOwnAddress(const Text& address);
    /// The host for what is large.
    Text ChooseAltHost() const;
    /// Where the server offers what is the same for every application. Chosen once.
    Text GetApiBase();
    /// The start of the addresses of reports and of what players hand over; empty when there is none.
    static Text GetServerBase();
    /// On the context of this thread, if it has one.
    Array<Bytes> ExecuteOnContext(const Text& address, const Bytes& body, ReplyStatus status,
                                  ReplyParts parts);
    /// For a reply with a status and one part.
    Bytes ExecuteFirstOnContext(const Text& address, const Bytes& body = nullptr);

    // What clients of another kind answer in their own way

    /// Starts the `SyncedClock` with the server's time; offline, with that of the machine.
    virtual void SyncServerClock();
    /// What the server's table of names has for one, in parts; null: nothing.
    virtual Array<Bytes> RequestByName(const Text& value);
    virtual Array<Bytes> RequestByNameIfEnabled(const Text& name);
    /// As the `ApplicationTable` has them.
    virtual Array<LocalTableRow> GetTableRows(bool filterLanguage, bool filterKind);

    // Called by the host

    /// Once a frame, before the screens step.
    virtual void OnFrame();
    // Around what a `BackgroundWorkerJob` does on the main thread
    virtual void BeforeMainThreadRun() {}
    virtual void AfterMainThreadRun() {}
    /// Before an `EnvironmentReport` is sent.
    virtual void BeforeReport() {}

    // For the client's own kind. The client calls them without holding a lock.

    /// The client's state has changed, and should be saved.
    virtual void OnStateChanged() {}
    /// The client's state has changed, and the saved game must go with it.
    virtual void OnCommit() { OnStateChanged(); }
    void NotifyStateChanged();  // logs the errors of `OnStateChanged`

    // Nothing asks for these now

    static void SetOfflineFlag(bool on) { offline = on; }
    static void SetTableDownloadEnabled(bool on) { tableDownloadEnabled = on; }
    static bool IsNameRequestEnabled() { return nameRequestEnabled; }  // `RequestByNameIfEnabled`
    static void SetNameRequestEnabled(bool on) { nameRequestEnabled = on; }

    // The start

    /// Goes offline when there is no server to speak with. Null or empty: nothing was saved.
    void Start(const StartSettings& settings, const Bytes& savedState);
    /// `Start` with the settings of the last one, and nothing saved.
    void Restart();
    /// Starts again as another user, or as none yet. What was saved no longer counts.
    void ResetSession(const Text& userId = u"");

    // What the server has told

    bool HasUserId() const { return !GetUserIdText().IsEmpty(); }
    int32_t GetUserIdNumber() const;
    bool HasUserNumber() const { return !GetUserNumberText().IsEmpty(); }
    int32_t GetLoginValue() const { return GetSession().loginValue; }  // -1 before the login
    int32_t GetEffectiveVersion() const;
    int32_t FetchServerVersion();  // asks again
    int32_t GetLineCount() const { return GetSession().lineTexts.Length(); }
    Text GetLineText(int32_t index) const;       // empty: there is none
    int32_t GetLineNumber(int32_t index) const;  // 0: none, or no number

    // Switches

    bool IsIdle() const { return idle; }
    static bool IsNetworkReachable();

    // Whole addresses, and requests with them

    /// The number that requests of this name are sent with. -1 stands for the usual digit.
    void SetCommandNumber(const Text& command, int32_t hundreds, int32_t tens, int32_t ones);

protected:
    /// The player's account on a server that isn't in use now.
    struct OtherAccount {
        Text server, userId, userNumber;
        Bytes notices;  // the state of the panel: the codes that it shows count on that server alone
    };
    /// What requests tell of the client, and what the server told it.
    struct Session {
        Text baseAddress = u"";  // of the server, with a "/" at its end; empty: there is none
        int32_t versionNumber = 0;
        Text userId = u"";  // the secret by which the server knows the player; empty until it gives one
        Text accountServer = u"";  // which has given it, by its base address; empty: not known
        std::vector<OtherAccount> otherAccounts = {};
        int32_t serverChoice = -1;  // -1: by the kind of build, 0: for tests, 1: the real one
        bool isLoggedIn = false;

        int32_t serverVersionNumber = 0;  // 0: not told yet
        Text userNumber = u"";
        int32_t loginValue = -1;
        Array<Text> lineTexts = Array<Text>(0);
        Array<int32_t> lineNumbers = Array<int32_t>(0);  // the same lines, as far as they are numbers
    };
    Session GetSession() const;
    void SetSession(const Session& newSession);

    // What a start consists of, for clients with one of their own

    void PrepareStart(const StartSettings& settings);
    void UseServer(const Text& address);  // null or empty: goes offline
    void MarkStarted();

    // For the client's own kind

    /// Starts the services. The place to queue commands of its own.
    virtual void OnCommandsQueued();
    virtual void OnCustomCommand(const Text& /*name*/) {}
    virtual void OnFinishCommand() {}

    // What follows the client's own part in the two saved blocks: that of the services
    virtual void WriteExtraState(OutputStream& output);
    virtual void ReadExtraState(InputStream& input);
    virtual void WriteGameExtra(OutputStream& output);
    virtual void ReadGameExtra(InputStream& input);
    virtual void OnGameCreated();

    /// Who the player is, and more, line by line: the request of the login. Null while offline.
    Array<Text> QueryLines(const Text& userId, const Text& region, const Text& host, const Text& action,
                           Bytes body);
    // Around that request
    virtual void BeforeQuery(Text& /*path*/, Bytes& /*body*/) {}
    virtual void AfterQuery(const Text& /*path*/, const Bytes& /*body*/, const Bytes& /*reply*/) {}

    virtual void AfterRequest(const Text& /*path*/, const Bytes& /*body*/, ReplyParts /*parts*/) {
        SyncPlatformAccount();
    }
    /// Tells the server when the platform has another name for this device, calls `OnAccountSync`, and sends
    /// what was deferred. A step that fails keeps none of the others from happening.
    virtual void SyncPlatformAccount();
    virtual void OnAccountSync() {}
    /// The last word on the address of a path on the client's own server.
    virtual Text RewriteUrl(const Text& address, const Text& /*path*/) const { return address; }

private:
    void RunCommand(const Text& name);
    void AskForLogin(bool networkAbsent);
    void ResetServices();
    void RegisterDevice();
    void WriteBase(OutputStream& output);
    // Accounts.cpp
    void WriteAccounts(OutputStream& output) const;
    void ReadAccounts(InputStream& input);
    void UseAccountOfServer();
    int32_t GetCommandNumber(const Text& command) const;

    static inline std::atomic<bool> offline = false;
    static inline std::atomic<bool> tableDownloadEnabled = true;
    static inline std::atomic<bool> nameRequestEnabled = true;

    ClientServices services;
    std::atomic<int32_t> flags = 0;
    std::atomic<bool> enabled = false;
    std::atomic<bool> idle = true;
    std::atomic<bool> isLoggingIn = false;
    std::atomic<bool> hasGameArrived = false;  // by the server in use, where its account is

    mutable std::mutex mutex;  // guards all that follows; never held while calling out
    Session session;
    StartSettings startSettings;
    bool isStarted = false;
    int32_t launchCount = 0;
    std::unordered_map<Text, int32_t> commandNumbers;
    Text apiBase;              // null until it was asked for
    Text platformAccountText;  // the name of this device that the server was told last
};

/// The client of a program that brings none of its own.
class DefaultWebClient : public WebResourceClient {};

}  // namespace vorel
