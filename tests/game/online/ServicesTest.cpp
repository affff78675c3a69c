/*
 * Tries the game's online services one by one: plain messages for failures, logging, rankings,
 * error reports, the daily gift, cached pictures, languages, notices and text entry. Most tests
 * start their own server, pass its address to a game through With and open the screen in question.
 * They then compare what the screen, the profile or the wallet holds with the server's store.
 * Watchers spoil answers on the way, and tests about time move the clocks of server and game
 * together. Those that start the synced clock also stop it at the end.
 */
#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/online/BackgroundJobScreen.h"
#include "game/online/OnlineMenuScreen.h"
#include "game/online/TextEntryScreen.h"
#include "game/online/languages/LanguageScreen.h"
#include "game/online/notices/ServerNoticeScreen.h"
#include "game/online/notices/ServerSyncScreen.h"
#include "game/online/notices/ServerSyncService.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/players/RankingScreen.h"
#include "game/online/players/StationExchangeScreen.h"
#include "game/online/server/AccountIdStore.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ImageListCache.h"
#include "game/online/server/ReportUploader.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/SelectionListScreen.h"
#include "library/foundation/text/Base64Util.h"
#include "library/services/client/SyncedClock.h"
#include "library/storage/files/ResourcePack.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextMarkup.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"

using vorel::Text;

