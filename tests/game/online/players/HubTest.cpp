/*
 * Plays the friend list through the screens of a running game, against a SmallServer whose store
 * the tests rewrite between steps. Input goes in through Choose and Enter, and results are read in
 * three places: the page on top, the queries client and the server's store. A change in the store
 * reaches the client when the list is opened again, so tests that add friends or letters reopen it
 * before they look. Offers of tokens appear later, over the field, once some frames have run.
 */
#include <gtest/gtest.h>

#include "engine/files/Files.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/saving/Saves.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/server/GameWebClient.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"

namespace game {
namespace {

constexpr int Own = SmallServer::FirstPlayer, Ann = 11, Ben = 12;
// Rows count from 0 on each page, which is why Field and Yes share a number.
constexpr int32_t Field = 0, Submit = 1, Yes = 0;

// Empty when another kind of screen is on top, so a test can also check that no page is shown, and
// a wrong screen fails a comparison instead of crashing.
std::optional<HubPage> GetPage() {
    const auto screen = std::dynamic_pointer_cast<PagedMainScreen>(PlayedGame::GetManager().GetTop());
    return screen ? std::optional(screen->GetPage()) : std::nullopt;
}

// One friend a line, with tabs between number, name, kind and minutes. In these tests minutes turn
// into points for kind 3, not for 1 or 2.
FriendLists Friends(const char* lines) {
    return FriendLists::Parse(ToBytes(lines));
}

// One long walk in which each step needs the state left by the one before: a name, a search, an
// accepted letter, the tokens and at last the removal.
TEST(Hub, LeadsFromANameToFriendsAndTheirTokens) {
    SmallServer server;
    server.Change([](auto& store) {
        // Ann's 90 minutes become the points checked below. Ben's five friends fill his list, so
        // the request to him must end on the Error page.
        store.players = {{Ann, {"Ann <i=x>", 90}}, {Ben, {"Ben", 0, {1, 2, 3, 4, 5}}}};
    });
    PlayedGame game({.settings = {{"SiteAddress", server.GetAddress()}}});
    game.EnterStage(0);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    ServerQueryClient& client = GameWebClient::Instance().queries;

    game.Open(client.CreateHubScreen());
    Choose(game, Submit);
    EXPECT_EQ(GetShownMessage(), u"Please enter a name.");
    Choose(game, 0);
    Choose(game, Field);
    // An ampersand also starts a parameter in a request, so the name has to be escaped on its way
    // to reach the store whole.
    Enter(game, "Zoe & Co");
    Choose(game, Submit);
    ASSERT_EQ(GetPage(), HubPage::Intro);
    EXPECT_EQ(server.GetStore().players[Own].name, "Zoe & Co");
    Choose(game, 0);
    ASSERT_EQ(GetPage(), HubPage::List);

    Choose(game, 0);  // a free slot
    Choose(game, Field);
    // The comma has to be ignored: "1,2" finds number 12, who is Ben.
    Enter(game, "1,2");
    Choose(game, Submit);
    ASSERT_EQ(GetPage(), HubPage::SearchResult);
    Choose(game, Yes);
    EXPECT_EQ(GetPage(), HubPage::Error) << "Ben has no room";

    game.GetManager().PushFieldScreen();
    server.Change([](auto& store) { store.players[Own].applicants = {Ann}; });
    Visit<PagedMainScreen>(game, HubPage::List);
    Choose(game, 4);
    ASSERT_EQ(GetPage(), HubPage::Pending);
    Choose(game, Yes);
    // Accepting brings up news of the friendship first, which the next choice closes; only then is
    // the list back.
    game.Frame(30);
    Choose(game, 0);
    ASSERT_EQ(GetPage(), HubPage::List);
    EXPECT_EQ(client.GetPoints(), 90);

    game.GetManager().PushFieldScreen();
    const int32_t tokens = game.GetContext().wallet.GetTokens();
    for (int prompt = 0; prompt < 2; ++prompt) {  // for the new friend, then for her minutes
        client.Update();
        game.Frame(30);
        // The limit of 40 taps makes a prompt that won't close fail the test instead of hanging
        // it.
        for (int taps = 0; taps < 40 && !game.Shows(ScreenId::Field); ++taps) game.Tap(SDLK_RETURN);
    }
    // 7 for welcoming Ann and 2 for her 90 points, of which any rest too small for a token isn't
    // paid out.
    EXPECT_EQ(game.GetContext().wallet.GetTokens(), tokens + 7 + 2);
    client.Update();
    EXPECT_FALSE(GetPage());

    Visit<PagedMainScreen>(game, HubPage::List);
    Choose(game, 0);
    Choose(game, Yes);
    ASSERT_EQ(GetPage(), HubPage::RemoveConfirm);
    Choose(game, Yes);
    // Removing a friend has to clear both sides, hers here and Ann's on the server.
    EXPECT_TRUE(client.GetLists().friends.empty());
    EXPECT_TRUE(server.GetStore().players[Ann].friends.empty());
}

/// A player with a name and a station, who has just looked at the list.
class PenFriends : public testing::Test {
protected:
    // The store is filled before the game starts, and own is read last, after the name is given
    // and the list opened. The tests use it as her key in the store.
    PenFriends() {
        server.Change([](auto& store) { store.players = {{Ann, {"Ann", 54}}, {Ben, {"Ben"}}}; });
        Start();
        GameWebClient::Instance().queries.SetUserKey(u"Zoe");
        GameWebClient::Instance().queries.TakeIntro();
        OpenList();
        own = GameWebClient::Instance().GetUserNumberValue();
    }

