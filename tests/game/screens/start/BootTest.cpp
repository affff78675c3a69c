/*
 * Starts the game on a prepared save folder and follows the boot up to the title, a question or
 * the exit. Most cases first play a game that stores a known sum of money, then harm the files or
 * the disk, and boot a second game on the same folder. The money then tells which profile was
 * taken: the stored one, or a fresh one. A game must have gone out of scope before the next one
 * starts, so what passes between them is what lies on the disk.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <optional>
#include <thread>

#include "engine/files/Folders.h"
#include "engine/program/Clock.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/screens/start/BootScreen.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/storage/files/SaveDataFile.h"
#include "tests/FaultyDisk.h"
#include "tests/UnreadableFiles.h"
#include "tests/game/ContentWithout.h"
#include "tests/game/PlayedGame.h"
#include "tests/game/SaveFolder.h"
#include "tests/server/SmallServer.h"

namespace game {
namespace {

using std::filesystem::path;

// Must differ from the 1000 that a fresh profile holds, or the tests could not tell the two apart.
constexpr int64_t Fortune = 123'456;

/// Leaves a profile that can be told from a fresh one.
void PlayOnce(const path& home) {
    PlayedGame game({.home = home});
    game.GoToTitle();
    game.GetContext().profile[ProfileLong::Money] = Fortune;
    // Stores twice so that a copy holds the sum as well as the main file; the tests that harm file
    // 0 alone read the sum back from there. A failed assertion leaves this helper but not the test
    // that called it.
    for (int copy = 0; copy < 2; ++copy) ASSERT_TRUE(game.GetContext().saves.StoreProfile());
}

// Appends to the files and leaves their old bytes in place, so they are damaged but still there
// and readable. The search goes through all subfolders and compares bare file names; a number
// without a file is passed over silently.
void Damage(const path& home, std::initializer_list<int32_t> files) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(home)) {
        for (const int32_t file : files)
            if (entry.path().filename() == vorel::SaveDataFile::GetFileName(0, file).ToUtf8())
                std::ofstream(entry.path(), std::ios::app) << "junk";
    }
}

/// Who confirms without reading begins nothing anew.
void Answer(PlayedGame& game, bool agrees) {
    // The cursor starts on the answer that declines, so Return by itself refuses and one step to
    // the right is needed to agree.
    if (agrees) game.Tap(SDLK_RIGHT);
    game.Tap(SDLK_RETURN);
}

int64_t GetMoney() {
    return PlayedGame::GetContext().profile[ProfileLong::Money];
}

TEST(Boot, LeadsToTheTitleByItselfAndFindsTheProfileAgain) {
    const TemporaryFolder home;
    PlayOnce(home.Path());

    PlayedGame game({.home = home.Path()});
    game.AwaitBoot();
    EXPECT_TRUE(game.FrameUntil([&] { return game.Shows(ScreenId::Title); }, 50));
    EXPECT_EQ(GetMoney(), Fortune);
    EXPECT_EQ(game.GetContext().profile[ProfileInt::StartsUntilVersionCheck], 28);
}

TEST(Boot, DoesNotWaitForASilentServer) {
    SmallServer server;
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
    PlayedGame game({.settings = {{"SiteAddress", server.GetAddress()}}});
    game.Frame();
    engine::Clock::Wait(3'000'000'000);  // of which the logo is shown
    const auto hasBooted = [] {
        // The cast gives null when another screen is on top, and that counts as not booted.
        const auto boot = std::dynamic_pointer_cast<BootScreen>(PlayedGame::GetManager().GetTop());
        for (int i = 0; i < 100; ++i) {  // the game's time stands still while its workers get on
            vorel::MainThreadInvoker::Drain();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return boot && boot->GetPhase() > BootScreen::Phase::Loading;
    };
    // The limit of 1000 frames lies below the 1200 of a request, so a boot that waited for the
    // request to run out would fail here.
    EXPECT_TRUE(game.FrameUntil(hasBooted, 1000)) << "a request may take the time of 1200 frames";
    EXPECT_GE(server.GetRequestCount(), 1) << "its silence was put to the test";
}

TEST(Boot, TakesACopyOfADamagedProfileAndSaysSo) {
    const TemporaryFolder home;
    PlayOnce(home.Path());
    Damage(home.Path(), {0});

    PlayedGame game({.home = home.Path()});
    game.AwaitBoot();
    ASSERT_TRUE(game.ShowsMessage());
    game.Frame(5);
    game.Tap(SDLK_RETURN);
    game.GoToTitle();
    EXPECT_EQ(GetMoney(), Fortune);
}

TEST(Boot, TriesAgainToReadTheProfile) {
    const TemporaryFolder home;
    PlayOnce(home.Path());
    // Held in an optional so that the fault can be lifted in the middle of the test, while the
    // game goes on.
    std::optional<UnreadableFiles> fault(std::in_place, std::vector{home / "concourse/saves/s_/0000"});
    PlayedGame game({.home = home.Path()});
    game.AwaitBoot();
    for (const bool isReadable : {false, true}) {
        ASSERT_TRUE(game.ShowsMessage());
        game.Frame(5);
        // The fault has to go before the key is pressed, since the key sets off the next reading.
        // In the first pass it stays, and the message must therefore come back for the second.
        if (isReadable) fault.reset();
        game.Tap(SDLK_RETURN);
    }
    game.GoToTitle();
    EXPECT_EQ(GetMoney(), Fortune);
}

TEST(Boot, KeepsAnUnreadableProfileWhenItTakesACopy) {
    const TemporaryFolder home;
    PlayOnce(home.Path());
    const path saves = home / "concourse/saves/s_";
    const UnreadableFiles fault({saves / "0000"});
    PlayedGame game({.home = home.Path()});
    game.AwaitBoot();
    ASSERT_TRUE(game.ShowsMessage());
    game.Frame(5);
    // One step down leaves the answer that tries again, which Return alone would take, for the one
    // that takes a copy.
    game.Tap(SDLK_DOWN);
    game.Tap(SDLK_RETURN);
    ASSERT_TRUE(game.ShowsMessage()) << "the player is told";
    game.Frame(5);
    game.Tap(SDLK_RETURN);
    game.GoToTitle();
    EXPECT_EQ(GetMoney(), Fortune);
    // The set-aside file is still unreadable, so it is the old one under a new name and not
    // something written afresh.
    EXPECT_TRUE(UnreadableFiles::IsUnreadable(saves / "set-aside-1-0000"));
}

TEST(Boot, ReplacesAProfileOnlyWhenThePlayerSaysYes) {
    const TemporaryFolder home;
    PlayOnce(home.Path());
    // With all three files harmed there is no copy left to fall back on, and the boot has to ask.
    Damage(home.Path(), {0, 11, 22});

    // Both passes use the same folder. The refusal comes first, so the second pass shows that it
    // left the damaged files as they were: the question is asked again.
    for (const bool agrees : {false, true}) {
        PlayedGame game({.home = home.Path()});
        game.AwaitBoot();
        ASSERT_TRUE(game.ShowsMessage()) << "the first answer must have changed nothing";
        game.Frame(5);
        Answer(game, agrees);
        ASSERT_EQ(game.IsExiting(), !agrees);
        if (!agrees) continue;
        game.GoToTitle();
        EXPECT_EQ(GetMoney(), 1000);
    }
}

TEST(Boot, AsksBeforeItBeginsAnewBesideAStation) {
    const TemporaryFolder home;
    const path saves = home / "concourse/saves/s_";
    std::filesystem::create_directories(saves);
    std::filesystem::copy("tests/saves/kept/0002", saves);
    std::ofstream(saves / "0000");  // empty, as some tools for copies leave it

    for (const bool agrees : {false, true}) {
        PlayedGame game({.home = home.Path()});
        // Taken before the boot runs, so the comparison after a refusal covers what the boot
        // itself might write as well as the answer.
        const SaveFolder before;
        game.AwaitBoot();
        ASSERT_TRUE(game.ShowsMessage());
        game.Frame(5);
        Answer(game, agrees);
        ASSERT_EQ(game.IsExiting(), !agrees);
        if (!agrees) {
            EXPECT_TRUE(SaveFolder() == before);
            continue;
        }
        game.GoToTitle();
        // The profile is new, yet the station copied in at the start is still found and can be
        // continued.
        EXPECT_EQ(game.GetContext().saves.Continue(), LoadResult::Loaded);
        EXPECT_EQ(game.GetContext().saves.GetCurrentSlot(), 1);
    }
}

TEST(Boot, ClosesWhenTheOldFilesCannotBeSetAside) {
    const TemporaryFolder home;
    PlayOnce(home.Path());
    Damage(home.Path(), {0, 11, 22});

    PlayedGame game({.home = home.Path()});
    game.AwaitBoot();
    ASSERT_TRUE(game.ShowsMessage());
    game.Frame(5);
    const SaveFolder before;
    {
        // The disk fails just while the answer is carried out. The fault ends with this block, so
        // the comparison at the end looks at the folder through a working disk.
        const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);
        Answer(game, true);
    }
    game.Frame(5);
    ASSERT_TRUE(game.ShowsMessage());
    EXPECT_FALSE(game.IsExiting()) << "the player must have read it";
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(game.IsExiting());
    EXPECT_TRUE(SaveFolder() == before);
}

TEST(Boot, GoesOnWithAFullDiskAndSaysSoOnce) {
    PlayedGame game;
    // Comes after the game's construction, which still has a working disk, and lasts to the end of
    // the test, so the StoreProfile below fails too.
    const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);
    game.AwaitBoot();
    ASSERT_TRUE(game.FrameUntil(game.ShowsMessage, 5));
    game.Frame(5);
    game.Tap(SDLK_RETURN);
    game.GoToTitle();

    EXPECT_FALSE(game.GetContext().saves.StoreProfile());
    game.Frame(5);
    // The second failure must not bring up a message, which would cover the title.
    EXPECT_TRUE(game.Shows(ScreenId::Title));
}

TEST(Boot, TellsOfMissingDataAndEnds) {
    // Has to be made before the game, so that the game already starts without the pack.
    const ContentWithout content({"tables.pack"});
    PlayedGame game;
    game.AwaitBoot();
    ASSERT_TRUE(game.ShowsMessage());
    game.Frame(5);
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(game.IsExiting());
}

TEST(Boot, CanBeEndedAtAnyMomentOfItsLoading) {
    for (const int frames : {62, 64, 70, 90}) {
        // Each pass destroys its game at a different point of the boot. The end of the scope is
        // part of the test, since the teardown has to cope with whatever loading is still under
        // way.
        PlayedGame game;
        game.Frame(frames);
        EXPECT_FALSE(game.HasCrashed());
    }
}

TEST(Boot, CanRunAgainAfterAGame) {
    PlayedGame game;
    game.EnterStage(0);
    game.GetManager().PushWaitScreen();
    ASSERT_TRUE(game.FrameUntil([&] { return game.Shows(ScreenId::Boot); }, 70));
    // Called while the boot screen shows, so this time the stage is entered by way of a second
    // boot within one program.
    game.EnterStage(0);
    game.ConfirmAll();
}

}  // namespace
}  // namespace game
