/*
 * Plays from the title screen onwards with keys, mouse, touch and pad, and checks which screen or
 * window each input leads to and what is then in memory and on disk. Cases about continuing first
 * save a game with a known sum of money in a temporary folder, and a new game on that folder must
 * find the sum again. Inputs take effect as frames run, so the frame counts between a key and its
 * check are part of each test. The last cases cover the rename dialog and how the program ends
 * after an error.
 */
#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/online/server/GameWebClient.h"
#include "game/screens/dialogs/RenameDialogs.h"
#include "game/screens/start/TitleScreen.h"
#include "game/screens/views/ButtonBarOverlay.h"
#include "game/windows/WindowKind.h"
#include "game/windows/stages/StageTransitionWindow.h"
#include "library/device/keys/VirtualKey.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/text/translation/TextMarkup.h"
#include "tests/UnreadableFiles.h"
#include "tests/game/PlayedGame.h"
#include "tests/server/SmallServer.h"

namespace game {
namespace {

constexpr int64_t Fortune = 4321;

// The game ends with this function, so a test that starts another one on the same folder gets the
// sum from the disk. It is set in the profile and read back through the wallet.
void SaveAGame(const std::filesystem::path& home) {
    PlayedGame game({.home = home});
    game.EnterStage(0);
    game.ConfirmAll();
    game.GetContext().profile[ProfileLong::Money] = Fortune;
    ASSERT_TRUE(game.GetContext().saves.SaveGameWithRetry());
}

TEST(Title, LeadsANewPlayerToTheFirstStation) {
    PlayedGame game;
    game.GoToTitle();
    for (int press = 0; press < 3; ++press) {  // start, the station, a new game there
        game.Tap(SDLK_RETURN);
        game.Frame(25);
    }
    game.ConfirmAll();
    EXPECT_TRUE(game.GetContext().game.IsRunning());
    EXPECT_TRUE(game.GetContext().stages.IsStageRecordUsed(0));
    // Top and bottom are the same screen, so the title is no longer waiting underneath.
    EXPECT_EQ(game.GetManager().GetBottom(), game.GetManager().GetTop());
}

TEST(Title, OnlyTheStationKeepsTheScreenOn) {
    PlayedGame game({.frames = PlayedGame::Frames::Painted});
    game.GoToTitle();
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
    game.EnterStage(0);
    EXPECT_FALSE(SDL_IsScreenSaverEnabled());
    // The stage is still entered; being minimised is enough to let the screen saver run again.
    PlayedGame::ChangeWindow(SDL_WINDOWEVENT_MINIMIZED);
    game.Frame(2);
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}

TEST(Title, ContinuesByEveryDevice) {
    const TemporaryFolder home;
    SaveAGame(home.Path());
    // The entries hold plain function pointers, so their lambdas cannot capture and are handed the
    // game instead.
    const struct {
        const char* name;
        void (*confirm)(PlayedGame& game);
    } devices[] = {
        {"keys", [](PlayedGame& game) { game.Tap(SDLK_RETURN); }},
        {"mouse",
         [](PlayedGame& game) {
             game.Click({640, 580});
         }},
        {"touch",
         [](PlayedGame& game) {
             game.Touch({640, 580});
         }},
        {"pad", [](PlayedGame& game) { game.TapPad(SDL_CONTROLLER_BUTTON_A); }},
    };
    for (const auto& device : devices) {
        SCOPED_TRACE(device.name);
        // Every device gets a new game on the one saved folder, so continuing with one must not
        // spoil the save for the next.
        PlayedGame game({.home = home.Path()});
        game.GoToTitle();
        device.confirm(game);
        ASSERT_TRUE(game.FrameUntil([&] { return game.Shows(ScreenId::Field); }, 5)) << "nobody waits longer";
        EXPECT_EQ(game.GetContext().wallet.GetMoney(), Fortune);
    }
}

TEST(Title, StaysBeneathTheWindowsUntilTheCardOfANewTownHidesIt) {
    PlayedGame game;
    game.GoToTitle();
    for (int press = 0; press < 2; ++press) {
        game.Tap(SDLK_RETURN);
        game.Frame(25);
    }
    // Pressed and not let go, unlike the taps before it, and looked at after two frames instead of
    // 25: the transition has to be caught while the stage choice still exists and before the game
    // runs.
    game.Key(SDLK_RETURN, true);
    game.Frame(2);
    ASSERT_TRUE(game.Shows(WindowKind::StageTransition));
    EXPECT_TRUE(game.GetManager().FindWindowOfKind(WindowKind::StageSelect));
    EXPECT_TRUE(game.FrameUntil([&] { return game.GetContext().game.IsRunning(); }, 5));
}

TEST(Title, QuitsOnlyAfterAYes) {
    PlayedGame game;
    game.GoToTitle();
    // Used twice, because a "No" must leave the title able to ask again. The assertion inside ends
    // just this lambda, so the lines after each call run even if it fails.
    const auto askToQuit = [&] {
        game.Click(game.PlaceOfCommand(CommandLabel::Quit));
        game.Frame(10);
        ASSERT_TRUE(game.Shows(WindowKind::Message));
    };
    askToQuit();
    game.Tap(SDLK_RETURN);  // the cursor stands on "No"
    ASSERT_TRUE(game.Shows(ScreenId::Title));

    askToQuit();
    // "Yes" lies to the left of the "No" that the cursor starts on.
    game.Tap(SDLK_LEFT);
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(game.IsExiting());
    EXPECT_FALSE(game.HasCrashed());
}

TEST(Title, KeepsTheOldProfileWhenNoNewGameIsBegunAfterAll) {
    const TemporaryFolder home;
    SaveAGame(home.Path());
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();

    // The entry is found by its region, whose value joins the group's bits with the entry's
    // number, so the test does not depend on where the title draws it.
    game.Click(game.PlaceOf(RegionType::Choice, RegionGroup::Choice | int32_t{TitleScreen::NewGameEntry}));
    game.Frame(10);
    game.Tap(SDLK_LEFT);
    game.Tap(SDLK_RETURN);
    ASSERT_TRUE(game.Shows(WindowKind::StageSelect));
    // In memory the old records are already gone at this point, while the files must still hold
    // them.
    EXPECT_FALSE(game.GetContext().stages.IsStageRecordUsed(0));

    GameWebClient::Instance().OnStateChanged();
    // Reads the file itself into a profile of its own. The context's profile would show what is in
    // memory, not what a program that ended now would leave behind.
    const vorel::Bytes stored =
        vorel::SaveDataFile::LoadData(SaveFileKind, SaveFiles::OfProfile().GetMainFile());
    Profile onDisk;
    onDisk.Install(Profile::Parse(stored));
    EXPECT_EQ(onDisk[ProfileLong::Money], Fortune) << "the program may end here";

    game.Frame(10);
    // Backing out of the stage choice has to bring the old records back: Return on the title then
    // continues the saved game with its 4321.
    game.Tap(SDLK_ESCAPE);
    ASSERT_TRUE(game.Shows(ScreenId::Title));
    game.Tap(SDLK_RETURN);
    game.Frame(5);
    ASSERT_TRUE(game.GetContext().game.IsRunning());
    EXPECT_EQ(game.GetContext().wallet.GetMoney(), Fortune);
}

TEST(Title, OffersAnotherTryWhenTheStationCannotBeRead) {
    const TemporaryFolder home;
    SaveAGame(home.Path());
    const std::filesystem::path saves = home / "concourse/saves/s_";
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();
    // Frames run before the key as well as after it, so the message is up before it is answered
    // and its effect is there for the next check.
    const auto confirm = [&] {
        game.Frame(5);
        game.Tap(SDLK_RETURN);
        game.Frame(5);
    };
    const auto enterFromTitle = [&] {
        game.Tap(SDLK_RETURN);
        game.Frame(5);
    };
    // Opens the transition directly, without the title's own way of continuing, so that both ways
    // into a station are held to the same behaviour.
    const auto enterByTransition = [&] {
        game.Open(CreateStageTransition(0, SaveFirst::No, Saves::Start::WhereLeft));
        game.Frame(25);
    };
    for (const std::function<void()>& enter : {std::function<void()>(enterFromTitle), {enterByTransition}}) {
        {
            // The fault covers the first attempt and one retry, both of which must end in a
            // message. It is lifted with this block, and the confirm after it then succeeds.
            const UnreadableFiles fault({saves / "0001", saves / "0023"});
            enter();
            ASSERT_TRUE(game.ShowsMessage());
            confirm();
            ASSERT_TRUE(game.ShowsMessage()) << "it still can't be read";
            EXPECT_FALSE(game.GetContext().game.IsRunning());
        }
        confirm();
        ASSERT_TRUE(game.GetContext().game.IsRunning());
        EXPECT_EQ(game.GetContext().wallet.GetMoney(), Fortune);
        // Puts a title back on top, as the second way has to start from there too.
        game.GetManager().PushTitleScreen();
        game.GoToTitle();
    }

    const UnreadableFiles fault({saves / "0001", saves / "0023"});
    enterByTransition();
    ASSERT_TRUE(game.ShowsMessage());
    game.Frame(5);
    // Escape declines another try. The files are still unreadable here, so the way back to the
    // title must not depend on loading them.
    game.Tap(SDLK_ESCAPE);
    game.GoToTitle();
    EXPECT_FALSE(game.GetContext().game.IsRunning());
}

TEST(Title, OffersToSendTheSavesByItsSignAndWhenItsLeftCornerIsHeld) {
    const SmallServer server;
    PlayedGame game({.settings = {{"SiteAddress", server.GetAddress()}}});
    game.GoToTitle();
    game.Click(game.PlaceOf(ButtonBarOverlay::TransferSign, 0));
    game.Frame(5);
    EXPECT_TRUE(game.Shows(ScreenId::SaveTransfer));
    game.GetManager().CloseTopScreens(1);
    game.Frame(5);
    ASSERT_TRUE(game.Shows(ScreenId::Title));

    // The mouse holds the corner for 95 frames without effect and for 110 in all before it is let
    // go, which brackets the time that a hold needs.
    const vorel::IntPair corner = game.PlaceOf(ButtonBarOverlay::HoldKey, vorel::VirtualKey::Soft1);
    game.Mouse(SDL_BUTTON_LEFT, true, corner.x, corner.y);
    game.Frame(95);
    EXPECT_TRUE(game.Shows(ScreenId::Title));
    game.Frame(15);
    game.Mouse(SDL_BUTTON_LEFT, false, corner.x, corner.y);
    game.Frame(5);
    EXPECT_TRUE(game.Shows(ScreenId::SaveTransfer));

    game.GetManager().CloseTopScreens(1);
    game.Frame(5);
    ASSERT_TRUE(game.Shows(ScreenId::Title));
    // The pad's shoulder button is let go after 90 frames, and the screen must be there five
    // frames later.
    game.Pad(SDL_CONTROLLER_BUTTON_LEFTSHOULDER, true);
    game.Frame(90);
    game.Pad(SDL_CONTROLLER_BUTTON_LEFTSHOULDER, false);
    game.Frame(5);
    EXPECT_TRUE(game.Shows(ScreenId::SaveTransfer));

    game.GetManager().CloseTopScreens(1);
    game.Frame(5);
    ASSERT_TRUE(game.Shows(ScreenId::Title));
    // The key stays down while the screen opens, so letting it go happens on the new screen, which
    // must not take that as a press of its own.
    game.Key(SDLK_q, true);
    game.Frame(95);
    EXPECT_TRUE(game.Shows(ScreenId::SaveTransfer));
    game.Key(SDLK_q, false);
    game.Frame(5);
    EXPECT_TRUE(game.Shows(ScreenId::SaveTransfer)) << "letting go presses nothing there";
}

TEST(Rename, StoresWhatIsTypedOnlyWhenItIsConfirmed) {
    PlayedGame game;
    game.GoToTitle();
    GameContext& context = game.GetContext();
    const vorel::Text before = context.stages.GetStageRecordName(0);
    // Adds one letter at the end of the name and closes the dialog with the given key. The title
    // must still be on top afterwards, or it has acted on the same Escape or Return.
    const auto rename = [&](SDL_Keycode end) {
        OpenStageRenameDialog(context, 0);
        game.Frame(5);
        game.Tap(SDLK_END);
        game.Type("s");
        game.Frame(2);
        game.Tap(end);
        game.Frame(5);
        EXPECT_TRUE(game.Shows(ScreenId::Title)) << "the key is the dialog's alone";
    };
    rename(SDLK_ESCAPE);
    EXPECT_EQ(context.stages.GetStageRecordName(0), before);
    rename(SDLK_RETURN);
    // Loads the profile again, so the name compared next comes from the disk and not from what the
    // dialog left in memory.
    ASSERT_EQ(context.saves.LoadProfile(), LoadResult::Loaded);
    // A typed name is stored with a mark behind it, so the expected text is the old name, the "s"
    // and then the mark.
    EXPECT_EQ(context.stages.GetStageRecordName(0), before + u"s" + vorel::TextMarkup::Untranslated);
}

/// Fails in its step, in its drawing, or in a layer of its own.
struct FaultyScreen : ScreenBase {
    enum class Fault { Step, Drawing, Layer };

