#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <string>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/DailyTotals.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/ServerQuestions.h"
#include "library/services/questions/Transfers.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"

namespace vorel {
namespace {

constexpr int64_t Day = 86'400'000;

class Client : public WebResourceClient {
public:
    Client() {
        SetSession({.baseAddress = u"http://server/", .userId = u"42", .isLoggedIn = true});
        PrepareStart({});
        startup.AddCommand(StartupCommand::End);
        MarkStarted();
        RunCommandQueue();
    }
};

/// A number behind a parameter of the address.
int32_t NumberOf(const std::string& address, const Text& parameter) {
    const std::string name = parameter.ToUtf8();
    std::string digits;
    for (size_t i = address.find(name) + name.size(); i + 2 < address.size() && address[i] == '%'; i += 3)
        digits += address[i + 2];
    return std::stoi(digits);
}

class TransfersTest : public testing::Test {
protected:
    TransfersTest() { GameConfig::TransferAddress = u"http://server"; }
};

TEST_F(TransfersTest, CutsReportsIntoPieces) {
    const ScriptedWeb web(
        [](const engine::WebMessage& message) { return ScriptedReply{message.body ? "OK" : "NG\n105"}; });
    std::atomic<int32_t> progress = -1;
    const IoError error("it broke");
    EXPECT_THROW(ServerRequest::ExecuteFirst(u"http://server/a/rank.php?uid=secret", nullptr), Error);
    const auto chunks = Transfers::TransferUpload(Bytes(5 << 19), u" ../a subject\n", &error, &progress);
    ASSERT_EQ(chunks.size(), 4u);
    EXPECT_EQ(chunks[1].bytes.Length() + chunks[3].bytes.Length(), (1 << 20) + (1 << 19));
    const std::string head(chunks[0].bytes.begin(), chunks[0].bytes.end());
    EXPECT_NE(head.find("\t..a subject\nserver: rank 105 "), head.npos) << head;
    EXPECT_TRUE(head.ends_with("\nIoError: it broke (-1)")) << head;
    EXPECT_EQ(progress, 100);
    EXPECT_EQ(web.GetMessages().size(), 5u);
}

TEST_F(TransfersTest, BelievesNoSizeBeforeTheBytesAreThere) {
    std::string size = "3000000", refusal;
    int32_t missing = 0;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        if (!refusal.empty()) return ScriptedReply{refusal};
        if (message.address.find("offset=") == std::string::npos) return ScriptedReply{"OK\n" + size};
        const int32_t length = NumberOf(message.address, RequestParameter::Length) - missing;
        return ScriptedReply{"OK\n" + std::string(static_cast<size_t>(length), 'x')};
    });
    std::atomic<int32_t> progress = -1;
    EXPECT_EQ(Transfers::TransferDownload(u"K7", &progress).Length(), 3'000'000);
    EXPECT_EQ(progress, 100);
    EXPECT_EQ(web.GetMessages().size(), 4u);

    missing = 1;
    EXPECT_THROW(Transfers::TransferDownload(u"K7"), IoError);
    for (const char* const wrong : {"-1", "2000000000", "99999999999", "x"}) {
        size = wrong;
        EXPECT_THROW(Transfers::TransferDownload(u"K7"), FormatError);
    }
    refusal = "NG\n-200\n";
    EXPECT_EQ(Transfers::TransferDownload(u"K7").Length(), 0);
    refusal = "NG\n1\n";
    EXPECT_THROW(Transfers::TransferDownload(u"K7"), IoError);
}

