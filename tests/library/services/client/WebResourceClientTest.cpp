/*
 * A client registers itself when it is made, and the static Get and Post then go through it. The
 * tests run it against a local game server, which reports the request as it was understood, or
 * against a scripted web that gives fixed replies. They cover the composing of addresses, the keys
 * that recognize a repeated request, the place where an error code ends up, and the cases in which
 * no request may leave. Session, offline switch and development mode outlast a single call, so
 * each test sets up or restores what it changes.
 */
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/RequestPrefetch.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/TextTools.h"
#include "tests/ScriptedWeb.h"
#include "tests/TextBytes.h"
#include "tests/server/GameServer.h"

namespace vorel {
namespace {

class TestClient : public WebResourceClient {
public:
    explicit TestClient(const Text& address) {
        // The user ID holds a space and an ampersand, so it arrives whole only if it is escaped.
        SetSession({.baseAddress = address, .versionNumber = 7, .userId = u"me & you"});
    }
    std::string hooks;

protected:
    // Puts a changed copy of the session back. Without the flag the second request would log in
    // again, and the hooks would not read "login after after ".
    void Login(bool) override {
        hooks += "login ";
        Session session = GetSession();
        session.isLoggedIn = true;
        SetSession(session);
    }
    void AfterRequest(const Text&, const Bytes&, ReplyParts) override { hooks += "after "; }
};

TEST(WebResourceClient, IsUnderstoodByTheServer) {
    GameRequest heard;
    const GameServer server([&](const GameRequest& request) {
        heard = request;
        return request.hasBody ? GameServer::Payload("posted") : GameServer::Payload("got");
    });
    TestClient client(server.GetAddress());

    // The name holds the characters that separate parameters, as well as non-ASCII ones. One left
    // unescaped would cut the value or add a parameter.
    const Text path =
        ServerPath::Records + RequestAddress::EscapeParam(RequestParameter::Name, u"Gare du Nord, 東京?&=%+");
    EXPECT_EQ(ToString(WebResourceClient::Get(path)), "got");
    EXPECT_EQ(heard.path, "title/25/records");
    EXPECT_EQ(heard.Get(RequestParameter::Name), "Gare du Nord, 東京?&=%+");
    EXPECT_EQ(heard.Get(RequestParameter::Application), "25");
    EXPECT_EQ(heard.Get(RequestParameter::Version), "7");
    EXPECT_EQ(heard.Get(RequestParameter::User), "me & you");
    EXPECT_EQ(heard.Get(RequestParameter::Language), "en");
    EXPECT_EQ(heard.Get(RequestParameter::Command), "222");

    // The digits 1, 0 and 5 reach the server as command 105, while the records request above
    // carried 222.
    client.SetCommandNumber(u"time", 1, 0, 5);
    // A parameter already in the path wins over the session's, so the server hears "other" and not
    // "me & you".
    const Text own = ServerPath::Time + u"?uid=other";
    EXPECT_EQ(ToString(WebResourceClient::Post(own, ToBytes("a body"))), "posted");
    EXPECT_EQ(heard.path, "shared/time");
    EXPECT_EQ(heard.Get(RequestParameter::User), "other");
    EXPECT_EQ(heard.Get(RequestParameter::Command), "105");
    EXPECT_EQ(std::string(heard.body.begin(), heard.body.end()), "a body");
    EXPECT_EQ(client.hooks, "login after after ");

    // A full address keeps its own path, without "title/25/" before it, but still gets the common
    // parameters.
    WebResourceClient::Get(server.GetAddress() + u"elsewhere/page");
    EXPECT_EQ(heard.path, "elsewhere/page");
    EXPECT_EQ(heard.Get(RequestParameter::Version), "7");
}

TEST(WebResourceClient, WritesParameters) {
    // A null value leaves the parameter out. A null name is accepted with an empty value and
    // refused with a real one.
    EXPECT_EQ(RequestAddress::EscapeParam(u"a", nullptr), u"");
    EXPECT_EQ(RequestAddress::EscapeParam(nullptr, u""), u"");
    EXPECT_THROW(RequestAddress::EscapeParam(nullptr, u"b"), NullError);
    EXPECT_EQ(RequestAddress::EscapeParam(u"a", u"- -"), u"&a=-+-");
    // A name that already has its "&" and "=" doesn't get them twice, and the control character is
    // dropped from the value.
    EXPECT_EQ(RequestAddress::EscapeParam(u"&a=", u"-\u0002-"), u"&a=--");
}

TEST(WebResourceClient, KeepsRankingsOutOfTheServersCache) {
    const TestClient client(u"http://server/");
    const auto isMarked = [&](const Text& action) {
        const Text path = ServerPath::Records + RequestAddress::EscapeParam(RequestParameter::Action, action);
        return client.ComposeUrl(path).EndsWith(ServerPath::UncachedMark);
    };
    EXPECT_TRUE(isMarked(ServerAction::Ranking));
    EXPECT_FALSE(isMarked(ServerAction::Numbers));
}

TEST(WebResourceClient, GivesTheSameRequestTheSameKey) {
    TestClient client(u"http://server/");
    const Text path = u"records?b=1&b=1&c=2";
    // The repeated b=1 appears once and the version is missing, so versions 7 and 8 share a key.
    const Text key = u"http://server/title/25/records?b=1&c=2&app=25&uid=42&lang=en&cmd=222&host=";
    for (const int32_t version : {7, 8}) {
        const Text address = client.ComposeUrlFrom(version, u"42", u"http://server/", path, nullptr);
        EXPECT_EQ(RequestAddress::CanonicalRequestUrl(address), key);
    }
    EXPECT_THROW(RequestAddress::CanonicalRequestUrl(u"http://server/"), FormatError);
    EXPECT_THROW(RequestAddress::CanonicalRequestUrl(u"http://server/?qs=!"), FormatError);

    // The entry has an empty body, which differs from no body: a request with null doesn't match
    // it.
    const PrefetchEntry entry{key, key, ToBytes(""), nullptr};
    EXPECT_TRUE(RequestPrefetch::MatchesRequest(entry, key, ToBytes("")));
    EXPECT_FALSE(RequestPrefetch::MatchesRequest(entry, key, ToBytes("a")));
    EXPECT_FALSE(RequestPrefetch::MatchesRequest(entry, key, nullptr));
    EXPECT_FALSE(RequestPrefetch::MatchesRequest(entry, u"b", ToBytes("")));
}

TEST(WebResourceClient, TakesAThreadsOwnContextFirst) {
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"NG\n105\n"}; });
    TestClient client(u"http://server/");
    const auto ask = [] { EXPECT_THROW(WebResourceClient::Get(u"records"), LibraryException); };
    // The context belongs to the thread that makes it. A failure on this thread leaves its code
    // there, and one on another thread doesn't touch it.
    const auto context = client.contexts.NewRequestContext();
    // Clears a code that an earlier test may have left, so that the 105 at the end comes from
    // here.
    ServerRequest::TakeLastErrorCode();
    ask();
    // Taking the code also resets it, which lets the next check see 0 after the other thread has
    // failed.
    EXPECT_EQ(context->TakeStatusCode(), 105);
    ThreadWrapper other(ask);
    other.Start();
    other.Join();
    EXPECT_EQ(context->GetStatusCode(), 0);
    context->Dispose();
    // With the context disposed of, the code goes to ServerRequest instead.
    ask();
    EXPECT_EQ(context->GetStatusCode(), 0);
    EXPECT_EQ(ServerRequest::GetLastErrorCode(), 105);
}

