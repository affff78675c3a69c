#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Ref.h"
#include "library/services/client/ClientService.h"
#include "library/services/client/LocalTableRow.h"
#include "library/services/requests/RequestObject.h"
#include "library/services/requests/ServerRecord.h"

namespace vorel {

class ClientRequestContext;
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

/// One step of the start.
struct QueuedCommand {
    Text name;
    int32_t steps = 1;
    int32_t weight = 1;  // its share of the whole
    int32_t stepsDone = 0;
};

/// How often something happened.
struct UsageCounter {
    Text name;
    int64_t count = 0;

    Text ToText() const;
};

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

/// A request whose reply was fetched before anybody asked.
struct PrefetchEntry {
    Text address;
    Text key;      // the same for the same request, whatever the program's version and the time
    Bytes body;    // null: none was sent
    Bytes answer;  // null: none came, or it was taken
};

/// Names requests whose answer may be a little old, by their key.
struct PrefetchRule {
    Pattern pattern;
    bool isSticky;  // asked for in the next run too, when this one didn't need it
};

/// Which stored records are asked for. Null texts are left out, or stand for what is usual.
struct RecordQuery {
    Text table = nullptr;
    Text keys = nullptr;       // of the values that are wanted, with commas
    Text condition = nullptr;  // such as "flag=1,name=Kyoto"
    Text text1 = nullptr, text2 = nullptr;
    int32_t mode = -1;

    Text rangeKey = nullptr;  // null: the three below don't count
    std::optional<int64_t> centre = std::nullopt;
    int64_t minimum = 0, maximum = 0;
};

struct RankingQuery {
    Text table = nullptr;
    Text owner = nullptr;
    Text keys = nullptr, condition = nullptr;  // as in `RecordQuery`
    Text text1 = nullptr, text2 = nullptr, text3 = nullptr;
    bool flag = false;
};

/// A sum at a moment, in milliseconds since the start of 1970.
struct TimedAmount {
    int64_t time = 0;
    int64_t amount = 0;
};

/// A piece of a report on its way to the server.
struct TransferChunk {
    bool isHeader = false;
    Bytes bytes;
};

/// Speaks with the game's server. Without one, every request raises an `IoError`, or answers as if the server
/// had nothing to say, once the client has found out and is offline.
///
/// Requests wait for their reply, so make them on workers. Errors are those of `RequestObject::SendAndWait`.
/// Everything else is for any thread.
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
    static bool IsTableDownloadEnabled() { return tableDownloadEnabled; }
    static void SetTableDownloadEnabled(bool on) { tableDownloadEnabled = on; }
    static bool IsNameRequestEnabled() { return nameRequestEnabled; }  // `RequestByNameIfEnabled`
    static void SetNameRequestEnabled(bool on) { nameRequestEnabled = on; }
    /// All three at once: the other two become the opposite.
    static void SetOffline(bool on);

    // The start: `Start` on the main thread, then `RunCommandQueue` on a worker

    /// Goes offline when there is no server to speak with. Null or empty: nothing was saved.
    void Start(const StartSettings& settings, const Bytes& savedState);
    bool IsStarted() const;
    void ClearStarted();
    /// `Start` with the settings of the last one, and nothing saved.
    void Restart();
    /// Logs in, gets a newer table, and does what else is queued.
    void RunCommandQueue();
    /// Of the queue, in percent.
    int32_t GetProgressPercent() const;
    // Its two halves, while it has only the usual commands. They never fall, nor rise above 100.
    void RaiseLoginProgress(int32_t percent);    // the login and the table
    void RaiseCommandProgress(int32_t percent);  // the rest
    void AddCommand(const Text& name, int32_t steps = 1, int32_t weight = 1);
    /// Nothing when that is done already. One thread does it, others wait for it.
    virtual void Login(bool networkAbsent);
    bool IsLoggedIn() const { return GetSession().isLoggedIn; }
    /// Starts again as another user, or as none yet. What was saved no longer counts.
    void ResetSession(const Text& userId = u"");
    virtual void ResetQueueFinished();