    // The layer is made for its own fault alone and is null for the other two, so each case fails
    // in one place. Making it throws nothing; the error comes when its drawing callback is called.
    explicit FaultyScreen(Fault fault) : ScreenBase(ScreenId::DebugMenu), fault(fault) {
        if (fault != Fault::Layer) return;
        layer =
            vorel::RenderLayer::Create([](vorel::Graphics2D&, vorel::RenderLayer&) { return FailIf(true); },
                                       nullptr,
                                       [] {
                                           return vorel::LayerSize{8, 8};
                                       });
    }
    bool Update() override { return FailIf(fault == Fault::Step); }
    void Draw(vorel::Graphics2D&) override { FailIf(fault == Fault::Drawing); }
    // A throw may stand as one branch of a conditional, whose type is then that of the other
    // branch. Without a failure the result is true, which Update passes on.
    static bool FailIf(bool fails) { return fails ? throw vorel::Error("a test of errors") : true; }

    const Fault fault;
    vorel::Ref<vorel::RenderLayer> layer;
};

TEST(Crash, IsToldAndLoggedAndEndsTheProgram) {
    using enum FaultyScreen::Fault;
    // Each fault gets a game of its own, since the error ends the program.
    for (const FaultyScreen::Fault fault : {Step, Drawing, Layer}) {
        SCOPED_TRACE(static_cast<int>(fault));
        PlayedGame game;
        game.EnterStage(0);
        game.Open(vorel::MakeRef<FaultyScreen>(fault));
        ASSERT_TRUE(game.ShowsMessage());
        EXPECT_TRUE(game.GetContext().profile[ProfileText::Log].Contains(u"a test of errors"));

        game.Tap(SDLK_RETURN);
        EXPECT_TRUE(game.IsExiting());
        // This is what sets the exit apart from quitting by "Yes", after which HasCrashed is
        // false.
        EXPECT_TRUE(game.HasCrashed());
    }
}

}  // namespace
}  // namespace game
