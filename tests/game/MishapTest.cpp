/*
 * Brings a running game into awkward states and checks that play goes on and that nothing saved is
 * lost. The tests steer by keys like a player but also change the state directly through the
 * global context, which belongs to the game alive at that moment. Those that end the program keep
 * one TemporaryFolder and run two games on it in turn, the first in an inner block so that it is
 * destroyed before the second starts.
 */
#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/hud/MonthReport.h"
#include "game/map/GridMap.h"
#include "game/screens/views/RegionType.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/windows/GameWindow.h"
#include "game/windows/menus/HelpPagesWindow.h"
#include "game/windows/menus/PlayMenuWindow.h"
#include "game/windows/menus/SettingsWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/trains/FormationListWindow.h"
#include "tests/FaultyDisk.h"
#include "tests/game/ContentWithout.h"
#include "tests/game/Players.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::MakeRef;

GameContext& Context() {
    return PlayedGame::GetContext();
}

// Lessons and opening windows are out of the way afterwards, so the next key reaches what the test
// itself has opened.
void EnterQuietStation(PlayedGame& game) {
    game.EnterStage(FirstStage);
    SkipLessons(Context());
    CloseWindows(game);
}

TEST(Year, PassesWithEveryWindowThatOpensByItself) {
    constexpr int StepsPerFrame = 200;
    PlayedGame game;
    game.EnterStage(FirstStage);
    GiveRiches(Context());
    for (int i = 0; i < 3; ++i) BuildAtOnce(Context(), BunTrolley);

    // Exactly the missing points, so that a level-up falls due during the year.
    Context().levels.AddLevelPoints(Context().levels.PointsToNextLevel(), {});

    const MonthReport& report = game.GetManager().GetFieldScreen().monthReport;
    std::set<WindowKind> seen;
    // The new year alone is not enough: the windows that come with it must be answered too, until
    // the field shows again.
    const auto isOver = [&] { return Context().calendar.GetYearIndex() > 0 && game.Shows(ScreenId::Field); };
    // The limit on turns ends a run that is stuck, and the check after the loop then names the
    // screen it is stuck in.
    for (int turn = 0; turn < 3000 && !isOver() && !game.HasCrashed(); ++turn) {
        if (const auto window = game.GetManager().GetTopWindow()) {
            seen.insert(window->GetKind());
            if (game.Shows(WindowKind::ServicePlan)) game.Tap(SDLK_UP);  // onto its buttons
            game.Tap(SDLK_RETURN);
            continue;
        }
        if (report.IsOpen()) game.Tap(SDLK_RETURN);
        // The simulation is stepped directly, up to 200 steps for each frame, which makes a whole
        // year affordable. It stops at once when a window or the report opens, so that no step is
        // played behind it.
        for (int step = 0; step < StepsPerFrame && game.Shows(ScreenId::Field) && !report.IsOpen(); ++step)
            Context().simulation.PlayStep();
        game.Frame();
    }

    ASSERT_FALSE(game.HasCrashed());
    EXPECT_TRUE(isOver()) << DescribeTopScreen();
    // Only these kinds are required; others may have appeared as well.
    for (const WindowKind kind :
         {WindowKind::DialogText, WindowKind::LevelUp, WindowKind::YearEnd, WindowKind::RankTable})
        EXPECT_TRUE(seen.contains(kind)) << static_cast<int>(kind);
}

TEST(Mishap, AFollowedPassengerLeaves) {
    PlayedGame game;
    EnterRichStation(game);
    FieldScreen& field = game.GetManager().GetFieldScreen();
    while (Context().FirstMap().GetAgents().empty()) Context().simulation.PlayStep();
    CloseWindows(game);
    field.FocusOnAgent(Context().FirstMap().GetAgents().front());
    // Taken before a frame has run, while the camera has not yet begun to move after the
    // passenger.
    const vorel::IntPair before = field.camera.GetCursor();
    ASSERT_TRUE(game.FrameUntil([&] { return field.camera.IsFollowing(); }, 40));

    // No frames are drawn here, so the passenger goes while the camera is not being updated. One
    // month of steps is the most that is allowed for it.
    for (int step = 0; step < StepsPerMonth && field.camera.GetFollowedAgent(); ++step)
        Context().simulation.PlayStep();
    CloseWindows(game);
    game.Frame(5);

    EXPECT_FALSE(field.camera.GetFollowedAgent());
    EXPECT_TRUE(field.IsPlaying());
    EXPECT_EQ(field.camera.GetCursor(), before) << "not where the passenger has left the map";
}