    // What is saved with the player's profile, and what with each game. Damaged blocks raise an error.

    Bytes SaveState();  // empty before the start
    void LoadState(const Bytes& block);
    Bytes SaveGameState();
    void LoadGameState(const Bytes& block);
    void OnNewGame();
    void SetServices(const ClientServices& newServices) { services = newServices; }

    // What the server has told

    Text GetUserIdText() const { return GetSession().userId; }  // empty: none yet
    bool HasUserId() const { return !GetUserIdText().IsEmpty(); }
    int32_t GetUserIdNumber() const;
    Text GetUserNumberText() const { return GetSession().userNumber; }  // of the account; empty: none yet
    bool HasUserNumber() const { return !GetUserNumberText().IsEmpty(); }
    int32_t GetUserNumberValue() const;
    int32_t GetLoginValue() const { return GetSession().loginValue; }  // -1 before the login
    int32_t GetEffectiveVersion() const;
    int32_t GetLineCount() const { return GetSession().lineTexts.Length(); }
    Text GetLineText(int32_t index) const;       // empty: there is none
    int32_t GetLineNumber(int32_t index) const;  // 0: none, or no number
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
    bool IsIdle() const { return idle; }
    void SetIdle(bool on) { idle = on; }
    static bool IsNetworkReachable();

    // Counts of what the player does, for the server

    enum class CounterList { First, Second };
    enum class Notify { No, Yes };
    void CountEvent(CounterList list, const Text& name, int64_t amount = 1) {
        AddToCounter(list, name, amount, Notify::Yes);
    }
    void AddToCounter(CounterList list, const Text& name, int64_t amount, Notify notify);
    void SendCounters();

    // Requests that need not succeed at once. They are saved with the profile, sent in their order, and each
    // one until it succeeds or is at its limits.

    static void EnqueueDeferred(const Text& path, const Bytes& body, int32_t attemptLimit, int32_t ageLimit);
    static void EnqueueDeferredShort(const Text& path, const Bytes& body) {
        EnqueueDeferred(path, body, 2, 1);
    }
    int32_t DeferredCount() const;
    /// Ends with the first request that fails. Nothing while another thread is at it.
    void FlushDeferred();
    static void FlushDeferredNow();  // never fails
    /// Flushes on a worker, if there is anything to send and the last failure is some time ago.
    static void StartDeferredWorker();

    // The table of the maker's applications: a copy is shipped, and the server may have a newer one

    /// All rows, or those for the player's language and for this kind of build.
    virtual Array<LocalTableRow> GetTableRows(bool filterLanguage, bool filterKind);
    void LoadLocalTable();
    static LocalTable ParseTable(const Bytes& bytes);  // damaged ones raise an error
    /// Null: there is none newer than this, or downloads are switched off.
    Bytes DownloadTable(int32_t counter);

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
    /// The same, for a change that the saved game must go with.
    virtual void OnCommit() { OnStateChanged(); }

    // Requests to the newest client's server, from a path with its parameters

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
    static Text EscapeIntParam(const Text& name, int64_t value);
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

    // Small questions to the server

    /// Starts the `SyncedClock` with the server's time; offline, with that of the machine.
    virtual void SyncServerClock();
    Text FetchServerTimeText();
    int32_t FetchServerVersion();
    /// The host that takes snapshots; empty: this server does.
    Text FetchServerText();
    Text FetchServerVersionText();
    /// Who the player is, and more, line by line: the request of the login. Null while offline.
    Array<Text> QueryLines(const Text& userId, const Text& region, const Text& host, const Text& action,
                           Bytes body);
    /// What the server's table of names has for one, in parts; null: nothing.
    virtual Array<Bytes> RequestByName(const Text& value);
    virtual Array<Bytes> RequestByNameIfEnabled(const Text& name);
    static Array<Text> PostNameQuery(const Text& text);
    // Null: nothing was found
    static Bytes FetchOne(const Text& a);
    static Bytes FetchThree(const Text& a, const Text& b, const Text& c);
    static Bytes FetchFour(const Text& a, const Text& b, const Text& c, const Text& d);
    Array<Bytes> QueryByLocale();
    Array<Bytes> QueryByTwoTexts(const Text& text, const Text& locale);
    /// Many requests in one, and a part for each. Null while offline.
    Array<Bytes> PostToBatchPath(const Bytes& body);
    /// Tells the server a text by which it can find the player's account.
    void RegisterAccountText(const Text& text);
    /// A message from the game, of which the server keeps the last one of each name.
    void SendTextReport(const Text& name, const Text& text, const Text& secondText);

