/*
 * Sends requests through Web to a small server inside the test and checks the replies, the errors,
 * the limits and the aborts. Ask carries one message from start to end and turns the outcome into
 * a text, so a test can compare replies and errors alike. The server's answers are chosen by a
 * function, which lets a test redirect, delay, cut or garble them. The requests all go through the
 * one object that Web::Get gives, so the last test also looks at whether an abort disturbs other
 * requests.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/web/Web.h"
#include "tests/Patience.h"
#include "tests/server/HttpServer.h"

namespace engine {
namespace {

std::vector<uint8_t> ToBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

/// What came back, or the error behind a "!".
std::string Ask(WebMessage message) {
    // Without the "!" of an error, "never done" fails the tests that expect an error as well as
    // those that expect a reply.
    const auto request = Web::Get().Start(std::move(message));
    if (!Eventually([&] { return request->IsDone(); })) return "never done";
    if (const std::string error = request->GetError(); !error.empty()) return "!" + error;
    const std::vector<uint8_t> bytes = request->TakeBytes();
    return {bytes.begin(), bytes.end()};
}

TEST(Web, ReadsAndSendsAndGoesWhereItIsSent) {
    HttpServer server([](const HttpRequest& request) {
        if (request.target == "/moved") return HttpAnswer{.status = 302, .location = "/new"};
        std::string told = request.method + " " + request.target + " ";
        told.append(request.body.begin(), request.body.end());
        return HttpAnswer{.body = ToBytes(told)};
    });
    EXPECT_EQ(Ask({server.GetAddress() + "a?b=c"}), "GET /a?b=c ");
    EXPECT_EQ(Ask({server.GetAddress(), ToBytes("body")}), "POST / body");
    // A body makes the request a POST even when it is empty. It is the missing body that makes the
    // others a GET.
    EXPECT_EQ(Ask({server.GetAddress(), ToBytes("")}), "POST / ");
    EXPECT_EQ(Ask({server.GetAddress() + "moved"}), "GET /new ");
    const std::string large(3'000'000, 'x');
    EXPECT_EQ(Ask({server.GetAddress(), ToBytes(large)}), "POST / " + large);
}

TEST(Web, EndsWhatGoesWrongWithAnErrorThatKeepsSecrets) {
    // Exactly as long as the size limit set below, so the cases with this body fail for their own
    // reason and not for their size. "thirteen long" is one byte over.
    const std::vector<uint8_t> body = ToBytes("twelve bytes");
    const struct {
        const char* name;
        HttpAnswer answer;
        std::string address = "";  // empty: the server's
    } cases[] = {
        {"sent on to a file", {.status = 302, .location = "file:///etc/hostname?secret"}},
        {"sent on to another kind of server", {.status = 307, .location = "ftp://127.0.0.1/secret"}},
        {"sent on for ever", {.status = 302, .location = "/secret"}},
        {"sent on to nowhere", {.status = 302}},
        {"a file", {}, "file:///etc/hostname?secret"},
        {"no address", {}, "secret"},
        {"nobody there", {}, "http://127.0.0.1:1/secret"},
        {"an error of the server", {.body = body, .status = 404}},
        {"half a reply", {.body = body, .announcedMore = 1}},
        {"no reply", {.isNever = true}},
        {"a late reply", {.body = body, .delayMs = 5000}},
        {"one byte too many", {.body = ToBytes("thirteen long")}},
        {"too many without notice", {.raw = "HTTP/1.1 200 OK\r\n\r\n" + std::string(50, 'x')}},
        {"rubbish", {.raw = "\x01\x02 secret \xFF"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        HttpServer server([&](const HttpRequest&) { return c.answer; });
        // The word stands in the address that is asked for, so an error that quoted the address
        // would be caught by the search below.
        WebMessage message{c.address.empty() ? server.GetAddress() + "?secret" : c.address};
        // Ends both the reply that does not come and the one that takes 5000 ms.
        message.timeLimitMs = 500;
        message.sizeLimit = 12;
        const std::string reply = Ask(std::move(message));
        EXPECT_TRUE(reply.starts_with("!")) << reply;
        EXPECT_EQ(reply.find("secret"), reply.npos) << reply;
    }
}

TEST(Web, TakesNoEndlessTrailersOrRedirects) {
    std::string trailers = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n";
    // About a million bytes behind an empty body, so a limit that counted the body alone would let
    // them through.
    for (int i = 0; i < 1000; ++i) trailers += "More: " + std::string(1000, 'x') + "\r\n";
    // The chunk size is in hex: 800000 stands for 8,388,608 bytes, carried by the redirect itself.
    const std::string redirect =
        "HTTP/1.1 302 Found\r\nLocation: /new\r\nTransfer-Encoding: chunked\r\n\r\n800000\r\n" +
        std::string(0x800000, 'x') + "\r\n0\r\n";
    for (const std::string& raw : {trailers, redirect}) {
        HttpServer server([&](const HttpRequest& request) {
            // The new address answers with an empty reply, so the redirect can only fail for the
            // size of what came before it.
            return request.target == "/new" ? HttpAnswer{} : HttpAnswer{.raw = raw + "\r\n"};
        });
        WebMessage message{server.GetAddress()};
        message.sizeLimit = 1000;
        EXPECT_EQ(Ask(std::move(message)), "!The reply is larger than can be taken") << raw.substr(0, 12);
    }
}

TEST(Web, NoticesABreakAtAnyByte) {
    std::atomic<size_t> cutAfter = 0;
    HttpServer server(
        [&](const HttpRequest&) { return HttpAnswer{.body = ToBytes("reply"), .cutAfter = cutAfter}; });
    // Must match the server's reply byte for byte: 45 bytes here, so cuts after 0 to 44 of them
    // have to be errors.
    const size_t length = std::string_view("HTTP/1.1 200 Told\r\nContent-Length: 5\r\n\r\nreply").size();
    for (; cutAfter < length; ++cutAfter)
        EXPECT_TRUE(Ask({server.GetAddress()}).starts_with("!")) << "after " << cutAfter << " bytes";
    // The loop leaves cutAfter at the full length, where nothing is missing any more.
    EXPECT_EQ(Ask({server.GetAddress()}), "reply");
}

TEST(Web, AbortsAtAnyMomentWithoutHarmToOthers) {
    HttpServer server([](const HttpRequest& request) {
        if (request.target == "/never") return HttpAnswer{.isNever = true};
        return HttpAnswer{.body = ToBytes("reply"), .delayMs = 3};
    });
    // Left open through all the aborts below, to show at the end that none of them ended it.
    const auto waiting = Web::Get().Start({server.GetAddress() + "never"});
    // The aborts come after 0 to 11.8 ms in steps of 0.2, while the server answers after 3 ms.
    // They thus fall before, around and after the reply.
    for (int delay = 0; delay < 60; ++delay) {
        const std::shared_ptr<WebRequest> request = Web::Get().Start({server.GetAddress()});
        std::thread other([&] {
            std::this_thread::sleep_for(std::chrono::microseconds(delay * 200));
            request->Abort();
        });
        if (delay % 2 == 0) std::this_thread::sleep_for(std::chrono::microseconds(delay * 200));
        other.join();
        // Asked without waiting: once Abort has returned, the request has to be done.
        ASSERT_TRUE(request->IsDone());
        const std::vector<uint8_t> bytes = request->TakeBytes();
        // Whichever came first, the outcome is whole: the full reply without an error, or an error
        // without any bytes.
        EXPECT_EQ(bytes, request->GetError().empty() ? ToBytes("reply") : ToBytes(""));
    }
    EXPECT_EQ(Ask({server.GetAddress()}), "reply");
    EXPECT_FALSE(waiting->IsDone());
}

}  // namespace
}  // namespace engine
