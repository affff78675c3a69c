#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

#include "engine/program/Clock.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestObject.h"
#include "library/services/requests/ServerRequest.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"
#include "tests/TextBytes.h"
#include "tests/server/GameServer.h"

namespace vorel {
namespace {

using namespace std::string_literals;

/// The parts of a reply, each in brackets; the class of the error when there are none.
std::string Describe(const std::string& reply, ReplyStatus status, ReplyParts parts) {
    try {
        const ServerReply result = RequestObject::ParseReply(ToBytes(reply), status, parts);
        if (result.parts.IsNull())
            return std::to_string(result.statusCode) + ":" +
                   (result.errorText.IsNull() ? "null" : result.errorText.ToUtf8());
        std::string described;
        for (const Bytes& part : result.parts) described += "[" + std::string(part.begin(), part.end()) + "]";
        return described;
    } catch (const IoError&) {
        return "IoError";
    } catch (const FormatError&) {
        return "FormatError";
    }
}

TEST(RequestObject, ReadsRepliesOfEveryForm) {
    using enum ReplyStatus;
    using enum ReplyParts;
    const struct {
        std::string reply;
        ReplyStatus status;
        ReplyParts parts;
        std::string expected;
    } cases[] = {
        {"OK\nabc", Leading, One, "[abc]"},
        {"OK", Leading, One, "[]"},
        {"OK\n", Leading, Several, ""},
        {"", None, One, "[]"},
        {"O", Leading, One, "IoError"},
        {"\0\0\0\2AB\0\0\0\0"s, None, Several, "[AB][]"},
        {"OK\n\0\0\0\3AB"s, Leading, Several, "IoError"},     // a part beyond the end
        {"\0\0"s, None, Several, "IoError"},                  // half a length
        {"\xFF\xFF\xFF\xFF"s, None, Several, "FormatError"},  // a length below zero
        {"\x7F\xFF\xFF\xFFx"s, None, Several, "IoError"},     // a length that must not be believed
        {std::string(4'000'004, '\0'), None, Several, "FormatError"},
        {"NG\n105\na|b\nmore", Leading, One, "105:a\nb"},
        {"NG\n105", Leading, One, "105:null"},
        {"NG", Leading, One, "0:null"},
        {"NG\nno&number\r\nhere", Leading, One, "-98:no number here"},
        {"<h>" + std::string(9000, 'x'), Leading, One, "-98:" + std::string(4096, 'x')},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.reply.substr(0, 20));
        EXPECT_EQ(Describe(c.reply, c.status, c.parts), c.expected);
    }
}

TEST(RequestObject, KeepsWhatBecameOfTheLastExchange) {
    ScriptedReply reply{"NG\n105\na|b"};
    const ScriptedWeb web([&](const engine::WebMessage&) { return reply; });
    RequestObject request(true);
    const auto ask = [&] { return request.SendFirst(u"http://server/a", nullptr, ReplyStatus::Leading); };

    EXPECT_THROW(ask(), LibraryException);
    EXPECT_EQ(request.GetReplyText(), u"NG\n105\na|b");
    EXPECT_EQ(request.TakeStatusCode(), 105);
    EXPECT_EQ(request.GetStatusCode(), 0);
    EXPECT_EQ(request.TakeErrorText(), u"a\nb");
    EXPECT_FALSE(request.GetErrorText().IsNullOrEmpty());
    EXPECT_FALSE(request.HasNetworkFailed());

    reply = {"", "no way there"};
    EXPECT_THROW(ask(), IoError);
    EXPECT_EQ(request.GetStatusCode(), Protocol::FailedHere);
    EXPECT_EQ(request.GetLastErrorMessage(), u"web: no way there");
    EXPECT_TRUE(request.HasNetworkFailed());

    EXPECT_EQ(
        request.SendFirst(Text(u"a") + Protocol::LocalAnswerMarker, nullptr, ReplyStatus::None).Length(), 2);
    EXPECT_EQ(request.GetStatusCode(), Protocol::FailedHere);

    reply = {"OK\n"};
    EXPECT_EQ(ask().Length(), 0);
    EXPECT_EQ(request.GetStatusCode(), 0);
    EXPECT_TRUE(request.GetLastErrorMessage().IsNull());
    EXPECT_EQ(web.GetMessages().size(), 3u);
    EXPECT_EQ(web.GetOpenRequests(), 0);
}

TEST(RequestObject, SendsTheTimeAndATrailer) {
    const engine::ManualClock clock(1'800'000'000'000);
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"OK"}; });
    RequestObject request;
    request.SendFirst(u"http://server/a", nullptr, ReplyStatus::Leading);
    request.SendFirst(u"http://server/a?b=c", ToBytes(""), ReplyStatus::Leading);
    const auto messages = web.GetMessages();
    const std::string time = RequestObject::GetTimeParameter().ToUtf8();
    EXPECT_EQ(time.size(), std::string_view("now=20270115080000").size());
    EXPECT_EQ(messages[0].address, "http://server/a?" + time);
    EXPECT_FALSE(messages[0].body);
    EXPECT_EQ(messages[1].address, "http://server/a?b=c&" + time);
    EXPECT_EQ(messages[1].body->size(), 4u);
}