    // Texts that tests of the server keep from being read at a glance

    /// As numbers with commas between them; empty in the builds that players get.
    static Text ScrambleTestText(const Text& text);
    static Text UnscrambleTestText(const Array<int32_t>& numbers);

    // Texts that players share with each other

    /// Whether the server lacks the text of this name and these numbers.
    bool QueryTableFlag(const Text& name, int32_t a, int32_t b);
    Bytes PostTableText(const Text& name, int32_t a, int32_t b, const Text& text);
    /// Shows the page of one or two of them in the browser.
    void OpenApiPage(const Text& name, const Text& secondName);

    // Stored records

    /// Stores the records' values, and answers their keys in the copies that it returns.
    static std::vector<ServerRecord> StoreRecords(std::span<const ServerRecord> records,
                                                  const Text& table = nullptr);
    static ServerRecord StoreRecord(const ServerRecord& record, const Text& table = nullptr);
    static std::vector<ServerRecord> QueryRecords(const RecordQuery& query);
    /// The best of all, and those around the owner; their places are values of their own.
    static std::array<std::vector<ServerRecord>, 2> QueryRanked(const RankingQuery& query);
    static Array<int32_t> GetIntList(const Text& table);
    /// Without white space around the keys.
    static Text NormalizeKeyList(const Text& keys);
    /// With the texts in it quoted.
    static Text EncodeCondition(const Text& condition);

    // How the server keeps the values of records: texts quoted, large ones packed

    enum class ValueKind { Unknown, Plain, TextValue, Packed };
    static ValueKind ClassifyValue(const Text& table, const Text& key);
    static Bytes EncodeValue(const Text& table, const Text& key, const Bytes& value);
    static Bytes DecodeValue(const Text& table, const Text& key, const Bytes& stored);

    // Files that players hand over by a code

    /// Packs the bytes, and marks that it did, when that makes them shorter.
    static Bytes PackIfSmaller(const Bytes& data);
    static Bytes UnpackTagged(const Bytes& data);
    static Text UploadStoredFile(const Bytes& bytes);     // the code; null: offline
    static Bytes DownloadStoredFile(const Text& code);    // null: offline
    static int32_t MarkStoredFileUsed(const Text& code);  // -1: offline
    static int32_t WithdrawStoredFile(const Text& code);
    static int32_t GetStoredFileState(const Text& code);
    static int64_t GetStoredFileLong(const Text& code, int32_t number);  // -1: there is none

    // Requests that every start makes: recorded in one run, they are all sent at once in the next, and
    // answered from there

    /// Each line names more of them than the usual ones: a number, a tab, and a pattern for their key. An odd
    /// number makes the rule sticky; a line without a tab is a pattern alone.
    void RunPrefetch(std::span<const Text> extraLines = {});
    void SaveRecordedRequests();

    // Snapshots, which are sent every few days while `WebClientState::GetSendSwitch` is on, and whenever
    // `WebClientState::RequestUpload` asks for one

    using SnapshotSource = std::function<Bytes()>;  // called on a worker; null: nothing to send
    /// With an interval of three to seven days, by chance. Main thread only.
    void SetUploadSource(SnapshotSource source);
    /// In milliseconds; 0: only when one is asked for. Main thread only.
    void SetUploadSourceWithInterval(SnapshotSource source, int64_t interval);
    /// Sends one now. Returns what the server says; null while offline.
    Bytes UploadSnapshot(const Bytes& snapshot);

    // What is too large for one request travels in pieces. The progress is in percent.