    // The old game ends before the next one opens the same home, so a second call acts as a
    // restart that knows only what was stored.
    void Start() {
        game.reset();
        game.emplace(
            PlayedGame::Options{.home = home.Path(), .settings = {{"SiteAddress", server.GetAddress()}}});
        game->EnterStage(0);
        SkipLessons(game->GetContext());
        CloseWindows(*game);
    }
    void OpenList() {
        game->GetManager().PushFieldScreen();
        Visit<PagedMainScreen>(*game, HubPage::List);
    }
    // A friendship stands in both records, so both are changed. Numbers without a record, such as
    // 21, get an empty one from the lookup.
    void Befriend(int number) {
        server.Change([=, this](auto& store) {
            store.players[own].friends.insert(number);
            store.players[number].friends.insert(own);
        });
        OpenList();
    }
    // Unlike Befriend this leaves the list closed; the client doesn't know of the letter until the
    // test opens it.
    void Write(int from, int to) {
        server.Change([=](auto& store) { store.players[to].applicants.insert(from); });
    }
    // Gives nullopt when the field stays on top, which means that nothing was offered.
    std::optional<HubPage> AwaitOffer() {
        game->GetManager().PushFieldScreen();
        game->Frame(30);
        return GetPage();
    }

    // Members are destroyed in reverse order: game must stay below server and home so that it ends
    // while both still exist.
    SmallServer server;
    const TemporaryFolder home;
    std::optional<PlayedGame> game;
    int own = 0;
};

TEST_F(PenFriends, BringTokensThatAreKeptOnceTheyAreCollected) {
    Befriend(Ann);
    // The welcome would come before the points and add its own tokens; without it the 54 points
    // are the one source, and they pay 1.
    GameWebClient::Instance().queries.suppressArrivalsPrompt = true;
    ASSERT_EQ(AwaitOffer(), HubPage::Points);
    const int32_t tokens = game->GetContext().wallet.GetTokens();
    Choose(*game, Yes);
    ASSERT_EQ(GetPage(), HubPage::PointsDone);

    // Nothing is saved by hand before this restart, so collecting must itself have stored the new
    // token and the lowered points.
    Start();
    EXPECT_EQ(game->GetContext().wallet.GetTokens(), tokens + 1);
    EXPECT_EQ(GameWebClient::Instance().queries.GetPoints(), 54 - ServerQueryClient::PointsPerToken)
        << "they count for the next one";
}

// Tokens and what they were paid for must be stored together or not at all, or a failed save would
// lose a reward or pay it twice.
TEST_F(PenFriends, BringTheirTokensAgainWhenThePurseCouldNotBeSaved) {
    Befriend(Ann);
    const int32_t tokens = game->GetContext().wallet.GetTokens();
    ASSERT_TRUE(game->GetContext().saves.SaveGameWithRetry());
    // Fails just the files with this part in their name; other writes still succeed, so the
    // profile alone could run ahead of the station.
    engine::SetFileFault([](std::string_view, const std::filesystem::path& file) {
        const bool isWholeSave = file.filename().string().find("unfinished-save") != std::string::npos;
        if (isWholeSave) throw engine::IoError("there is only room for the profile");
    });
    {
        ServerQueryClient& queries = GameWebClient::Instance().queries;
        queries.ExchangePoints();
        queries.WelcomeArrival(queries.GetArrivals().front().id);
        queries.SetUserKey(u"Zoe II");
    }
    GameWebClient::Instance().sync.Apply({.amount = SmallServer::DailyTokens, .time = SmallServer::Now});
    // In memory all has been paid: 1 for the points, 7 for the welcome and the daily tokens.
    EXPECT_EQ(game->GetContext().wallet.GetTokens(), tokens + 1 + 7 + SmallServer::DailyTokens);
    // The game ends while the fault still holds, so a save on its way out would fail as well.
    game.reset();
    engine::SetFileFault(nullptr);

    Start();
    const GameWebClient& client = GameWebClient::Instance();
    EXPECT_EQ(game->GetContext().wallet.GetTokens(), tokens);
    EXPECT_EQ(client.queries.GetPoints(), 54);
    EXPECT_EQ(client.queries.GetArrivals().size(), 1u);
    EXPECT_TRUE(client.sync.IsDue());
    EXPECT_EQ(client.queries.GetUserKey(), u"Zoe II") << "as the server knows her";
}

TEST_F(PenFriends, AreOfferedAgainAfterLaterOnlyWithSomethingNew) {
    Befriend(Ann);
    constexpr int32_t Later = 1;
    // The welcome comes before the points, and putting one off must not hide the other.
    for (const HubPage offer : {HubPage::Arrivals, HubPage::Points}) {
        ASSERT_EQ(AwaitOffer(), offer);
        Choose(*game, Later);
    }
    OpenList();
    EXPECT_EQ(AwaitOffer(), std::nullopt);

    // Added minutes make the points worth offering again, and a new friend does the same for the
    // welcome.
    server.Change([](auto& store) { store.players[Ann].minutes += 30; });
    OpenList();
    EXPECT_EQ(AwaitOffer(), HubPage::Points);
    Choose(*game, Later);
    Befriend(Ben);
    EXPECT_EQ(AwaitOffer(), HubPage::Arrivals);
}

TEST_F(PenFriends, StayFriendsWhenTheirLettersHaveCrossed) {
    constexpr int32_t LetterRow = 4, Decline = 1;
    Write(Ann, own);
    Write(own, Ann);
    OpenList();
    Choose(*game, LetterRow);
    // Accepting one of two crossed letters must also take the other away, or Ann would be left
    // with a request from her own friend.
    Choose(*game, Yes);
    EXPECT_TRUE(server.GetStore().players[Ann].friends.contains(own));
    EXPECT_TRUE(server.GetStore().players[Ann].applicants.empty());

    Write(Ben, own);
    OpenList();
    Choose(*game, LetterRow);
    server.Change([&](auto& store) {  // meanwhile he agrees to hers
        store.players[own].applicants.clear();
        store.players[own].friends.insert(Ben);
    });
    // The page still shows a letter that the server no longer has; declining it must not end the
    // friendship made meanwhile.
    Choose(*game, Decline);
    Choose(*game, Yes);
    EXPECT_TRUE(server.GetStore().players[own].friends.contains(Ben));
}

TEST_F(PenFriends, AreNeverMoreThanTheListHolds) {
    // Four friends leave one place for two letters: Ann takes it, and Ben must be refused although
    // his letter was already open.
    for (const int number : {21, 22, 23, 24}) Befriend(number);
    Write(Ann, own);
    Write(Ben, own);
    OpenList();
    Choose(*game, 4);
    Choose(*game, Yes);
    game->Frame(30);
    Choose(*game, Yes);  // the news that Ann is a friend
    ASSERT_EQ(GetPage(), HubPage::Pending);
    Choose(*game, Yes);
    EXPECT_EQ(GetPage(), HubPage::Error);
    EXPECT_EQ(server.GetStore().players[own].friends.size(), 5u);
}

TEST_F(PenFriends, CanBeTurnedDownWhenTheListIsFull) {
    // The fifth friend pushes the letter down from row 4, where the other tests find it.
    constexpr int32_t LetterRow = 5, Decline = 1;
    for (const int number : {21, 22, 23, 24, 25}) Befriend(number);
    Write(Ann, own);
    ServerQueryClient& client = GameWebClient::Instance().queries;
    client.Collect(Friends("11\tAnn\t1\t54"));  // as the menu does
    EXPECT_TRUE(client.HasNews());
    // Opening the list marks the letter as seen, so the same line collected again is no longer
    // news.
    OpenList();
    EXPECT_FALSE(client.HasNews());
    client.Collect(Friends("11\tAnn\t1\t54"));
    EXPECT_FALSE(client.HasNews()) << "the player has seen it";

    OpenList();
    Choose(*game, LetterRow);
    ASSERT_EQ(GetPage(), HubPage::Pending);
    Choose(*game, Decline);
    Choose(*game, Yes);
    EXPECT_EQ(GetPage(), HubPage::List);
    EXPECT_TRUE(server.GetStore().players[own].applicants.empty());
    EXPECT_EQ(server.GetStore().players[own].friends.size(), 5u);
}

TEST_F(PenFriends, AreNotLookedForAmongFriendsAndAtHome) {
    Befriend(Ann);
    const auto search = [&](int number) {
        Visit<PagedMainScreen>(*game, HubPage::Search);
        Choose(*game, Field);
        Enter(*game, std::to_string(number).c_str());
        Choose(*game, Submit);
    };
    search(Ann);
    // A friend's number leads to her record instead of a second request.
    EXPECT_EQ(GetPage(), HubPage::Record);
    search(own);
    EXPECT_EQ(GetShownMessage(), u"This is your own number.");

    search(Ben);
    Choose(*game, Yes);
    const std::vector<ServerQueryRecord>& invited = GameWebClient::Instance().queries.GetLists().invited;
    ASSERT_EQ(invited.size(), 1u) << "an answer is awaited";
    EXPECT_TRUE(invited[0].name.StartsWith(u"Ben"));
    search(Ben);
    EXPECT_EQ(GetPage(), HubPage::RequestSent) << "one letter is enough";
}

TEST(Hub, CountsEachMinuteOfAFriendOnceAlsoAfterARestart) {
    const TemporaryFolder home;
    {
        PlayedGame game({.home = home.Path()});
        game.GoToTitle();
        ServerQueryClient& client = GameWebClient::Instance().queries;
        client.SetUserKey(u"Zoe");
        client.Collect(Friends("1\tAnn\t3\t50\n2\tBen\t1\t999\n3\tCy\t2\t999"));
        EXPECT_EQ(client.GetPoints(), 50);
        // A lower count adds nothing but becomes the new base: 50 points stay, and after the
        // restart 59 - 30 = 29 more make 79.
        client.Collect(Friends("1\tAnn\t3\t30"));  // she has begun anew
        EXPECT_FALSE(client.HasNews());
    }
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();
    ServerQueryClient& client = GameWebClient::Instance().queries;
    client.Collect(Friends("1\tAnn\t3\t59"));
    EXPECT_EQ(client.GetExchangeUnits(), 1) << "79 points";
    EXPECT_EQ(client.GetArrivals().size(), 1u);

    // Two friends at the largest int32_t would overflow a plain sum; the tokens on offer must stop
    // at MostTokens.
    client.Collect(Friends("1\tAnn\t3\t2147483647\n4\tDi\t3\t2147483647"));
    EXPECT_EQ(client.GetExchangeUnits(), ServerQueryClient::MostTokens);
}

}  // namespace
}  // namespace game
