/*
 * Spoils the server's answers in many ways while the game asks for something, and checks that the
 * player gets a plain sentence and keeps the saves. A table of questions splits each one into a
 * preparation with a working server and the step that sends the request. Between the two, a test
 * installs the fault. Ask then waits until the request has arrived, and GoBack removes the fault
 * and returns to the title, where the next preparation begins. The fixture first saves a game, so
 * that there are files to compare.
 */
#include <gtest/gtest.h>

#include "engine/program/Clock.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/online/languages/LanguageScreen.h"
#include "game/online/notices/ServerSyncScreen.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/players/RankingScreen.h"
#include "game/online/players/StationExchangeScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "library/text/languages/TextResources.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"
#include "tests/server/ServerFault.h"

using vorel::Text;

namespace game {
namespace {

// Saved with the game by the fixture and looked for again after the program has ended in the
// middle of a request.
constexpr int32_t Yes = 0, Points = 7;
constexpr int OneRequestMs = 61'000;  // after that, the game waits no longer

/// Something that players ask of the server.
struct Question {
    // Goes into the trace, so a failure inside the loops tells which question it belongs to.
    const char* name;
    std::function<void()> prepare;  // while all is well
    std::function<void()> ask;
};

// Does not settle the game afterwards, so the caller gets control back while the request may still
// be under way.
void ConfirmTyped(PlayedGame& game, const char* text) {
    game.Type(text);
    game.Frame(2);
    game.Tap(SDLK_RETURN);
}

// The questions keep references to the game and the server, so both must outlive the list. Nothing
// is asked while the list is built.
std::vector<Question> ListQuestions(PlayedGame& game, const SmallServer& server) {
    // A local of this function, unlike the game. The questions that use it therefore copy it with
    // [=]; a reference to it would dangle once the list is returned.
    const auto open = [&game](const vorel::Ref<ScreenBase>& screen) { game.Open(screen); };
    const auto nothing = [] {};
    // The order counts: one test runs the endless fault on the first question only, and the other
    // picks index 3, entering a code, to end the program with.
    return {
        {"send the saves",
         [&] { Visit<SaveTransferScreen>(game), Choose(game, 0); },
         [&] { Press(game, Yes); }},
        {"fetch saves",
         [&] { Visit<SaveTransferScreen>(game), Choose(game, 1); },
         [&] { ConfirmTyped(game, ""); }},
        {"issue a code",
         [&] { Visit<CodeTransferScreen>(game), Choose(game, 0); },
         [&] { Press(game, Yes); }},
        {"enter a code",
         [&] { Visit<CodeTransferScreen>(game), Choose(game, 1); },
         [&] { ConfirmTyped(game, "470012345678"); }},
        {"look for stations",
         [&] { Visit<StationExchangeScreen>(game); },
         [&] { Press(game, StationExchange::OfferCount); }},
        {"take a station over",
         [&] {
             // Offers take the rows from 0 to OfferCount - 1, and the row after them looks for
             // stations. Row 0 is then Ann's, the only station that the fixture puts on the
             // server.
             Visit<StationExchangeScreen>(game), Choose(game, StationExchange::OfferCount);
             Choose(game, 0);
         },
         [&] { Press(game, Yes); }},
        {"rank the stations",
         nothing,
         [=] { open(vorel::MakeRef<StationExchangeScreen>(StationExchangeScreen::Mode::Ranking)); }},
        {"send the score", nothing, [=] { open(vorel::MakeRef<RankingScreen>()); }},
        {"see the ranking", [&] { Visit<RankingScreen>(game); }, [&] { Press(game, 0); }},
        {"list the friends", nothing, [=] { open(vorel::MakeRef<PagedMainScreen>(HubPage::List)); }},
        {"look for a friend",
         [&] {
             // Searches for 11, the number under which the fixture has stored Ann.
             Visit<PagedMainScreen>(game, HubPage::Search), Choose(game, 0);
             Enter(game, "11");
         },
         [&] { Press(game, 1); }},
        {"get the daily gift",
         nothing,
         [=] { open(vorel::MakeRef<ServerSyncScreen>(ServerSyncScreen::Mode::Synchronise, Text(u"1"))); }},
        {"fetch a language",
         [&] {
             // Points at the small language file that the fixture has put on the server, so only
             // the fault can spoil the download.
             Visit<LanguageScreen>(game, nullptr, server.GetAddress() + u"xx.csv");
             game.Tap(SDLK_RETURN);
             Settle(game);
         },
         [&] { ConfirmTyped(game, ""); }},
    };
}

/// A game with a station of its own, among others who have some too.
class Faults : public testing::Test {
protected:
    Faults() {
        server.Change([](auto& store) {
            store.players[11] = {"Ann", 90};
            store.uploads["now"] = {"", "save0", "save"};
            store.files["xx.csv"] = "@display,Test\n@code,xx\n";
        });
        game.emplace(PlayedGame::Options{
            .home = home.Path(),
            .settings = {{"SiteAddress", server.GetAddress()}, {"DevelopmentMode", true}}});
        game->EnterStage(0);
        SkipLessons(game->GetContext());
        CloseWindows(*game);
        // Both values are set before the save below, so that they are part of the file.
        game->GetContext().game[GameInt::Points] = Points;
        game->GetContext().profile[ProfileLong::BestScore] = 750;
        GameWebClient::Instance().queries.SetUserKey(u"Zoe");
        GameWebClient::Instance().queries.TakeIntro();
        EXPECT_TRUE(game->GetContext().saves.SaveGameWithRetry());
        server.Change([](auto& store) {
            store.stations[11] = {
                {"town", "0"}, {"year", "0"}, {"name", "Halt"}, {"summary", "0,3,1,184300"}, {"file", ""}};
        });
        GoBack();
    }