namespace game {
namespace {

// Hands over only the address, so the server must be declared before the game and outlive it.
PlayedGame::Options With(const SmallServer& server) {
    return {.settings = {{"SiteAddress", server.GetAddress()}}};
}

// Work that needs a worker goes through the job screen here as well. The unnamed namespace keeps
// this apart from the function of the same name in AccountsTest.cpp.
void OnWorker(PlayedGame& game, std::function<void()> work) {
    Visit<BackgroundJobScreen>(
        game, [work](BackgroundJobRecord&) { work(); }, nullptr);
}

TEST(Online, EndsInAPlainSentenceWithoutAServerOrWithABrokenOne) {
    // Chooses whatever the cursor stands on, the given number of times, so it follows the answer
    // that each screen suggests.
    const auto confirm = [](PlayedGame& game, int times) {
        while (times-- > 0)
            Choose(game, game.GetManager().GetTopScreen()->GetSettingById(RegionGroup::Cursor));
    };
    const std::function<void(PlayedGame&)> ways[] = {
        [&](PlayedGame& game) { Visit<SaveTransferScreen>(game), confirm(game, 2); },
        [&](PlayedGame& game) { Visit<CodeTransferScreen>(game), confirm(game, 2); },
        [&](PlayedGame& game) { Visit<RankingScreen>(game), confirm(game, 1); },
        [&](PlayedGame& game) { Visit<StationExchangeScreen>(game), confirm(game, 1); },
        [](PlayedGame& game) { Visit<StationExchangeScreen>(game, StationExchangeScreen::Mode::Ranking); },
        [](PlayedGame& game) { Visit<PagedMainScreen>(game, HubPage::List); },
        [](PlayedGame& game) { Visit<ServerSyncScreen>(game, ServerSyncScreen::Mode::Synchronise); },
    };
    PlayedGame game;
    game.EnterStage(0);
    // Runs the same ways twice with one game, first without a server and then with a broken one.
    // The title is pushed after each way, so that no screen is left for the next. The panel at the
    // end shows that no failed try left a code behind.
    const auto expectOfAll = [&](const Text& sentence) {
        GameWebClient::Instance().queries.TakeIntro();
        for (const auto& way : ways) {
            SCOPED_TRACE(&way - ways);
            way(game);
            EXPECT_TRUE((GetShownMessage() + u"").StartsWith(sentence)) << GetShownMessage();
            game.GetManager().PushTitleScreen();
            game.Frame(2);
        }
        EXPECT_FALSE(GameWebClient::Instance().noticePanel.IsActive());
    };
    expectOfAll(u"This needs a server");

    SmallServer server;
    const ServerVisit visit(server);
    // Only the body is replaced, with a bit of HTML, and the status stays as it is. The game must
    // therefore notice from the content that the answer is unusable.
    server.Watch([](const GameRequest&, HttpAnswer& answer) {
        answer.body = {'<', 'h', '1', '>', '5', '0', '3'};
    });
    expectOfAll(u"The server can't be reached");
    EXPECT_FALSE(game.HasCrashed());
}

TEST(Online, LogsNeitherTheAccountNorACode) {
    SmallServer server;
    PlayedGame game(With(server));
    game.GoToTitle();
    vorel::GameConfig::LoggingEnabled = true;
    // Puts the word into the answers too, except for the login, which has to work. Account, code
    // and answer all contain "secret", so a single search of the log covers them.
    server.Watch([](const GameRequest& request, HttpAnswer& answer) {
        const std::string echo = "OK\nsecret";
        if (!request.path.ends_with("login")) answer.body = {echo.begin(), echo.end()};
    });

    testing::internal::CaptureStderr();
    AccountIdStore::SetAccountId(u"secret-account");
    Visit<ServerSyncScreen>(game, ServerSyncScreen::Mode::Synchronise, Text(u"secret-code"));
    // Makes the game believe that a code is waiting, so that whatever the menu does about it falls
    // into the captured log as well.
    NoticePanel& panel = GameWebClient::Instance().noticePanel;
    panel.state = CodeState::Waiting;
    panel.code = u"secret-code";
    Visit<OnlineMenuScreen>(game);
    AccountIdStore::SetAccountId(u"");
    const std::string log = testing::internal::GetCapturedStderr();
    // Without this check, an empty log would pass the next one.
    EXPECT_NE(log.find("sync/exchange"), log.npos) << "it is the log of these requests";
    EXPECT_EQ(log.find("secret"), log.npos) << log;
}

TEST(Ranking, ShowsTheScoreAmongTheOthersAndHowItHasMoved) {
    SmallServer server;
    // Scores fall from 2000 to 100 in steps of 100. The thirteen from 2000 down to 800 beat 750,
    // which puts the player in place 14.
    server.Change([](auto& store) {
        for (int i = 0; i < 20; ++i) {
            store.players[1 + i].name = "Rival, the " + std::to_string(i);
            store.boards[0][1 + i] = 2000 - 100 * i;
        }
    });
    PlayedGame game(With(server));
    game.GoToTitle();
    const Profile& profile = game.GetContext().profile;
    profile[ProfileLong::BestScore] = 750;
    // Stands for an earlier visit: from 17 to 14 is a gain of 3. The recent rank is left unset, so
    // there is nothing to compare and its change is 0.
    profile[ProfileLong::AllTimeRank] = 17;

    const auto screen = Visit<RankingScreen>(game);
    EXPECT_EQ(profile[ProfileLong::ServerBestScore], 750);
    EXPECT_EQ(profile[ProfileLong::RecentRank], 14);
    EXPECT_EQ(screen->GetRankChange(RankingMode::Recent), 0) << "it had none before";
    EXPECT_EQ(screen->GetRankChange(RankingMode::AllTime), 3);

    Choose(game, 0);
    // Pages count from 0. Place 14 is at index 1 of page 1, which fits twelve rows to a page: 12 +
    // 1 + 1 = 14. The 21 players fill two pages, so the second tap must leave page 1 in place.
    for (int turns = 0; turns < 2; ++turns) {  // the second finds no page
        game.Tap(SDLK_DOWN);
        Settle(game);
    }
    ASSERT_TRUE(screen->GetPage());
    EXPECT_EQ(screen->GetPage()->number, 1);
    EXPECT_EQ(screen->GetPage()->rows.at(1).value, 750);

    // Switching starts again at the first page. The button then offers the way back, so the
    // command for the recent ranking must now be found.
    game.Click(game.PlaceOfCommand(CommandLabel::AllTime));
    Settle(game);
    EXPECT_EQ(screen->GetPage()->number, 0);
    EXPECT_NO_THROW(game.PlaceOfCommand(CommandLabel::Recent));
}

TEST(Ranking, RemembersTheRankOnEachBoard) {
    SmallServer server;
    // The rival is on the score board only, so the player is second there and first for money.
    // With one memory for both boards, going from score to money would show a change of 1 instead
    // of 0.
    server.Change([](auto& store) { store.boards[0][1] = 2000; });
    PlayedGame game(With(server));
    game.GoToTitle();
    const Profile& profile = game.GetContext().profile;
    profile[ProfileLong::BestScore] = profile[ProfileLong::MoneyRecord] = 750;
    using Board = RankingScreen::Board;
    for (const Board board : {Board::Score, Board::Money, Board::Score})
        EXPECT_EQ(Visit<RankingScreen>(game, board)->GetRankChange(RankingMode::Recent), 0);
}

TEST(Ranking, HasOneRowForEachPlayer) {
    SmallServer server;
    PlayedGame game(With(server));
    game.GoToTitle();
    GameWebClient::Instance().queries.SetUserKey(u"Zoe");
    const auto rank = [&](int64_t score) {
        game.GetContext().profile[ProfileLong::BestScore] = score;
        return Visit<RankingScreen>(game);
    };
    // Puts the player on the board with 500. The later 750 must replace this row and not add a
    // second one.
    rank(500);
    server.Change([](auto& store) {
        store.players[1].name = "Ann";
        store.boards[0][1] = 750;
    });
    // Equal scores share a place: both Ann and Zoe have 750, so both are first.
    const auto screen = rank(750);
    EXPECT_EQ(game.GetContext().profile[ProfileLong::AllTimeRank], 1) << "level with Ann";
    Choose(game, 0);
    ASSERT_TRUE(screen->GetPage());
    Text rows = u"";
    // Builds one string from the rows, so a single comparison checks their number, order, ranks
    // and the own mark. The marker behind the names is turned into a space to keep the expected
    // text readable.
    for (const RankingPage::Row& row : screen->GetPage()->rows)
        rows += vorel::BoxedInt::ToText(row.rank) + row.name + Text(row.isOwn ? u"(own) " : u"");
    EXPECT_EQ(rows.Replace(vorel::TextMarkup::Untranslated, u" "), u"1Ann 1Zoe (own) ");
}

TEST(Reports, ArriveAtOnceOrWithTheNextStart) {
    SmallServer server;
    const TemporaryFolder home;
    PlayedGame::Options options = With(server);
    // Kept outside the games, because a report that could not be sent must survive until the next
    // start.
    options.home = home.Path();
    {
        PlayedGame game(options);
        game.GoToTitle();
        // The ampersand and the percent sign would be damaged by careless encoding, so the text is
        // compared exactly.
        GameApp::SendReportText(u"Doors & windows 100%");
        Settle(game);
        ASSERT_EQ(server.GetStore().reports.size(), 1u);
        EXPECT_TRUE(server.GetStore().reports[0].ends_with("Doors & windows 100%"));

        // The server now answers with a failure, so the game must keep this report. The block ends
        // afterwards, and the game with it.
        server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.status = 503; });
        GameApp::SendReportText(u"Later");
        Settle(game);
    }
    server.Watch(nullptr);
    // Clears what has arrived so far, so that the count below covers only what the next starts
    // send.
    server.Change([](auto& store) { store.reports.clear(); });
    // Each game is a temporary and ends before the next one starts. Two starts and a single report
    // mean that one delivered it and the other did not repeat it.
    for (int starts = 0; starts < 2; ++starts) PlayedGame(options).GoToTitle();
    ASSERT_EQ(server.GetStore().reports.size(), 1u);
    EXPECT_TRUE(server.GetStore().reports[0].ends_with("Later"));
}