TEST(DailyTotals, AreToldOnce) {
    std::string body;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        body.assign(message.body->begin(), message.body->end() - 4);
        return ScriptedReply{"OK"};
    });
    Client client;
    const TimedAmount amounts[] = {
        {Day, 400'000'000}, {Day + 5, 400'000'000}, {2 * Day, -2'500'000'000}, {3 * Day, 0}};
    const auto send = [&] { return client.dailyTotals.SendDailyTotals(amounts, DailyTotals::Delivery::Now); };
    EXPECT_TRUE(send());
    ASSERT_EQ(body.size(), 4u * 12);
    EXPECT_EQ(body.substr(0, 12), std::string("\0\1\x51\x80\x2F\xAF\x08\0\0\0\0\0", 12));
    EXPECT_FALSE(send());
}

TEST(Snapshots, AreSentEveryFewDays) {
    engine::ManualClock clock(1'800'000'000'000);
    std::atomic<bool> isBroken = false;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        if (message.address.find("uploadhost") != std::string::npos) return ScriptedReply{"OK\nbulk.example"};
        return isBroken ? ScriptedReply{"", "broken"} : ScriptedReply{"OK"};
    });
    Client client;
    const auto frame = [&] {
        client.OnFrame();
        AwaitThreads();
        return web.GetMessages().size();
    };
    EXPECT_EQ(frame(), 0u);
    client.snapshots.SetUploadSourceWithInterval([] { return Bytes{1, 2, 3}; }, 3 * Day);
    EXPECT_EQ(frame(), 0u) << "the interval begins";
    clock.Advance(4 * Day);
    isBroken = true;
    EXPECT_EQ(frame(), 2u);
    EXPECT_TRUE(WebClientState::IsUploadDue());
    isBroken = false;
    EXPECT_EQ(frame(), 4u);
    EXPECT_EQ(web.GetMessages().back().address.find("https://bulk.example/bulk/snapshot?"), 0u);
    EXPECT_EQ(frame(), 4u);
    clock.Advance(4 * Day);
    EXPECT_EQ(frame(), 6u) << "the interval stays the same";

    WebClientState::SetSendSwitch(false);
    clock.Advance(4 * Day);
    EXPECT_EQ(frame(), 6u);
    WebClientState::RequestUpload();
    EXPECT_EQ(frame(), 8u) << "what was asked for is sent all the same";
    WebClientState::SetSendSwitch(true);

    client.snapshots.SetUploadSourceWithInterval([] { return Bytes{1}; }, 0);
    clock.Advance(400 * Day);
    EXPECT_EQ(frame(), 8u) << "without an interval none becomes due";

    isBroken = true;
    WebClientState::RequestUpload();
    EXPECT_EQ(frame(), 10u);
    WebClientState::SetSendSwitch(false);
    EXPECT_EQ(frame(), 10u) << "the player's no also holds for what has failed before";
    WebClientState::RequestUpload();
    EXPECT_EQ(frame(), 12u);
    EXPECT_EQ(frame(), 12u) << "one try";
    WebClientState::SetSendSwitch(true);
}

TEST(Prefetch, AnswersWhatTheLastRunAskedFor) {
    int batches = 0;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        if (message.address.find("/batch?") == std::string::npos) return ScriptedReply{"OK\nasked"};
        ++batches;
        return ScriptedReply{std::string("OK\n\0\0\0\x0AOK\nfetched", 17)};
    });
    const auto run = [] {
        Client client;
        client.prefetch.RunPrefetch();
        const auto ask = [] {
            const Bytes reply = ServerQuestions::FetchOne(u"a");
            return std::string(reply.begin(), reply.end());
        };
        std::string replies = ask() + " ";
        replies += ask();
        client.prefetch.SaveRecordedRequests();
        return replies;
    };
    EXPECT_EQ(run(), "asked asked");
    EXPECT_EQ(run(), "fetched asked");
    EXPECT_EQ(batches, 1);
    WebClientState::SaveRequests({});
}

TEST(Prefetch, RecordsWhatTheCallerNamesAndLogsNoSecrets) {
    const ScriptedWeb web([](const engine::WebMessage& message) {
        const bool isBatch = message.address.find("/batch?") != std::string::npos;
        return ScriptedReply{isBatch ? std::string("OK\n\0\0\0\x09OK\nsecret", 16) : "OK"};
    });
    const auto run = [](std::initializer_list<Text> paths) {
        const Text rules[] = {u"21\t/sticky\\b", u"/once\\b"};
        Client client;
        client.prefetch.RunPrefetch(rules);
        for (const Text& path : paths) WebResourceClient::Get(path + u"?key=secret");
        client.prefetch.SaveRecordedRequests();
        return WebClientState::LoadRequests().size();
    };
    GameConfig::LoggingEnabled = true;
    testing::internal::CaptureStderr();
    EXPECT_EQ(run({u"sticky", u"once", u"other"}), 2u);
    EXPECT_EQ(run({}), 1u);
    const std::string log = testing::internal::GetCapturedStderr();
    for (const char* line : {"passed over: server/title/25/other\n", "1 server/title/25/sticky   9 bytes"})
        EXPECT_NE(log.find(line), log.npos) << log;
    EXPECT_EQ(log.find("secret"), log.npos) << log;
    WebClientState::SaveRequests({});
}

}  // namespace
}  // namespace vorel