TEST(Mishap, NewsTakeTheViewFromAFollowedPassenger) {
    PlayedGame game;
    EnterRichStation(game);
    FieldScreen& field = game.GetManager().GetFieldScreen();
    while (Context().FirstMap().GetAgents().empty()) Context().simulation.PlayStep();
    CloseWindows(game);
    field.FocusOnAgent(Context().FirstMap().GetAgents().front());
    ASSERT_TRUE(game.FrameUntil([&] { return field.camera.IsFollowing() && field.IsPlaying(); }, 40));

    // Well away from the passenger, so a view that still followed would fail the comparison at the
    // end.
    const vorel::IntPair news = field.camera.GetCursor() + vorel::IntPair{200, 100};
    Context().presenter.PanTo(news, PanNotice::No, {});
    // The field was already playing when the pan was asked for. Without this frame the wait below
    // could end before the pan has begun.
    game.Frame();
    ASSERT_TRUE(game.FrameUntil([&] { return field.IsPlaying(); }, 100));
    game.Frame(5);
    EXPECT_EQ(field.camera.GetCursor(), news);
}

TEST(Mishap, ATrainIsDissolvedBeneathItsQuestion) {
    PlayedGame game;
    EnterQuietStation(game);
    game.Open(MakeRef<FormationListWindow>());
    game.Tap(SDLK_RETURN);
    ASSERT_TRUE(game.Shows(WindowKind::Message));

    // The question on the screen is about the train in this slot, which is now empty. The answer
    // must still lead to the editor.
    Context().formations.SetSlot(0, nullptr);
    game.Frame(10);
    game.Tap(SDLK_RETURN);

    EXPECT_TRUE(game.Shows(WindowKind::FormationEditor));
}

TEST(Mishap, ACallbackClosesItsOwnWindowAndOpensOthersInTheirOrder) {
    // A window that closes everything, itself included, from within its own update and then goes
    // on to open two others.
    struct Opener : GameWindow {
        Opener() : GameWindow(WindowKind::Pause) {}
        void UpdateKind() override {
            manager.CloseAllWindows();
            manager.OpenWindowOnTop(MakeRef<SettingsWindow>());
            manager.OpenWindowOnTop(MakeRef<FormationListWindow>());
        }
    };
    PlayedGame game;
    EnterQuietStation(game);
    const auto parent = MakeRef<HelpPagesWindow>();
    game.Open(parent);
    // The callback closes the window it was called for and its parent. It captures only the game,
    // which outlives them both.
    parent->OpenChildWithCallback(CreateSimpleMessageWindow(u"Well?", YesNoLabels), [&](int32_t) {
        game.GetManager().CloseAllWindows();
        game.GetManager().OpenWindowOnTop(MakeRef<Opener>());
    });
    game.Frame(12);
    game.Tap(SDLK_RETURN);

    // Settings was opened first and must be the one shown, with the list of trains waiting. A
    // count of two shows that neither was lost and that the parent, the question and the opener
    // are gone.
    EXPECT_TRUE(game.Shows(WindowKind::Settings));
    EXPECT_EQ(game.GetManager().CountOpenWindows(), 2);
}

TEST(Mishap, AFullDiskIsToldOnceAndPlayGoesOn) {
    PlayedGame game;
    EnterQuietStation(game);
    // Writing still under way is finished first, so that the fault strikes only what is saved from
    // here on.
    Context().saves.FinishWriting();
    const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);

    game.Tap(SDLK_q);
    game.Frame(20);
    ASSERT_FALSE(game.Shows(ScreenId::Field));
    for (int taps = 0; taps < 10 && !game.Shows(ScreenId::Field); ++taps) game.Tap(SDLK_RETURN);
    // A second save on the same failing disk. Waiting for the writing to finish makes its result
    // known before the frames in which a second message would appear.
    Context().saves.RequestAutosave();
    game.Frame(2);
    Context().saves.FinishWriting();
    game.Frame(20);

    // Guards the test itself: if the fault had never struck, the silence would mean nothing.
    EXPECT_TRUE(disk.HasFailed());
    EXPECT_TRUE(game.GetManager().GetFieldScreen().IsPlaying()) << "it was told once";
}

TEST(Mishap, TheProgramIsEndedInAWindowAndTheSaveIsWhole) {
    const TemporaryFolder home;
    int64_t money = 0;
    {
        PlayedGame game({.home = home.Path()});
        EnterQuietStation(game);
        // AddMoney gives the new balance, which is compared after the restart. The extra 77 tells
        // this save from one made before it.
        money = Context().wallet.AddMoney(77);
        Context().saves.RequestAutosave();
        game.Frame();  // a worker is still writing
        // Only posted: no further frame is run, so the opening is still pending when the game is
        // destroyed at the end of the block.
        game.GetManager().PostOpen(MakeRef<FormationListWindow>());
    }
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();
    game.Tap(SDLK_RETURN);

    ASSERT_TRUE(Context().game.IsRunning());
    EXPECT_EQ(Context().wallet.GetMoney(), money);
}