    /// Returns what was sent. The error is told in the report's head.
    static std::vector<TransferChunk> TransferUpload(const Bytes& data, const Text& subject,
                                                     const std::exception* error,
                                                     std::atomic<int32_t>* progress = nullptr);
    static std::vector<TransferChunk> SplitForTransfer(const Bytes& data, const Text& header,
                                                       const std::exception* error);
    /// Empty: nothing is stored under the name.
    static Bytes TransferDownload(const Text& name, std::atomic<int32_t>* progress = nullptr);

    // What was earned and spent, day by day

    enum class Delivery { Now, Deferred };
    /// False: there was nothing new, or nobody to tell.
    bool SendDailyTotals(std::span<const TimedAmount> amounts, Delivery delivery);
    bool SendRecordBlob(const Bytes& bytes, Delivery delivery);

protected:
    /// What requests tell of the client, and what the server told it.
    struct Session {
        Text baseAddress = u"";  // of the server, with a "/" at its end; empty: there is none
        int32_t versionNumber = 0;
        Text userId = u"";          // empty until the server gives one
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

    // Around the request of `QueryLines`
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
    friend class ClientRequestContext;

    void QueueCommands();
    void RunCommand(const Text& name);
    void MarkStep(const Text& command, int32_t stepsDone);
    void AskForLogin(bool networkAbsent);
    void UpdateTable();
    void ResetServices();
    void RegisterDevice();
    void Register(const Text& action, const Text& text);

    void WriteBase(OutputStream& output);
    void NotifyStateChanged();  // swallows the errors of `OnStateChanged`
    void UploadCounters(CounterList list, const Text& path);

    Ref<DeferredRequest> TakeDeferred();
    bool SendDeferred(const DeferredRequest& request);

    /// The reply that was fetched before; null when there is none.
    Array<Bytes> TakePrefetchedReply(const Text& address, const Bytes& body, ReplyStatus status,
                                     ReplyParts parts);
    ClientRequestContext* FindContext();
    int32_t GetLastErrorCode();
    int32_t GetCommandNumber(const Text& command) const;

    void MaybeStartUploadWorker();
    void UploadWorker();
    bool TryUploadSnapshot();

    static inline std::atomic<bool> offline = false;
    static inline std::atomic<bool> tableDownloadEnabled = true;
    static inline std::atomic<bool> nameRequestEnabled = true;

    ClientServices services;
    std::atomic<int32_t> flags = 0;
    std::atomic<bool> enabled = false;
    std::atomic<bool> idle = true;
    std::atomic<bool> isLoggingIn = false;
    std::atomic<bool> isFlushing = false;

    mutable std::mutex mutex;  // guards all that follows, but for the contexts; never held while calling out
    Session session;
    StartSettings startSettings;
    bool isStarted = false;
    int32_t launchCount = 0;
    int64_t carriedValue = 0;  // the time of the last daily total that was sent
    std::unordered_map<Text, int32_t> commandNumbers;
    Text apiBase;              // null until it was asked for
    Text platformAccountText;  // the name of this device that the server was told last

    std::vector<QueuedCommand> commands;
    size_t nextCommand = 0;
    bool hasOwnCommands = false;  // some are not the usual ones
    bool isQueueFinished = false;
    int32_t loginProgress = 0, commandProgress = 0;  // percent

    std::array<std::vector<UsageCounter>, 2> counters;  // by `CounterList`
    LocalTable table;

    std::deque<Ref<DeferredRequest>> deferred;  // the one being sent stays in front
    int64_t lastFailure = 0;                    // of a deferred request, steady milliseconds; 0: none
    ThreadWrapper deferredWorker;

    bool isPrefetching = false;  // between `RunPrefetch` and `SaveRecordedRequests`
    std::vector<PrefetchRule> prefetchRules;
    std::vector<PrefetchEntry> prefetched, recorded;
    std::vector<Text> prefetchLog;  // a line for each request that was looked at

    SnapshotSource uploadSource;
    int64_t uploadInterval = 0;  // milliseconds; 0: none
    ThreadWrapper uploadWorker;
    size_t uploadFailures = 0;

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