TEST(WebResourceClient, AsksNobodyWhileOfflineOrWithoutAServer) {
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"OK\n"}; });
    {
        TestClient client(u"");
        EXPECT_THROW(WebResourceClient::Get(u"records?a=http://"), IoError);
        WebResourceClient::SetOffline(true);
        // Offline, even a full address gives null instead of an exception.
        EXPECT_EQ(ToString(WebResourceClient::Get(u"http://server/")), "null");
        WebResourceClient::SetOffline(false);
    }
    // The client is gone at the end of the block, so there is none to ask.
    EXPECT_THROW(WebResourceClient::Get(u"records"), IoError);
    EXPECT_TRUE(web.GetMessages().empty());
}

TEST(WebResourceClient, ScramblesTextsOnlyForDevelopers) {
    const Text scrambled = RequestAddress::ScrambleTestText(u"東京 1");
    // Each number is the XOR of two characters: "5" is 53 and "q" is 113, which gives 68.
    EXPECT_TRUE(scrambled.StartsWith(u"68,71,102,"));  // "5p2" with "q7T"
    EXPECT_EQ(RequestAddress::UnscrambleTestText(TextTools::SplitInts(scrambled, u",")), u"東京 1");
    GameConfig::DevelopmentMode = false;
    EXPECT_EQ(RequestAddress::ScrambleTestText(u"a"), u"");
    // The mode is global and would stay off for later tests.
    GameConfig::DevelopmentMode = true;
}

}  // namespace
}  // namespace vorel