TEST(Mishap, TheProgramIsEndedAndNothingIsLost) {
    const std::function<void(PlayedGame&)> moments[] = {
        [](PlayedGame&) {},  // while playing
        [](PlayedGame& game) { game.Open(MakeRef<PlayMenuWindow>()); },
        [](PlayedGame& game) {  // in a window that came before the night's save
            game.Open(MakeRef<FormationListWindow>());
            Context().saves.RequestAutosave();
        }};
    for (const auto& goTo : moments) {
        // The difference of the two addresses is the index of the moment, from 0 to 2.
        SCOPED_TRACE(&goTo - moments);
        const TemporaryFolder home;
        int64_t money = 0;
        {
            PlayedGame game({.home = home.Path()});
            EnterQuietStation(game);
            goTo(game);
            // The money comes after the moment has been reached and no frame follows, so ending
            // the program has to save it, even where an autosave was requested just before.
            money = Context().wallet.AddMoney(77);
        }
        PlayedGame game({.home = home.Path()});
        game.GoToTitle();
        game.Tap(SDLK_RETURN);

        ASSERT_TRUE(Context().game.IsRunning());
        EXPECT_EQ(Context().wallet.GetMoney(), money);
    }
}

TEST(Mishap, AStationIsLeftDuringTheMonthsReportAndStillRises) {
    PlayedGame game;
    EnterQuietStation(game);
    const int32_t level = Context().levels.GetLevel();
    // The points are enough for a level, but it is not granted until the month's report is done.
    // The test saves in between, while the level is still owed.
    Context().levels.AddLevelPoints(Context().levels.PointsToNextLevel(), {});
    Context().game[GameInt::SecondOfDay] = SecondsPerDay - 1;
    const auto isReported = [&] { return game.GetManager().GetFieldScreen().monthReport.IsOpen(); };
    ASSERT_TRUE(game.FrameUntil(isReported, 20));
    ASSERT_TRUE(Context().saves.SaveGameWithRetry());
    ASSERT_EQ(Context().levels.GetLevel(), level);

    // Entering the stage again goes on from the save, where the level-up must still be waiting.
    game.EnterStage(FirstStage);
    EXPECT_TRUE(game.FrameUntil([&] { return game.Shows(WindowKind::LevelUp); }, 20));
    EXPECT_EQ(Context().levels.GetLevel(), level + 1);

    // Enough points for yet another level. Answering the windows must grant only the one that was
    // owed.
    Context().levels.AddLevelPoints(Context().levels.PointsToNextLevel(), {});
    game.ConfirmAll();
    EXPECT_EQ(Context().levels.GetLevel(), level + 1) << "the next one comes with the next month";
}

TEST(Mishap, AStationIsLeftWhileLandIsChosenAndNoLongerAsksForIt) {
    PlayedGame game;
    EnterQuietStation(game);
    // The text must match the one looked for below, as messages are found by it.
    Context().messages.PushMessage({.text = u"Choose an area to open.", .held = true});
    ASSERT_TRUE(Context().saves.SaveGameWithRetry());

    game.EnterStage(FirstStage);
    EXPECT_FALSE(Context().messages.HasTextMessage(u"Choose an area to open."));
}

TEST(Mishap, TheSeasonsPicturesAreMissingAndTheStationIsPlayed) {
    const TemporaryFolder home;
    int64_t money = 0;
    {
        PlayedGame game({.home = home.Path()});
        EnterQuietStation(game);
        money = Context().wallet.AddMoney(77);
        ASSERT_TRUE(Context().saves.SaveGameWithRetry());
    }
    // Made after the first game has ended, which therefore ran with all its content. Being
    // declared before the second game, it is destroyed after it and covers its whole life.
    const ContentWithout content({"objects-summer.pack", "objects-autumn.pack", "objects-winter.pack"});
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();
    game.Tap(SDLK_RETURN);

    ASSERT_TRUE(Context().game.IsRunning());
    EXPECT_EQ(Context().wallet.GetMoney(), money);
    // One Return must lead back to the field, so a second message on top of the first would fail
    // here.
    const auto confirmMessage = [&] {
        ASSERT_TRUE(game.FrameUntil(game.ShowsMessage, 10));
        game.Frame(5);
        game.Tap(SDLK_RETURN);
        EXPECT_TRUE(game.Shows(ScreenId::Field));
    };
    confirmMessage();
    Context().game[GameInt::Season] = static_cast<int32_t>(Season::Spring);
    Context().game[GameInt::Month] = 4;
    // The last second of spring's last month. The next frames bring summer, whose pictures are
    // missing, and with it the second message.
    Context().game[GameInt::SecondOfDay] = SecondsPerDay - 1;
    confirmMessage();
    EXPECT_EQ(Context().calendar.GetSeason(), Season::Summer);
    EXPECT_FALSE(game.HasCrashed());
}

}  // namespace
}  // namespace game
