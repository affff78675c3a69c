/*
 * Checks the bytes of a web client's saved state, their way back into another client, and what
 * remains when a block is cut short or damaged. Four stub services hold one letter each as their
 * block, so the joined letters tell which block went where. The Client constructor sets the
 * services and the session before it marks itself started, since a client that hasn't started
 * saves an empty block. The counters are sent to a scripted web, which can fail and count further
 * events in the middle of a request.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "library/foundation/values/Error.h"
#include "library/services/client/UsageCounters.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/RequestAddress.h"
#include "tests/ScriptedWeb.h"
#include "tests/TextBytes.h"

namespace vorel {
namespace {

using namespace std::string_literals;

struct Service : ClientService {
    explicit Service(const std::string& state) : state(state) {}
    // Leaves a trace in the state, so a service that was started unexpectedly would spoil the
    // letters compared later.
    void Start() override { state += "!"; }
    Bytes SaveProfileBlock() override { return ToBytes(state); }
    void LoadProfileBlock(const Bytes& block) override { state = ToString(block); }
    void LoadEarnings(const Bytes& block) override { state = ToString(block); }
    void ResetGame() override { ++games; }

    std::string state;
    int games = 0;
};

class Client : public WebResourceClient {
public:
    Client() {
        SetServices({&panel, &queries, &tables, &sync});
        SetSession({.userId = u"u", .serverChoice = 0});
        MarkStarted();
    }
    std::string States() const { return panel.state + queries.state + tables.state + sync.state; }

    Service panel{"p"}, queries{"q"}, tables{"t"}, sync{"s"};
};

// This form is in every player's profile.
const std::string StoredState =
    "\1"
    "\0\0\0\1u"
    "\0\0\0\0"
    "\0"        // server choice
    "\0\0\0\0"  // launches
    "\0\0\0\0\0\0\0\0"
    "\0\0\x80\3"  // flags
    "\0\0\0\0\0\0\0\0"
    "\1\0\0\0\1c\0\0\0\0\0\0\0\5"
    "\0"
    "\0\0\0\0"  // deferred requests
    "\0\0\0\1p\0\0\0\1q\0\0\0\1t\0\0\0\1s"s;

TEST(ClientState, HasItsFinalForm) {
    Client client;
    // The two bits part ways when saved: 0x8000 goes into the profile's flags and 0x100000 into
    // the game's block. That is why a new game clears only the second one.
    client.SetFlags(0x108000);
    client.counters.CountEvent(UsageCounters::CounterList::First, u"c", 5);
    EXPECT_EQ(ToString(client.SaveState()), StoredState);
    EXPECT_EQ(ToString(client.SaveGameState()), "\0\x30\0\0\0\0\0\0\0\0\0\0"s);

    EXPECT_EQ(DefaultWebClient().SaveState().Length(), 0) << "nothing before the start";
}

TEST(ClientState, ComesBackWithTheProfileAndTheGame) {
    Client client;
    client.panel.state = client.queries.state = client.tables.state = client.sync.state = "";
    client.LoadState(ToBytes(StoredState));
    EXPECT_EQ(client.States(), "pqts");
    EXPECT_TRUE(client.HasFlags(0x8000));
    EXPECT_EQ(ToString(client.SaveState()), StoredState);

    client.LoadGameState(ToBytes("\0\x30\0\0\0\0\0\0\0\0\0\0"s));
    EXPECT_TRUE(client.HasFlags(0x100000) && client.HasFlags(0x8000) && client.IsEnabled());
    client.OnNewGame();
    EXPECT_FALSE(client.HasFlags(0x100000));
    EXPECT_TRUE(client.HasFlags(0x8000));
    // OnNewGame is called once here, so the other reset has to come from loading.
    EXPECT_EQ(client.queries.games, 2);
}

TEST(ClientState, IsSavedWithTheEarningsOfAnother) {
    Client other;
    other.panel.state = other.queries.state = other.tables.state = other.sync.state = "x";
    const struct {
        Bytes other;
        const char* states;
    } cases[] = {{other.SaveState(), "pxtx"}, {Bytes(0), "pt"}, {ToBytes("damaged"), "pqts"}};
    // Queries and sync hold the earnings, panel and tables don't. A block from another client
    // therefore gives "pxtx", an empty one leaves both earnings empty, and an unreadable one keeps
    // the client's own.
    for (const auto& c : cases) {
        Client client, next;
        // Cleared so that the letters "q" and "s" can only come from the loaded block.
        next.queries.state = next.sync.state = "";
        next.LoadState(client.SaveStateWithEarningsOf(c.other));
        EXPECT_EQ(next.States(), c.states);
        EXPECT_EQ(client.States(), "pqts") << "its own are as they were";
    }
}

TEST(ClientState, StaysWhenABlockIsCutShort) {
    // The block ends with four services, each with four bytes of length and one letter: 4 * 5 =
    // 20. A cut before them leaves the flags unset. A cut among them still throws, but what
    // precedes the services has been applied by then.
    const size_t services = StoredState.size() - 20;
    for (size_t length = 1; length < StoredState.size(); ++length) {
        Client client;
        EXPECT_THROW(client.LoadState(ToBytes(StoredState.substr(0, length))), Error) << length;
        EXPECT_EQ(client.HasFlags(0x8000), length >= services) << length;
    }
}

TEST(ClientState, KeepsOnlyAsManyCountersAsItCanRead) {
    Client client;
    for (int i = 0; i < 200; ++i)
        client.counters.CountEvent(UsageCounters::CounterList::Second, Text::FromUtf8(std::to_string(i)));
    // Saving has to stay within what loading accepts, or the second block would differ from the
    // first or the load would throw.
    const Bytes saved = client.SaveState();
    client.LoadState(saved);
    EXPECT_EQ(ToString(client.SaveState()), ToString(saved));
}

TEST(ClientState, LosesNoCountsWhenTheyCantBeSent) {
    class Counting : public WebResourceClient {
    public:
        Counting() { SetSession({.baseAddress = u"http://server/", .isLoggedIn = true}); }
    } client;
    std::vector<std::string> sent;
    bool isBroken = true;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        const std::string key = RequestAddress::CanonicalRequestUrl(Text::FromUtf8(message.address)).ToUtf8();
        sent.push_back(key.substr(key.find("counts=")).substr(0, key.substr(key.find("counts=")).find('&')));
        // Counts while the request is under way. A failure must add the unsent 1 to these 10,
        // which gives a=11 in the next request, and not overwrite either of them.
        if (isBroken) client.counters.CountEvent(UsageCounters::CounterList::First, u"a", 10);
        return isBroken ? ScriptedReply{"", "broken"} : ScriptedReply{"OK"};
    });
    client.counters.CountEvent(UsageCounters::CounterList::First, u"a");
    client.counters.CountEvent(UsageCounters::CounterList::First, u"b");
    EXPECT_THROW(client.counters.SendCounters(), IoError);
    isBroken = false;
    client.counters.SendCounters();
    // Finds nothing left to send after the success, so only two requests are expected.
    client.counters.SendCounters();
    EXPECT_EQ(sent, (std::vector<std::string>{"counts=a=1,b=1", "counts=a=11,b=1"}));
}

TEST(ClientState, RefusesAGameBlockThatLacksWhatItAnnounces) {
    const std::string whole = ToString(Client().SaveGameState());
    // The loop starts at 1, so it says nothing about an empty block.
    for (size_t length = 1; length < whole.size(); ++length)
        EXPECT_THROW(Client().LoadGameState(ToBytes(whole.substr(0, length))), Error) << length;
}

}  // namespace
}  // namespace vorel
