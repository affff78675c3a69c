/*
 * Walks through the online menu as a player does and checks what its rows lead to and when they
 * come and go. The fixture reaches the menu by key presses from the field. Rows are found by their
 * meaning, because their places change with the state of the account, and an empty list of rows
 * means that another screen is on top. A test opens a row, acts, returns with GoBackToMenu and
 * compares the rows with the server's store. Some tests make the server fail for a while or forget
 * the player.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Unlocks.h"
#include "game/online/OnlineMenuScreen.h"
#include "game/online/players/StationExchange.h"
#include "game/online/server/GameWebClient.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"

using vorel::Text;

namespace game {
namespace {

using Row = OnlineMenuScreen::Row;
constexpr int32_t Yes = 0, Ann = 11;

// Asks the screen on top at this moment. No menu there gives an empty list, which GoBackToMenu
// uses as its sign to go on tapping.
std::vector<Row> GetRows() {
    const auto menu = std::dynamic_pointer_cast<OnlineMenuScreen>(PlayedGame::GetManager().GetTop());
    return menu ? menu->GetRows() : std::vector<Row>();
}

// Turns the row into its present place: with PostOffice in front, opening it means choosing 0. A
// missing row fails here, but the calling test goes on.
void OpenRow(PlayedGame& game, Row row) {
    const std::vector<Row> rows = GetRows();
    const auto found = std::ranges::find(rows, row);
    ASSERT_NE(found, rows.end());
    Choose(game, static_cast<int32_t>(found - rows.begin()));
}

// Return closes a window and Escape leaves other screens. The limit of nine taps keeps a screen
// that will not close from holding the test for ever.
void GoBackToMenu(PlayedGame& game) {
    for (int taps = 0; taps < 9 && GetRows().empty(); ++taps) {
        game.Tap(game.Shows(ScreenId::Window) ? SDLK_RETURN : SDLK_ESCAPE);
        Settle(game);
    }
    ASSERT_FALSE(GetRows().empty());
}

class OnlineMenu : public testing::Test {
protected:
    /// By the menu's last tab, and the entry above the last one there.
    OnlineMenu() : game({.settings = {{"SiteAddress", server.GetAddress()}}}) {
        game.EnterStage(0);
        SkipLessons(game.GetContext());
        CloseWindows(game);
        // Two frames after each key let the menu react before the next one arrives.
        for (const SDL_Keycode key : {SDLK_m, SDLK_UP, SDLK_RIGHT, SDLK_UP, SDLK_UP, SDLK_RETURN}) {
            game.Tap(key);
            game.Frame(2);
        }
        Settle(game);
    }

    // Declared first, so that PATH is already changed when the game starts and programs can't be
    // found through it. The server comes before the game, whose settings need its address.
    const EnvironmentGuard noBrowser{"PATH", "/nowhere"};
    SmallServer server;
    PlayedGame game;
};

TEST(OnlineMenuEntry, IsOnlyThereWithAServer) {
    // Counts instead of only looking, so an entry that is listed twice would fail too. The group
    // is asked for anew at each call, since the server arrives in between.
    const auto hasEntry = [] {
        return std::ranges::count(GetCategoryGroup(static_cast<int>(MenuEntry::More)), MenuEntry::Online);
    };
    PlayedGame game;
    game.GoToTitle();
    EXPECT_EQ(hasEntry(), 0);
    const SmallServer server;
    const ServerVisit visit(server);
    EXPECT_EQ(hasEntry(), 1);
}

TEST_F(OnlineMenu, GivesTheDailyGiftOnceToAnAccountThatItMakes) {
    // A reference, so GetTokens later gives the present amount, while tokens keeps the one from
    // before.
    const Wallet& wallet = game.GetContext().wallet;
    const int32_t tokens = wallet.GetTokens();
    OpenRow(game, Row::Gift);
    EXPECT_EQ(wallet.GetTokens(), tokens + SmallServer::DailyTokens);
    GoBackToMenu(game);
    // The gift's row is gone once the gift has been taken, which leaves the post office in front.
    EXPECT_EQ(GetRows().front(), Row::PostOffice);
}

TEST_F(OnlineMenu, LeadsToThePostOfficeAndToBothRankingsOnceThePlayerHasAName) {
    const std::pair<Row, ScreenId> ways[] = {{Row::PostOffice, ScreenId::Hub},
                                             {Row::BestScore, ScreenId::SaveTransfer},
                                             {Row::MostMoney, ScreenId::SaveTransfer}};
    // Without a name, this row leads to the hub first. After the name has been typed in, the entry
    // at 1 goes on to the ranking that was asked for.
    OpenRow(game, Row::BestScore);
    ASSERT_TRUE(game.Shows(ScreenId::Hub)) << "others see there what the player is called";
    Choose(game, 0);
    Enter(game, "Zoe");
    Choose(game, 1);
    EXPECT_TRUE(game.Shows(ScreenId::SaveTransfer));
    GoBackToMenu(game);
    // With a name the detour is over, and the rows lead straight to their screens.
    for (const auto& [row, screen] : ways) {
        OpenRow(game, row);
        EXPECT_TRUE(game.Shows(screen)) << static_cast<int>(row);
        GoBackToMenu(game);
    }
}

TEST_F(OnlineMenu, OffersTheStationToOthersOnlyForAsLongAsThePlayerWantsThat) {
    const auto isPublic = [&] {
        // A copy, so that asking for a missing flag adds nothing to the server's store. The map is
        // sorted by number, so the last place is the player's only while that number is above
        // Ann's 11. Her station has no flag, so a mix-up would show.
        auto stations = server.GetStore().stations;  // the player's comes last
        return stations.empty() ? "" : stations.rbegin()->second["flag"];
    };
    OpenRow(game, Row::Exchange);
    // The player agrees here, but the request fails. That separates the agreement from its
    // success.
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.status = 503; });
    Choose(game, StationExchange::OfferCount);
    Choose(game, Yes);
    EXPECT_TRUE((GetShownMessage() + u"").StartsWith(u"The server can't be reached"));
    game.Tap(SDLK_RETURN);
    server.Watch(nullptr);
    // No second Yes is needed: the agreement outlasted the failed request, and the same row now
    // publishes the station.
    Choose(game, StationExchange::OfferCount);
    EXPECT_EQ(isPublic(), "1");
    EXPECT_EQ(GetShownMessage(), u"Others can find this station here now.");
    game.Tap(SDLK_RETURN);

    // Added only now, so the search before it had nothing to offer and ended in a message. From
    // here on, the screen has an offer in row 0.
    server.Change([](auto& store) {
        store.stations[Ann] = {{"town", "0"}, {"year", "0"}, {"name", "Halt"}, {"summary", "0,3,1,184300"}};
    });
    Choose(game, StationExchange::OfferCount);
    EXPECT_TRUE(game.Shows(ScreenId::StationExchange)) << "it asks once";
    const int requests = server.GetRequestCount();
    Choose(game, 0);
    // Return takes the answer that is chosen at first. The unchanged number of requests shows that
    // this is No and that nothing was sent.
    EXPECT_TRUE((GetShownMessage() + u"").StartsWith(u"Take over Halt?"));
    game.Tap(SDLK_RETURN);
    EXPECT_EQ(server.GetRequestCount(), requests) << "No is chosen at first";

    // The row after the search withdraws the station. Right moves from No to Yes before Return
    // confirms, and Settle is needed because these are single taps.
    Choose(game, StationExchange::OfferCount + 1);
    game.Tap(SDLK_RIGHT);
    game.Tap(SDLK_RETURN);
    Settle(game);
    EXPECT_EQ(isPublic(), "0");
    EXPECT_EQ(GetShownMessage(), u"Others no longer find this station here.");
}

TEST_F(OnlineMenu, ShowsTheTransferCodeUntilItIsWithdrawnOrUsed) {
    // Takes the greatest code in the store for the newest one, so it relies on the server giving
    // out codes in rising order. The row for issuing stays while a code is waiting, which is why
    // this can be called twice in a row.
    const auto issue = [&] {
        OpenRow(game, Row::Transfer);
        Choose(game, 0);
        Choose(game, Yes);
        GoBackToMenu(game);
        EXPECT_EQ(GetRows().back(), Row::TransferCode);
        return server.GetStore().movedGames.rbegin()->first;
    };
    const auto stateOf = [&](const std::string& code) { return server.GetStore().movedGames.at(code).state; };
    // Issuing the second code ends the first, so at most one of the player's codes is waiting.
    const std::string first = issue(), second = issue();
    EXPECT_EQ(stateOf(first), CodeState::None) << "nobody could withdraw it any more";
    EXPECT_EQ(stateOf(second), CodeState::Waiting);

    // A failed withdrawal must keep the row, or the second try below would not find it.
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.status = 503; });
    OpenRow(game, Row::TransferCode);
    Choose(game, Yes);
    EXPECT_TRUE((GetShownMessage() + u"").StartsWith(u"The server can't be reached"));
    GoBackToMenu(game);
    server.Watch(nullptr);
    OpenRow(game, Row::TransferCode);
    Choose(game, Yes);
    EXPECT_EQ(stateOf(second), CodeState::None);
    EXPECT_EQ(GetRows().back(), Row::Transfer);

    const std::string third = issue();
    // Changed behind the game's back, as if another device had entered the code. The game can
    // learn of it only by asking the server again.
    server.Change([&](auto& store) { store.movedGames.at(third).state = CodeState::Used; });
    const NoticePanel& panel = GameWebClient::Instance().noticePanel;
    // Lets running workers finish before each look at the panel. The panel is held by reference,
    // so a new state is seen here.
    EXPECT_TRUE(game.FrameUntil(
        [&] {
            PlayedGame::AwaitWorkers();
            return panel.state == CodeState::Used;
        },
        300));
    // Opening the row of a used code is enough: nothing is chosen or confirmed, and the row is
    // gone afterwards.
    OpenRow(game, Row::TransferCode);
    EXPECT_EQ(GetRows().back(), Row::Transfer);
}

TEST_F(OnlineMenu, MakesANewAccountWhenTheServerHasForgottenThePlayer) {
    const auto openPostOffice = [&] {
        OpenRow(game, Row::PostOffice);
        GoBackToMenu(game);
        return GameWebClient::Instance().GetUserNumberValue();
    };
    // Set before the first visit, so that the name can go along to the account and later to the
    // one that replaces it.
    GameWebClient::Instance().queries.SetUserKey(u"Zoe");
    const int former = openPostOffice();
    OpenRow(game, Row::Transfer);
    Choose(game, 0);
    Choose(game, Yes);
    GoBackToMenu(game);
    ASSERT_EQ(GetRows().back(), Row::TransferCode);

    // Forgets the player and the code together. Ann is put in afterwards, so a count of two below
    // means that the game opened exactly one new account and left hers alone.
    server.Change([&](auto& store) {
        store = {};
        store.players[former + 5] = {"Ann"};
    });
    const int present = openPostOffice();
    EXPECT_NE(present, former);
    const auto players = server.GetStore().players;
    EXPECT_EQ(players.size(), 2u) << "one each";
    EXPECT_EQ(players.at(present).name, "Zoe");
    EXPECT_EQ(players.at(former + 5).name, "Ann");
    EXPECT_TRUE(game.FrameUntil(
        [&] {
            PlayedGame::AwaitWorkers();
            return !GameWebClient::Instance().noticePanel.IsActive();
        },
        300))
        << "nor does the code count any more";
}

// No step here waits for an answer. Five frames and at most nine taps on Escape must be enough to
// reach the field again.
TEST_F(OnlineMenu, CanBeLeftWhileTheServerIsSilent) {
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
    Press(game, 0);
    game.Frame(5);
    for (int taps = 0; taps < 9 && !game.Shows(ScreenId::Field); ++taps) game.Tap(SDLK_ESCAPE);
    EXPECT_TRUE(game.Shows(ScreenId::Field));
}

}  // namespace
}  // namespace game
