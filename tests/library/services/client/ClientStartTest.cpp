#include <gtest/gtest.h>

#include <atomic>
#include <map>
#include <string>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/services/questions/RecordStore.h"
#include "library/services/questions/ServerQuestions.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/files/StoragePaths.h"
#include "tests/ScriptedWeb.h"
#include "tests/TextBytes.h"
#include "tests/server/GameServer.h"

namespace vorel {
namespace {

using namespace std::string_literals;

const std::string LoginAnswer = "7\n4000000000000\n4711\n815\n3\n0\n12,0xff,x";

std::string TableOf(char version, const std::string& text) {
    return "\0\0\0"s + version + "\0\0\0"s + static_cast<char>(text.size()) + text;
}

class ClientStartTest : public testing::Test {
protected:
    ~ClientStartTest() override {
        WebResourceClient::SetOffline(false);
        SyncedClock::Stop();
        StoragePaths::DeleteFile(DataKind::UserFiles, u"applications");
    }

    /// What was asked, by the last part of each path.
    int CountOf(const std::string& name) const { return asked.contains(name) ? asked.at(name).load() : 0; }

    std::string table = TableOf(5, "0,1,20\n7,EN ,http://a\n8,ja,http://b\n9,,http://c");
    std::map<std::string, std::atomic<int>> asked{};
    std::mutex mutex;
    GameServer server{[this](const GameRequest& request) {
        const std::string name = request.path.substr(request.path.rfind('/') + 1);
        {
            const std::lock_guard lock(mutex);
            ++asked[name];
        }
        if (name == "login") return GameServer::Payload(LoginAnswer);
        return GameServer::Payload(request.path.find("table/") != std::string::npos ? table : "");
    }};
    StartSettings Settings() const { return {152, server.GetAddress(), server.GetAddress()}; }
};

std::string LinksOf(WebResourceClient& client, bool filterLanguage) {
    std::string links;
    for (const LocalTableRow& row : client.GetTableRows(filterLanguage, false))
        links += row.link.ToUtf8().substr(7);
    return links;
}

TEST_F(ClientStartTest, IsOfflineAtOnceWithoutAServer) {
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"", "never"}; });
    DefaultWebClient client;
    EXPECT_THROW(client.RunCommandQueue(), Error) << "before the start";
    client.Start({.versionNumber = 152, .productionAddress = u""}, nullptr);
    EXPECT_TRUE(WebResourceClient::IsOffline());
    client.RunCommandQueue();
    EXPECT_EQ(client.startup.GetProgressPercent(), 100);
    EXPECT_TRUE(client.IsLoggedIn());

    client.SyncServerClock();
    WebResourceClient::GetInstance().deferredRequests.EnqueueDeferred(u"records", nullptr, -1, -1);
    WebResourceClient::GetInstance().deferredRequests.StartDeferredWorker();
    EXPECT_EQ(client.deferredRequests.DeferredCount(), 0) << "it could never be sent";
    EXPECT_TRUE(RecordStore::StoreRecords({}).empty());
    EXPECT_TRUE(web.GetMessages().empty());
}

TEST_F(ClientStartTest, LogsInAndTakesANewerTable) {
    {
        DefaultWebClient client;
        client.Start(Settings(), nullptr);
        EXPECT_EQ(LinksOf(client, false), "");
        client.RunCommandQueue();
        EXPECT_EQ(client.startup.GetProgressPercent(), 100);
        EXPECT_EQ(client.GetUserIdText(), u"4711");
        EXPECT_EQ(client.GetUserNumberValue(), 815);
        EXPECT_EQ(client.GetEffectiveVersion(), 7);
        EXPECT_EQ(client.GetLoginValue(), 3);
        EXPECT_EQ(client.GetLineText(1), u"0xff");
        EXPECT_EQ(client.GetLineText(3), u"");
        EXPECT_EQ(client.GetLineNumber(0) + client.GetLineNumber(1) + client.GetLineNumber(2), 267);
        EXPECT_GE(SyncedClock::GetTimeMillis(), 4'000'000'000'000) << "the server's, far ahead";
        EXPECT_EQ(LinksOf(client, false), "abc");
        EXPECT_EQ(LinksOf(client, true), "ac");

        client.RunCommandQueue();
        EXPECT_EQ(CountOf("login"), 1);
    }
    for (const std::string& damaged :
         {"\0\0\0\x6"s, TableOf(6, "0\nx"), TableOf(6, "0,20\n7"), TableOf(6, "50\n1")}) {
        table = damaged;
        DefaultWebClient client;
        client.Start(Settings(), nullptr);
        client.RunCommandQueue();
        EXPECT_EQ(LinksOf(client, false), "abc") << "the earlier copy stays";
    }
    EXPECT_EQ(CountOf("5"), 4) << "the server is told which table is here";
    StoragePaths::WriteAllBytes(DataKind::UserFiles, u"applications", {1, 2, 3});
    EXPECT_EQ(LinksOf(*std::make_unique<DefaultWebClient>(), false), "") << "a damaged file counts as none";
}