TEST(RequestObject, AsksNobodyWithoutAServerOrNetwork) {
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"OK"}; });
    RequestObject request;
    try {
        request.SendFirst(u"title/25/records?a=b", nullptr, ReplyStatus::Leading);
        FAIL();
    } catch (const IoError& error) {
        EXPECT_NE(std::string_view(error.what()).find(WebResourceClient::NoServer), std::string_view::npos);
    }
    GameConfig::NetworkEnabled = false;
    EXPECT_THROW(request.SendFirst(u"http://server/", nullptr, ReplyStatus::Leading), Error);
    EXPECT_EQ(request.GetStatusCode(), Protocol::FailedHere);
    EXPECT_TRUE(web.GetMessages().empty());
}

TEST(RequestObject, GivesUpAfterAMinute) {
    const engine::ManualClock clock(0);
    const int64_t start = engine::Clock::SteadyNanoseconds();
    const ScriptedWeb web(
        [](const engine::WebMessage&) { return ScriptedReply{.payload = "", .isNever = true}; });
    EXPECT_THROW(RequestObject().SendFirst(u"http://server/", nullptr, ReplyStatus::None), IoError);
    EXPECT_EQ((engine::Clock::SteadyNanoseconds() - start) / 1'000'000'000, 60);
    EXPECT_EQ(web.GetOpenRequests(), 0);
}

TEST(RequestObject, TellsNoSecretsToTheLog) {
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"NG\n7\nsecret"}; });
    testing::internal::CaptureStderr();
    for (const Text& address :
         {Text(u"http://me:secret@server/a?uid=secret"), Text(u"http://server/a&uid=secret")}) {
        try {
            ServerRequest::Execute(address, ToBytes("secret"), ReplyStatus::Leading, ReplyParts::One);
            ADD_FAILURE();
        } catch (const LibraryException& error) {
            EXPECT_EQ(std::string_view(error.what()).find("secret"), std::string_view::npos);
        }
    }
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("server/a"), log.npos);
    EXPECT_EQ(log.find("secret"), log.npos) << log;
}

TEST(ServerRequest, KeepsThreadsApartAndAbortsThemAll) {
    const ScriptedWeb web([](const engine::WebMessage& message) {
        if (message.address.find("never") != std::string::npos)
            return ScriptedReply{.payload = "", .isNever = true};
        return ScriptedReply{"NG\n" + message.address.substr(14, 1)};
    });
    std::atomic<int> refused = 0, aborted = 0;
    std::vector<ThreadWrapper> workers;
    for (int32_t i = 1; i <= 9; ++i) {
        workers.emplace_back([&, i] {
            const Text address = Text(u"http://server/") + Text(static_cast<char16_t>(u'0' + i));
            try {
                ServerRequest::ExecuteFirst(address, nullptr);
            } catch (const LibraryException&) {
                refused += ServerRequest::GetLastErrorCode() == i;
            }
            try {
                ServerRequest::ExecuteFirst(u"http://server/never", nullptr);
            } catch (const InterruptedError&) {
                aborted += ServerRequest::GetLastErrorCode() == Protocol::FailedHere;
            }
        });
        workers.back().Start();
    }
    while (web.GetMessages().size() < 18) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ServerRequest::AbortAll();
    for (ThreadWrapper& worker : workers) worker.Join();
    EXPECT_EQ(refused, 9);
    EXPECT_EQ(aborted, 9);
    EXPECT_EQ(web.GetOpenRequests(), 0);
}

TEST(ServerRequest, RewritesAddressesOnlyWhereItShould) {
    const Text address = u"http://server/title/25/records/query";
    EXPECT_EQ(ServerRequest::RewriteUrl(address), address);
    GameConfig::RewriteAddresses = true;
    EXPECT_EQ(ServerRequest::RewriteUrl(address), u"http://server/t/25/r/query");
}

TEST(ServerRequest, LetsTheProgramEndWithoutWaitingForTheServer) {
    HttpServer silent([](const HttpRequest&) { return HttpAnswer{.isNever = true}; });
    std::vector<engine::Thread> workers;
    std::chrono::steady_clock::time_point start;
    {
        const MainThreadGuard mainThread;
        for (int i = 0; i < 8; ++i) {
            workers.emplace_back([&] {
                ServerRequest::ExecuteFirst(Text::FromUtf8(silent.GetAddress()), nullptr);
                ADD_FAILURE() << "there was no reply to go on with";
            });
            workers.back().Start();
        }
        while (silent.GetRequestCount() < 8) MainThreadInvoker::Drain();
        start = std::chrono::steady_clock::now();
        engine::Thread::EndAll();
        MainThreadInvoker::Close();
        for (engine::Thread& worker : workers) EXPECT_TRUE(worker.Join(Patience));
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30)) << "a request may take 60";
    engine::Thread::Restore();
}

}  // namespace
}  // namespace vorel