TEST(DailyGift, ComesOnceADayAndNeverTwice) {
    const EnvironmentGuard noBrowser("PATH", "/nowhere");
    SmallServer server;
    PlayedGame game(With(server));
    game.EnterStage(0);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    const Wallet& wallet = game.GetContext().wallet;
    // The requests of the start are already counted, so the comparison below sees only what the
    // screen sends.
    const int32_t tokens = wallet.GetTokens(), requests = server.GetRequestCount();
    ServerSyncClient& sync = GameWebClient::Instance().sync;

    // Registering needs an account and must not ask the server without one, as the unchanged count
    // shows.
    Visit<ServerSyncScreen>(game, ServerSyncScreen::Mode::Register);
    EXPECT_EQ(server.GetRequestCount(), requests) << "there is no account";
    OnWorker(game, [] { EXPECT_FALSE(ServerSyncService::Sync()) << "nor a host"; });

    AccountIdStore::SetAccountId(u"account-7");
    Visit<ServerSyncScreen>(game, ServerSyncScreen::Mode::Register);
    AccountIdStore::SetAccountId(u"");
    EXPECT_TRUE(game.Shows(ScreenId::Window));
    EXPECT_EQ(wallet.GetTokens(), tokens + SmallServer::DailyTokens);

    // Saves the state, resets it and loads it back. The gift must still count as taken, or a
    // restart would bring a second one on the same day.
    const vorel::Bytes stored = sync.SaveProfileBlock();
    sync.Start();
    sync.LoadProfileBlock(stored);
    EXPECT_FALSE(sync.IsDue());
    Visit<ServerSyncScreen>(game, ServerSyncScreen::Mode::Synchronise, Text(u"1"));
    EXPECT_EQ(wallet.GetTokens(), tokens + SmallServer::DailyTokens);

    // After a reset, the last answer is made to be one day old, which is enough for the next gift
    // to be due.
    sync.Start();
    sync.Apply({.time = SmallServer::Now - MillisecondsPerDay});
    EXPECT_TRUE(sync.IsDue());
}

