#include <algorithm>
#include <limits>
#include <optional>
#include <string>

#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/ServerAddresses.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

constexpr Text FirstLaunchEvent = u"first-launch";
constexpr Text LaunchEvent = u"launch";

/// Lets one thread at a time log in. The others wait, without keeping the main thread from its work.
class LoginTurn {
public:
    explicit LoginTurn(std::atomic<bool>& isTaken) : isTaken(isTaken) {
        MainThreadInvoker::WaitUntil([&] { return !isTaken.exchange(true); }, 10, 0);
    }
    ~LoginTurn() { isTaken = false; }
    LoginTurn(const LoginTurn&) = delete;
    LoginTurn& operator=(const LoginTurn&) = delete;

private:
    std::atomic<bool>& isTaken;
};

/// While the network is known to be absent, a failure is taken for the network's.
class NetworkFailureFlag {
public:
    explicit NetworkFailureFlag(bool networkAbsent) {
        if (networkAbsent) ServerRequest::SetFlagNetworkFailures(true);
    }
    ~NetworkFailureFlag() { ServerRequest::SetFlagNetworkFailures(before); }
    NetworkFailureFlag(const NetworkFailureFlag&) = delete;
    NetworkFailureFlag& operator=(const NetworkFailureFlag&) = delete;

private:
    const bool before = ServerRequest::GetFlagNetworkFailures();
};

struct LoginAnswer {
    int32_t serverVersion;
    int64_t time;
    Text userId, userNumber;
    int32_t loginValue;
    Array<Text> lineTexts;
};

/// Errors don't repeat what came: it names the player.
LoginAnswer ReadLoginAnswer(const Array<Text>& lines) {
    try {
        return {
            BoxedInt::Parse(lines[0]),
            BoxedLong::Parse(lines[1]),
            lines[2],
            lines[3],
            BoxedInt::Parse(lines[4]),  // the next line is for other clients
            lines.Length() > 6 ? TextTools::SplitText(lines[6], Protocol::ListSeparator) : Array<Text>(0)};
    } catch (const Error&) {
        throw FormatError("web client: the answer to the login can't be understood, in " +
                          std::to_string(lines.Length()) + " lines");
    }
}

/// Decimal, or hexadecimal behind its prefix; 0 for anything else.
int32_t ReadLineNumber(const Text& line) {
    try {
        if (!line.StartsWith(Protocol::HexPrefix)) return BoxedInt::Parse(line);
        return BoxedInt::ParseRadix(line.Substring(Protocol::HexPrefix.Length()).Trim(), 16);
    } catch (const FormatError&) {
        return 0;
    }
}

/// Tells a developer when the address that players would get is none for them.
void CheckProductionAddress(const Text& address) {
    static const Pattern ForTests(u"^(localhost|127\\.|192\\.168\\.|test\\.)");
    if (!GameConfig::DevelopmentMode || address.IsNull()) return;
    if (const Text place = ServerRequest::WithoutParameters(address); ForTests.IsIn(place))
        PlatformFacade::LogOnMainThread(u"web client: the players' server is one for tests: " + place);
}

void ShowWarning(const Text& message) {
    const auto dialog = MessageDialog::Create(0, u"Server");
    dialog->SetMessage(message);
    dialog->Show();
}

}  // namespace

void WebResourceClient::Start(const StartSettings& settings, const Bytes& savedState) {
    if (IsStarted()) return;
    const bool isStateDiscarded = WebClientState::IsDiscardRequested();
    PrepareStart(settings);
    startup.AddUsualCommands([this] { OnCommandsQueued(); });
    applicationTable.LoadLocalTable();
    LoadState(isStateDiscarded ? nullptr : savedState);

    const int32_t choice = GetSession().serverChoice;
    const bool isTest = choice == -1 ? ServerAddresses::UsesTestServer() : choice == 0;
    UseServer(isTest ? settings.developmentAddress : settings.productionAddress);
    {
        const std::lock_guard lock(mutex);
        apiBase = isTest ? GameConfig::TestApiAddress : GameConfig::ApiAddress;
    }
    if (!offline && choice != -1 && isTest != ServerAddresses::UsesTestServer())
        ShowWarning(isTest ? Text(u"The game speaks with the server for tests.")
                           : Text(u"The game speaks with the players' server."));

    if (GetLaunchCount() == 0)
        counters.AddToCounter(
            UsageCounters::CounterList::First, FirstLaunchEvent, 1, UsageCounters::Notify::No);
    counters.AddToCounter(UsageCounters::CounterList::First, LaunchEvent, 1, UsageCounters::Notify::No);
    {
        const std::lock_guard lock(mutex);
        if (launchCount < std::numeric_limits<int32_t>::max()) ++launchCount;
    }
    MarkStarted();
    OnStateChanged();
    if (isStateDiscarded) WebClientState::ClearDiscardRequest();
}

void WebResourceClient::Restart() {
    StartSettings settings;
    {
        const std::lock_guard lock(mutex);
        settings = startSettings;
    }
    Start(settings, nullptr);
}

void WebResourceClient::PrepareStart(const StartSettings& settings) {
    startup.Clear();
    counters.SetLists({});
    const std::lock_guard lock(mutex);
    startSettings = settings;
    session.versionNumber = settings.versionNumber;
    session.serverChoice = -1;
}

