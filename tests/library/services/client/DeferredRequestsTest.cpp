/*
 * Follows requests that wait in a client's queue until the server confirms them, through failures,
 * restarts, the end of the program and broken connections. The client copies its state into a
 * field whenever it changes, and a test plays a restart by loading that copy into a new client.
 * The fixture replaces the web and the clock, so replies and days are scripted, while the last
 * test talks to a real local server to cut the traffic at single bytes. Requests are queued
 * through the global instance, so a client has to exist first.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <string>
#include <string_view>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/services/client/WebResourceClient.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"
#include "tests/server/GameServer.h"

namespace vorel {
namespace {

constexpr int64_t Day = 86'400'000;

/// Keeps what it saves as a profile would.
class Client : public WebResourceClient {
public:
    explicit Client(const Text& userId = u"42") {
        LogInAs(userId);
        MarkStarted();
    }
    void LogInAs(const Text& userId, const Text& server = u"http://server/") {
        SetSession({.baseAddress = server, .userId = userId, .isLoggedIn = true});
    }
    void OnStateChanged() override { saved = SaveState(); }

    Bytes saved;
};

class DeferredRequestsTest : public testing::Test {
protected:
    /// The bodies that reached the server, and how it answers the next ones.
    std::string sent;
    std::function<ScriptedReply(char body)> answer = [](char) { return ScriptedReply{"OK"}; };
    ScriptedWeb web{[this](const engine::WebMessage& message) {
        const char body = static_cast<char>(message.body->front());
        const ScriptedReply reply = answer(body);
        // Notes a body unless the reply is an error. A reply that never comes has no error either,
        // so its body is noted too.
        if (reply.error.empty()) sent += body;
        return reply;
    }};
    engine::ManualClock clock{1'800'000'000'000};

    static void Enqueue(char body, int32_t attempts = -1, int32_t days = -1) {
        WebResourceClient::GetInstance().deferredRequests.EnqueueDeferred(
            u"records", {static_cast<uint8_t>(body)}, attempts, days);
    }
};

TEST_F(DeferredRequestsTest, SendsEachOnceOverFailuresAndRestarts) {
    Bytes saved;
    {
        Client client;
        for (const char body : {'a', 'b', 'c'}) Enqueue(body);
        answer = [](char body) { return body == 'b' ? ScriptedReply{"", "broken"} : ScriptedReply{"OK"}; };
        client.deferredRequests.FlushDeferred();
        // The flush stops at the failure: "c" would have been accepted but isn't tried after "b".
        EXPECT_EQ(sent, "a");
        EXPECT_EQ(client.deferredRequests.DeferredCount(), 2);
        saved = client.saved;  // the program is killed here
    }
    Client client;
    client.LoadState(saved);
    answer = [](char) { return ScriptedReply{"OK"}; };
    client.deferredRequests.FlushDeferred();
    EXPECT_EQ(sent.size(), 3u);
    EXPECT_EQ(sent.find('a', 1), std::string::npos);
    EXPECT_EQ(client.deferredRequests.DeferredCount(), 0);

    // Loads what the client stored by itself and not a fresh SaveState, so this holds only if the
    // state was saved after the last confirmation.
    client.LoadState(client.saved);
    client.deferredRequests.FlushDeferred();
    EXPECT_EQ(sent.size(), 3u);
}

TEST_F(DeferredRequestsTest, GivesUpOnlyAtTheLimits) {
    const struct {
        const char* name;
        int32_t attemptLimit, ageLimit;
        const char* reply;
        // With two attempts the request survives the first day's failure and goes at the second.
        // With an age of one day it is new at the first flush and too old at the second. -1 sets
        // no limit.
        int left[3];  // after each day's attempt
    } cases[] = {
        {"two attempts", 2, -1, "", {1, 0, 0}},
        {"one day", -1, 1, "", {1, 0, 0}},
        {"no limit", -1, -1, "", {1, 1, 1}},
        {"refused for now", -1, -1, "NG\n1", {1, 1, 1}},
        {"refused for good", -1, -1, "NG\n2", {0, 0, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Client client;
        answer = [&](char) { return c.reply[0] ? ScriptedReply{c.reply} : ScriptedReply{"", "broken"}; };
        Enqueue('x', c.attemptLimit, c.ageLimit);
        for (const int left : c.left) {
            client.deferredRequests.FlushDeferred();
            EXPECT_EQ(client.deferredRequests.DeferredCount(), left);
            const Bytes saved = client.SaveState();
            // Attempts and age have to pass through the profile to reach their limits. Loading
            // must also replace the queue, as appending would leave two requests.
            client.LoadState(saved);
            clock.Advance(Day);
        }
    }
}

TEST_F(DeferredRequestsTest, NamesTheUserThatIsKnownByThen) {
    Client client(u"");
    Enqueue('a');
    client.LogInAs(u"77");
    Enqueue('b');
    client.deferredRequests.FlushDeferred();
    const auto messages = web.GetMessages();
    ASSERT_EQ(messages.size(), 2u);
    // The first request was queued without a user, so the id is added on sending, with each
    // character as a percent code: "7" is 0x37.
    EXPECT_NE(messages[0].address.find("&uid=%37%37"), std::string::npos) << messages[0].address;
    EXPECT_EQ(messages[1].address.find("&uid="), std::string::npos) << "it has its own, scrambled";
}

TEST_F(DeferredRequestsTest, SendsNothingElsewhereForAnothersProfile) {
    Bytes profile;
    {
        Client maker;
        for (const Text& server : {Text(u"http://elsewhere/"),
                                   Text(u"http://server.elsewhere/"),
                                   Text(u"http://server@elsewhere/"),
                                   Text(u"http://server:81/")}) {
            maker.LogInAs(u"1", server);
            Enqueue('x');
        }
        maker.LogInAs(u"1");
        Enqueue('a');
        profile = maker.SaveState();
    }
    Client client;
    client.LoadState(profile);
    client.deferredRequests.FlushDeferred();
    EXPECT_EQ(sent, "a");
    // The foreign requests are dropped, not kept for later.
    EXPECT_EQ(client.deferredRequests.DeferredCount(), 0);
}

TEST_F(DeferredRequestsTest, IsSavedWhenTheProgramEndsWhileSending) {
    Client client;
    Enqueue('a');
    Enqueue('b');
    answer = [](char) { return ScriptedReply{.payload = "", .isNever = true}; };
    std::chrono::steady_clock::time_point start;
    {
        const MainThreadGuard mainThread;
        WebResourceClient::GetInstance().deferredRequests.StartDeferredWorker();
        // The second start must not add a worker, or a second message would be seen below.
        WebResourceClient::GetInstance().deferredRequests.StartDeferredWorker();
        while (web.GetMessages().empty()) MainThreadInvoker::Drain();
        EXPECT_EQ(client.deferredRequests.DeferredCount(), 2);  // no lock is held meanwhile
        client.deferredRequests.FlushDeferred();                // and nothing is sent beside it
        start = std::chrono::steady_clock::now();
        engine::Thread::EndAll();
        // Saves after the threads were told to end but before they are awaited. The unanswered "a"
        // must still be in the queue then, next to "b".
        client.OnStateChanged();
        MainThreadInvoker::Close();
        AwaitThreads();
    }
    engine::Thread::Restore();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30)) << "a request may take 60";
    EXPECT_EQ(web.GetMessages().size(), 1u);

    // Drops the "a" noted for the reply that never came. The worker has ended by now, so replacing
    // the answer can't collide with it.
    sent.clear();
    answer = [](char) { return ScriptedReply{"OK"}; };
    Client next;
    next.LoadState(client.saved);
    next.deferredRequests.FlushDeferred();
    EXPECT_EQ(sent, "ab");
}

TEST_F(DeferredRequestsTest, PausesAfterAFailure) {
    const Client client;
    answer = [](char) { return ScriptedReply{"", "broken"}; };
    // Waits for the worker after each start, so the number of messages is settled when it is
    // checked.
    const auto frame = [] {
        WebResourceClient::GetInstance().deferredRequests.StartDeferredWorker();
        AwaitThreads();
    };
    Enqueue('a', 3);
    // The clock stands still for these ten frames, so only the first may send. Without a pause the
    // limit of three attempts would be used up at once.
    for (int i = 0; i < 10; ++i) frame();
    EXPECT_EQ(web.GetMessages().size(), 1u);
    clock.Advance(61'000);
    frame();
    EXPECT_EQ(web.GetMessages().size(), 2u);
}

TEST(DeferredRequests, SurviveABreakAtAnyByte) {
    std::atomic<size_t> replyCut = 0;
    GameServer server([&](const GameRequest&) {
        HttpAnswer answer = GameServer::Payload("");
        answer.cutAfter = replyCut;
        return answer;
    });
    Client client;
    client.LogInAs(u"42", server.GetAddress());
    WebResourceClient::GetInstance().deferredRequests.EnqueueDeferred(u"records", {1, 2, 3}, -1, -1);

    size_t requestCut = 0;
    // Lets one more byte through each time until the server has counted a request. Even that one
    // fails, since the reply is still cut after 0 bytes. The bound of 1000 ends the loop if no
    // request arrives.
    for (; server.GetRequestCount() == 0 && requestCut < 1000; ++requestCut) {
        server.CutRequestsAfter(requestCut);
        client.deferredRequests.FlushDeferred();
        ASSERT_EQ(client.deferredRequests.DeferredCount(), 1)
            << "after " << requestCut << " bytes of the request";
    }
    server.CutRequestsAfter(10'000);
    // The whole reply has 43 bytes, so cuts after 0 to 42 are tried. Even a reply that lacks just
    // its last line break must leave the request in the queue.
    for (const size_t whole = std::string_view("HTTP/1.1 200 Told\r\nContent-Length: 3\r\n\r\nOK\n").size();
         replyCut < whole;
         ++replyCut) {
        client.deferredRequests.FlushDeferred();
        ASSERT_EQ(client.deferredRequests.DeferredCount(), 1)
            << "after " << replyCut << " bytes of the reply";
    }
    // Now the reply comes whole. That this flush sends at once shows that the pause after a
    // failure concerns the worker, not a direct flush.
    client.deferredRequests.FlushDeferred();
    const int heard = server.GetRequestCount();
    client.LoadState(client.saved);
    client.deferredRequests.FlushDeferred();
    EXPECT_EQ(client.deferredRequests.DeferredCount(), 0);
    EXPECT_EQ(server.GetRequestCount(), heard) << "what the server has confirmed isn't sent again";
}

}  // namespace
}  // namespace vorel