TEST(DailyGift, IsThereWheneverItIsDue) {
    // Read by the server through its lambda while the test moves it on, hence atomic. It is
    // declared before the server so that it outlives it.
    std::atomic<int64_t> now = SmallServer::Now;  // midnight UTC
    SmallServer server(0, [&] { return now.load(); });
    PlayedGame game(With(server));
    game.EnterStage(0);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    AccountIdStore::SetAccountId(u"account-7");
    const int32_t tokens = game.GetContext().wallet.GetTokens();
    int gifts = 0;
    for (int hour = 0; hour < 48; ++hour, now += MillisecondsPerHour) {
        // Sets the game's clock to the server's hour, so that both judge the same moment.
        vorel::SyncedClock::Start(now, 10);
        if (!GameWebClient::Instance().sync.IsDue()) continue;
        Visit<ServerSyncScreen>(game);
        CloseWindows(game);
        // Whenever the game thinks that a gift is due, the server has to agree and add exactly one
        // more amount.
        EXPECT_EQ(game.GetContext().wallet.GetTokens(), tokens + SmallServer::DailyTokens * ++gifts) << hour;
    }
    // The first gift comes at hour 0. Two more within 48 hours mean that the gift's day begins at
    // some hour between two UTC midnights; a change at midnight itself would give only two, at
    // hours 0 and 24.
    EXPECT_EQ(gifts, 3);
    vorel::SyncedClock::Stop();
    AccountIdStore::SetAccountId(u"");
}

/// What comes when the server's clock shows this.
int32_t CountTokensAt(PlayedGame& game, int64_t time) {
    // Leaves the synced clock running, so the calling test has to stop it. When nothing is due, no
    // screen is opened and the difference is 0.
    vorel::SyncedClock::Start(time, 10);
    const int32_t before = game.GetContext().wallet.GetTokens();
    if (GameWebClient::Instance().sync.IsDue()) Visit<ServerSyncScreen>(game);
    CloseWindows(game);
    return game.GetContext().wallet.GetTokens() - before;
}

TEST(DailyGift, ComesAgainAfterTheServersClockWasAhead) {
    // Begins 3650 days ahead and takes a gift there. If the game waited for a later day than the
    // last one, nothing would come for about ten years after the clock is put right.
    std::atomic<int64_t> now = SmallServer::Now + 3650 * MillisecondsPerDay;
    SmallServer server(0, [&] { return now.load(); });
    PlayedGame game(With(server));
    game.EnterStage(0);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    EXPECT_EQ(CountTokensAt(game, now), SmallServer::DailyTokens);
    now = SmallServer::Now;
    // The first look on each day brings the gift and the second brings nothing, so going back in
    // time does not open the way to more than one a day.
    for (int day = 0; day < 3; ++day, now += MillisecondsPerDay) {
        EXPECT_EQ(CountTokensAt(game, now), SmallServer::DailyTokens) << day;
        EXPECT_EQ(CountTokensAt(game, now), 0) << day;
    }
    vorel::SyncedClock::Stop();
}