void WebResourceClient::OnCommandsQueued() {
    for (ClientService* const service : services.All())
        if (service) service->Start();
}

void WebResourceClient::UseServer(const Text& address) {
    Text whole = address.IsNull() ? Text(u"") : address.Trim();
    if (whole.IsEmpty()) {
        SetOffline(true);
    } else {
        if (!whole.StartsWith(Protocol::PlainScheme) && !whole.StartsWith(Protocol::SecureScheme))
            whole = Protocol::SecureScheme + whole;
        if (!whole.EndsWith(Protocol::PathSeparator)) whole += Protocol::PathSeparator;
        whole = ServerRequest::RewriteUrl(whole);
    }
    const std::lock_guard lock(mutex);
    session.baseAddress = whole;
}

void WebResourceClient::MarkStarted() {
    UseAccountOfServer();
    const std::lock_guard lock(mutex);
    isStarted = true;
}
void WebResourceClient::ClearStarted() {
    hasGameArrived = true;
    const std::lock_guard lock(mutex);
    isStarted = session.isLoggedIn = false;  // the next state may be another user's
}
bool WebResourceClient::IsStarted() const {
    const std::lock_guard lock(mutex);
    return isStarted;
}
void WebResourceClient::RunCommandQueue() {
    StartSettings settings;
    {
        const std::lock_guard lock(mutex);
        if (!isStarted) throw Error("web client: what is queued can't run before the start");
        settings = startSettings;
    }
    if (!startup.Begin()) return;
    if (!offline) {
        if (settings.network != NetworkUse::IfThere && !WebClientState::CheckNetwork()) return;
        CheckProductionAddress(settings.productionAddress);
    }

    while (const std::optional<Text> name = startup.GetNext()) {
        RunCommand(*name);
        startup.Advance();
    }
}

void WebResourceClient::RunCommand(const Text& name) {
    if (name == StartupCommand::LogIn) {
        bool networkAbsent;
        {
            const std::lock_guard lock(mutex);
            networkAbsent = startSettings.network == NetworkUse::Doubtful;
        }
        Login(networkAbsent);
        startup.RaiseLoginProgress(50);
    } else if (name == StartupCommand::LoadTable) {
        applicationTable.UpdateTable();
        startup.RaiseLoginProgress(100);
    } else if (name == StartupCommand::Finish) {
        OnFinishCommand();
    } else if (name == StartupCommand::End) {
        startup.RaiseCommandProgress(100);
        startup.Finish();
        PersistedEntryList::StartWorker();
    } else {
        OnCustomCommand(name);
    }
}

void WebResourceClient::Login(bool networkAbsent) {
    {
        const LoginTurn turn(isLoggingIn);
        if (IsLoggedIn()) return;
        if (!offline) AskForLogin(networkAbsent);
        const std::lock_guard lock(mutex);
        if (session.serverChoice == -1) session.serverChoice = ServerAddresses::UsesTestServer() ? 0 : 1;
        session.isLoggedIn = true;
    }
    OnStateChanged();
    if (!offline) AfterRequest(nullptr, nullptr, ReplyParts::One);
    startup.RaiseLoginProgress(50);
    startup.MarkStep(StartupCommand::LogIn, 2);
}

void WebResourceClient::AskForLogin(bool networkAbsent) {
    const Text hostText = PlatformFacade::GetHostText();
    Array<Text> lines;
    {
        const NetworkFailureFlag flag(networkAbsent);
        lines = QueryLines(GetUserIdText(),
                           Locale::GetCurrent().GetRegion(),
                           PlatformFacade::GetCachedHostValue(),
                           ServerAction::LogIn,
                           hostText.IsNullOrEmpty() ? nullptr : StringUtil::ToUtf8Bytes(hostText));
    }
    if (lines.IsNull()) return;  // it has gone offline meanwhile
    startup.RaiseLoginProgress(25);
    startup.MarkStep(StartupCommand::LogIn, 1);

    const LoginAnswer answer = ReadLoginAnswer(lines);
    const Array<int32_t> numbers(answer.lineTexts.Length());
    std::ranges::transform(answer.lineTexts, numbers.begin(), ReadLineNumber);
    {
        const std::lock_guard lock(mutex);
        session.serverVersionNumber = answer.serverVersion;
        session.userId = answer.userId;
        session.accountServer = session.baseAddress;
        session.userNumber = answer.userNumber;
        session.loginValue = answer.loginValue;
        session.lineTexts = answer.lineTexts;
        session.lineNumbers = numbers;
    }
    SyncedClock::Start(answer.time, 10);
}

void WebResourceClient::ResetSession(const Text& userId) {
    const bool wasStarted = IsStarted();
    deferredRequests.FlushDeferredNow();
    WebClientState::DiscardStateOnNextStart();
    if (!wasStarted) return;

    {
        const std::lock_guard lock(mutex);
        isStarted = session.isLoggedIn = false;
        session.userId = userId;
        session.userNumber = u"";
    }
    startup.ResetQueueFinished();
    flags = 0;
    MainThreadInvoker::Run([this] { Restart(); });
    if (RunningProgram::IsExiting()) return;
    RunCommandQueue();
    OnStateChanged();
}

}  // namespace vorel