    // Puts the server right before it leaves, so that nothing on the way to the title meets the
    // fault. A failed ASSERT leaves only this function; the calling test goes on.
    void GoBack() {
        server.Watch(nullptr);
        game->GetManager().PushTitleScreen();
        game->Frame(3);
        Settle(*game);
        ASSERT_TRUE(game->Shows(ScreenId::Title));
        ASSERT_FALSE(game->HasCrashed());
    }

    /// Until the server has the question.
    void Ask(const Question& question) {
        // Counted before asking, since the request may arrive at once. A count taken afterwards
        // would already include it, and the wait would never see a rise.
        const int before = server.GetRequestCount();
        question.ask();
        ASSERT_TRUE(game->FrameUntil([&] { return server.GetRequestCount() > before; }, 20'000));
    }

    SmallServer server;
    const TemporaryFolder home;
    std::optional<PlayedGame> game;
};

TEST_F(Faults, EndInAPlainSentenceAndChangeNoFile) {
    const std::vector<Question> questions = ListQuestions(*game, server);
    for (const Question& question : questions) {
        for (const ServerFault& fault : ServerFaults) {
            if (fault.name == "endless" && &question != &questions.front()) continue;  // it takes seconds
            SCOPED_TRACE(std::string(question.name) + ", " + std::string(fault.name));
            question.prepare();
            // Read after the preparation, so that what the preparation writes does not count as a
            // change.
            const std::vector<std::string> saves = ReadAllSaves();
            const Text language = vorel::TextResources::GetRequestedLanguageCode();

            // Installed only now, because the preparation needs good answers. The watcher refers
            // to the loop's fault, and GoBack takes it away before the next round.
            server.Watch([&](const GameRequest&, HttpAnswer& answer) { fault.spoil(answer); });
            Ask(question);
            // Turns milliseconds into nanoseconds: 61'000 times 1'000'000 is 61 seconds. The LL
            // matters, because the product of 61'000'000'000 does not fit into 32 bits.
            if (fault.name == "silent") engine::Clock::Wait(OneRequestMs * 1'000'000LL);
            Settle(*game);
            const Text message = GetShownMessage() + u"";
            EXPECT_TRUE(message.StartsWith(u"The server can't be reached, or its answer can't be read.") ||
                        message == u"There is no language file at this address.")
                << message;
            // Compared inside EXPECT_TRUE, because EXPECT_EQ would print the contents of the saves
            // when they differ.
            EXPECT_TRUE(ReadAllSaves() == saves);
            EXPECT_EQ(vorel::TextResources::GetRequestedLanguageCode(), language);
            GoBack();
        }
    }
}

TEST_F(Faults, AreNoReasonToStayWhileTheServerIsSilent) {
    const std::vector<Question> questions = ListQuestions(*game, server);
    for (const Question& question : questions) {
        SCOPED_TRACE(question.name);
        question.prepare();
        // No answer comes and the clock is not moved on, so it must be Escape that ends the
        // waiting and not the time limit.
        server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
        Ask(question);
        game->Tap(SDLK_ESCAPE);
        EXPECT_FALSE(IsWaitingForServer());
        GoBack();
    }

    // Entering a code is the question at index 3. Ending the program while it is open must leave
    // the player's own game as it was.
    questions[3].prepare();
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
    Ask(questions[3]);
    game.reset();  // the program ends meanwhile
    // Starts from the same home folder but without a server address, so the 7 points can only come
    // from the saved file.
    game.emplace(PlayedGame::Options{.home = home.Path()});
    game->GoToTitle();
    EXPECT_EQ(game->GetContext().saves.Continue(), LoadResult::Loaded);
    EXPECT_EQ(game->GetContext().game[GameInt::Points], Points);
}

}  // namespace
}  // namespace game