TEST_F(ClientStartTest, LogsInOnceForAllThreads) {
    DefaultWebClient client;
    client.Start(Settings(), nullptr);
    std::vector<ThreadWrapper> workers;
    for (int i = 0; i < 8; ++i) {
        workers.emplace_back([] { WebResourceClient::Get(u"records"); });
        workers.back().Start();
    }
    for (ThreadWrapper& worker : workers) worker.Join();
    EXPECT_EQ(CountOf("login"), 1);
    EXPECT_EQ(CountOf("records"), 8);
}

TEST_F(ClientStartTest, ShowsHowFarItsOwnCommandsAre) {
    class Client : public WebResourceClient {
    public:
        std::vector<int32_t> seen;

    protected:
        void OnCommandsQueued() override { startup.AddCommand(u"own"); }
        void OnFinishCommand() override { seen.push_back(startup.GetProgressPercent()); }
        void OnCustomCommand(const Text& name) override {
            EXPECT_EQ(name, u"own");
            seen.push_back(startup.GetProgressPercent());
        }
    } client;
    client.Start(Settings(), nullptr);
    client.RunCommandQueue();
    EXPECT_EQ(client.seen, (std::vector<int32_t>{50, 66}));  // of a weight of six, three and then four
    EXPECT_EQ(client.startup.GetProgressPercent(), 100);
}

TEST_F(ClientStartTest, BeginsAnewAsAnotherUser) {
    DefaultWebClient client;
    client.Start(Settings(), nullptr);
    client.RunCommandQueue();
    client.SetFlags(64);
    client.ResetSession(u"other");
    EXPECT_FALSE(client.HasFlags(64));
    EXPECT_EQ(CountOf("login"), 2);
    EXPECT_EQ(client.GetLaunchCount(), 2);
    EXPECT_FALSE(WebClientState::IsDiscardRequested());

    DefaultWebClient idle;
    idle.ResetSession();
    EXPECT_TRUE(WebClientState::IsDiscardRequested());
    idle.Start(Settings(), client.SaveState());
    EXPECT_FALSE(idle.HasUserId()) << "what was saved no longer counts";
    EXPECT_FALSE(WebClientState::IsDiscardRequested());
}

TEST_F(ClientStartTest, TellsNoSecretsOfABadLogin) {
    GameServer rubbish([](const GameRequest&) { return GameServer::Payload("secret\nsecret"); });
    DefaultWebClient client;
    client.Start({152, rubbish.GetAddress(), rubbish.GetAddress()}, nullptr);
    testing::internal::CaptureStderr();
    try {
        client.RunCommandQueue();
        ADD_FAILURE();
    } catch (const FormatError& error) {
        EXPECT_EQ(std::string(error.what()).find("secret"), std::string::npos);
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("secret"), std::string::npos);
    EXPECT_FALSE(client.IsLoggedIn());
}

TEST_F(ClientStartTest, LeavesOutWhatIsSwitchedOff) {
    DefaultWebClient client;
    client.Start(Settings(), nullptr);
    WebResourceClient::SetOffline(true);
    WebResourceClient::SetOfflineFlag(false);
    client.RunCommandQueue();
    EXPECT_TRUE(client.RequestByNameIfEnabled(u"a").IsNull());
    EXPECT_EQ(server.GetRequestCount(), 1) << "only the login";

    WebResourceClient::SetTableDownloadEnabled(true);
    EXPECT_FALSE(client.applicationTable.DownloadTable(0).IsNull());
    WebResourceClient::SetNameRequestEnabled(true);
    client.RequestByNameIfEnabled(u"a");
    EXPECT_EQ(CountOf("names"), 1);
}

TEST_F(ClientStartTest, TellsTheServerWhatThePlatformKnows) {
    struct Host : HostBridge {
        Host() { Set(this); }
        ~Host() override { Set(nullptr); }
        Text GetHostText() override { return u"receipt"; }
        Text GetEnvironmentText() override { return device; }
        Text device = u"first";
    } host;
    struct Client : WebResourceClient {
        void BeforeQuery(Text& path, Bytes&) override {
            path += RequestAddress::EscapeParam(RequestParameter::Text1, u"own");
        }
        void AfterQuery(const Text&, const Bytes&, const Bytes& reply) override { answer = ToString(reply); }
        void OnAccountSync() override { throw Error("this keeps nothing from being sent"); }
        std::string answer;
    } client;
    std::vector<std::string> heard;
    const GameServer listener([&](const GameRequest& request) {
        const std::lock_guard lock(mutex);
        heard.push_back(request.Get(RequestParameter::Action) + " " + request.Get(RequestParameter::Text1) +
                        std::string(request.body.begin(), request.body.end()));
        return GameServer::Payload(LoginAnswer);
    });
    PrefsStringList messages;
    messages.SetSendingAllowed(true);
    client.Start({152, listener.GetAddress(), listener.GetAddress()}, nullptr);

    WebResourceClient::GetInstance().deferredRequests.EnqueueDeferred(u"records?act=later", nullptr, -1, -1);
    WebResourceClient::Get(u"records?act=a");
    host.device = u"second";
    WebResourceClient::Get(u"records?act=b");
    ServerQuestions::RegisterAccountText(u"code");
    const std::vector<std::string> expected = {
        "login ownreceipt", "device first", "later ", "a ", "b ", "device second", "account code"};
    const std::lock_guard lock(mutex);
    EXPECT_EQ(heard, expected);
    EXPECT_EQ(client.answer, LoginAnswer);
}

}  // namespace
}  // namespace vorel