TEST(DailyGift, IsRefusedWhenItIsNone) {
    constexpr int32_t AmountPlace = 4;
    SmallServer server;
    PlayedGame game(With(server));
    game.EnterStage(0);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    // Gives the wallet something to lose, so that a negative gift would show.
    game.GetContext().wallet.AddTokens(50);
    for (const int32_t amount : {-1000, 1'000'000'000}) {
        server.Watch([=](const GameRequest& request, HttpAnswer& answer) {
            if (!request.path.ends_with("exchange")) return;
            const std::string reply(answer.body.begin(), answer.body.end());
            // The gift is the last field of the reply, after the final tab. Without a tab, npos +
            // 1 wraps round to 0 and the whole reply is taken.
            const size_t start = reply.rfind('\t') + 1;
            const vorel::Bytes gift = vorel::Base64Util::Decode(Text::FromUtf8(reply.substr(start)));
            // Writes the amount into bytes 4 to 7, the highest first, with shifts of 24, 16, 8 and
            // 0. For -1000 these are FF, FF, FC and 18.
            for (int32_t byte = 0; byte < 4; ++byte)
                gift[AmountPlace + byte] = static_cast<uint8_t>(amount >> (24 - 8 * byte));
            const std::string spoilt = reply.substr(0, start) + vorel::Base64Util::Encode(gift).ToUtf8();
            answer.body = {spoilt.begin(), spoilt.end()};
        });
        EXPECT_EQ(CountTokensAt(game, SmallServer::Now), 0) << amount;
    }
    server.Watch(nullptr);
    // A refused gift must not use up the day: the same moment still brings the proper amount.
    EXPECT_EQ(CountTokensAt(game, SmallServer::Now), SmallServer::DailyTokens) << "it is still due";
    vorel::SyncedClock::Stop();
}

TEST(ImageListCache, ServesWhatHasComeWhenTheServerFailsAndWritesOnlyPlainNames) {
    SmallServer server;
    PlayedGame game(With(server));
    game.GoToTitle();
    // Puts the list on the server and reads it with a new cache object, so whatever survives from
    // one call to the next lies outside the object. In "a.png#1#2#first" the texts after the
    // picture are 1, 2 and first, so index 2 gives the last one. Null means that the cache is not
    // ready.
    const auto load = [&](const char* list) {
        server.Change([&](auto& store) { store.files["list"] = list; });
        ImageListCache cache;
        OnWorker(game, [&] { cache.Load(); });
        return cache.IsReady() ? cache.GetEntries().at(0).texts[2] : nullptr;
    };
    EXPECT_EQ(load("a.png#1#2#first"), nullptr) << "its picture is missing";
    const vorel::Bytes picture = vorel::ResourcePack::OpenShipped(u"hub.pack").ReadBytes(u"token.png");
    server.Change([&](auto& store) { store.files["a.png"] = ToString(picture); });
    EXPECT_EQ(load("a.png#1#2#first"), u"first");

    // Removes the picture, while load puts the list back. The new list can therefore only work
    // with the picture that was fetched before.
    server.Change([](auto& store) { store.files.clear(); });
    EXPECT_EQ(load("a.png#1#2#second"), u"second");
    // A name that leads out of the folder makes the new list unusable, and the one before it is
    // served instead.
    EXPECT_EQ(load("../a.png#1#2#third"), u"second");
}

TEST(LanguageScreen, ClosesWhenThePlayerGoesBackAndOffersItsListAgainAfterAFailedDownload) {
    SmallServer server;
    PlayedGame game(With(server));
    game.GoToTitle();
    const auto showsList = [&] {
        return game.GetManager().GetTop()->GetId() == vorel::SelectionListScreen::Id;
    };
    // Handed to the screen as its callback for a chosen language, so a call after going back or
    // after a failure makes the test fail.
    const auto never = [] { ADD_FAILURE() << "no language was chosen"; };
    Visit<LanguageScreen>(game, never);
    ASSERT_TRUE(showsList());
    game.Tap(SDLK_ESCAPE);
    Settle(game);
    ASSERT_TRUE(game.Shows(ScreenId::Title));

    // The first address is of a kind that the game must not open, and its message names http. The
    // second is allowed but has no file behind it, so the message speaks of the server.
    for (const Text& source : {Text(u"file:///etc/passwd"), server.GetAddress() + u"gone.csv"}) {
        Visit<LanguageScreen>(game, never, source);
        game.Tap(SDLK_RETURN);
        Settle(game);
        Enter(game, "");
        EXPECT_TRUE(
            (GetShownMessage() + u"").Contains(source.StartsWith(u"file") ? Text(u"http") : Text(u"server")));
        // Closing the message must lead back to the list and not out of the screen.
        Choose(game, 0);
        EXPECT_TRUE(showsList());
        game.Tap(SDLK_ESCAPE);
        Settle(game);
    }
}

TEST(ServerNoticeScreen, ClosesWithoutANoticeAndElseOnlyOnceThatIsRead) {
    PlayedGame game;
    game.GoToTitle();
    Visit<ServerNoticeScreen>(game);
    EXPECT_TRUE(game.Shows(ScreenId::Title));

    // With one notice on the board, the first Return comes at once and must not close the screen.
    // Only the Return after forty more frames does.
    Visit<ServerNoticeScreen>(game, vorel::PromotionBoard::Items{vorel::MakeRef<vorel::PromotionItem>()});
    game.Tap(SDLK_RETURN);
    game.Frame(40);
    EXPECT_TRUE(game.Shows(ScreenId::ServerNotice));
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(game.Shows(ScreenId::Title));
}

TEST(TextEntryScreen, KeepsItsFirstTextWhenThePlayerCancels) {
    PlayedGame game;
    game.GoToTitle();
    // The returned reference keeps the screen alive after it has closed, so its text can still be
    // read.
    const auto cancelled = Visit<TextEntryScreen>(game, 0, Text(u"Name"), Text(u"Old"), 10);
    game.Tap(SDLK_ESCAPE);
    Settle(game);
    EXPECT_EQ(cancelled->GetText(), u"Old");

    const auto entered = Visit<TextEntryScreen>(game, 0, Text(u"Name"), Text(u"Old"), 10);
    // Typing goes on behind the text that is already there: "Old" and "er" give "Older".
    Enter(game, "er");
    EXPECT_TRUE(entered->WasEntered() && entered->GetText().StartsWith(u"Older"));
    EXPECT_TRUE(game.Shows(ScreenId::Title));
}

TEST(ErrorReport, RunsFramesUntilItsScreenIsClosed) {
    PlayedGame game;
    game.GoToTitle();
    Text report;
    int frames = 0;
    // The address of frames serves as the key under which the listener is removed again. The
    // listener uses locals of this test, so it must be gone before they are.
    GameApp::Instance().AddFrameListener(&frames, [&] {
        const auto screen = std::dynamic_pointer_cast<SaveTransferScreen>(game.GetManager().GetTop());
        // Frames count only while the error screen is on top, because the first condition skips
        // the increment. The screen closes at the fifth, which shows that frames go on while the
        // error is displayed.
        if (!screen || ++frames < 5) return;
        // Read before closing. Closing is what lets ShowFatalError come to its end, so without it
        // the test would not get past this point.
        report = screen->GetErrorReport();
        screen->CloseChildWindow();
    });
    GameApp::Instance().RunInFrame([] {
        SaveTransferScreen::ShowFatalError(std::make_exception_ptr(vorel::IoError("the disk is gone")));
    });
    game.Frame();
    GameApp::Instance().RemoveFrameListener(&frames);
    // The report has to end with the exception's type and message, so that a reader learns what
    // went wrong.
    EXPECT_TRUE((report + u"").EndsWith(u"IoError: the disk is gone,-1")) << report;
}

}  // namespace
}  // namespace game
