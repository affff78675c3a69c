/*
 * Plays a scripted first session through the input of one device, saves and quits, then starts the
 * program again and compares the continued game with what was there before. The steps build on one
 * another, so their order matters: each menu step begins from play and goes back there, which lets
 * the next one open the menu. The whole run is repeated for mouse, touch, pad and keys.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/GameWindow.h"
#include "tests/game/Newcomer.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

/// A newcomer's first day, with every lesson, on one device.
class FirstDay : public testing::TestWithParam<InputDevice>, protected Newcomer {
protected:
    FirstDay() : Newcomer(GetParam()) {}

    void BuildShop() {
        TakeToBuild(GetFirstShop());
        // The first view shows the platform
        const MapCell& middle = *game->GetManager().GetFieldScreen().editor.GetCursorCell();
        PutDownAt(*Context().FirstMap().GetCellAtOffset(middle, -2, 0));
    }

    void AddCar() {
        OpenFromMenu(MenuEntry::Trains, WindowKind::FormationList);
        player->Choose(RegionGroup::Cursor | 0);
        player->Choose(RegionGroup::Cursor | 0);  // Edit
        ReadUntil(WindowKind::FormationEditor);
        player->Choose(RegionGroup::TabCursor | 0);
        ReadUntil(WindowKind::CarExchange);
        player->Choose(RegionGroup::Cursor | 0);
        ReadUntil(WindowKind::FormationEditor);
        player->Press(ButtonKey::Primary);
        ReadUntil(WindowKind::FormationList);
        BackTo(WindowKind::PlayMenu);
        BackToPlay();
    }

    // Sets the clock one second before 16:00 and lets it run, a batch of frames at a time, until
    // the menu entry unlocks. ReadUntil comes first in each round because a window on top has to
    // be answered before play goes on. After 20 rounds the wait ends without an error of its own.
    void AwaitProjects() {
        Context().game[GameInt::SecondOfDay] = HoursToSeconds(16) - 1;
        for (int second = 0; second < 20 && !Context().unlocks.IsCategoryUnlocked(MenuEntry::Projects);
             ++second) {
            ReadUntil(ScreenId::Field);
            game->Frame(GameScreenManager::FrameRate);
        }
    }

    void BeginProject() {
        OpenFromMenu(MenuEntry::Projects, WindowKind::ProjectSlots);
        player->Choose(RegionGroup::Cursor | 0);
        ReadUntil(WindowKind::Hire);
        player->Choose(RegionGroup::Cursor | 0);
        ReadUntil(WindowKind::ProjectSlots);
        player->Choose(RegionGroup::Cursor | 0);
        // Chosen again only if the slots are still on top. If the slot menu is already open, a
        // second choice would pick an entry in it.
        if (game->Shows(WindowKind::ProjectSlots))
            player->Choose(RegionGroup::Cursor | 0);  // after the welcome
        ReadUntil(WindowKind::SlotMenu);
        player->Choose(RegionGroup::Cursor | ToIndex(ProjectCategory::Object));
        // The first entry is chosen in both windows, in the order in which they come.
        for (const WindowKind window : {WindowKind::ObjectProjects, WindowKind::Message}) {
            ReadUntil(window);
            player->Choose(RegionGroup::Cursor | 0);
        }
        ReadUntil(WindowKind::ProjectSlots);
        BackTo(WindowKind::PlayMenu);
        BackToPlay();
    }

    void SaveAndQuit() {
        player->Give(CommandLabel::Save);
        ASSERT_TRUE(game->Shows(WindowKind::SaveNotice));
        OpenFromMenu(MenuEntry::Quit, WindowKind::Message);
        // Read while the question about quitting is open, after all that could still change the
        // amount and before the context goes away with the program.
        money = Context().wallet.GetMoney();
        player->Choose(RegionGroup::Cursor | 0);
        EXPECT_TRUE(game->IsExiting());
        EXPECT_FALSE(game->HasCrashed());
    }

    // Searches in table order and dereferences the result, so the tables must hold at least one
    // match. The search is repeated on each call, since after the restart the object has to come
    // from the new program's tables.
    static const ObjectDefinition& GetFirstShop() {
        const auto& objects = Context().tables.objects;
        return *std::ranges::find_if(objects, [&](const ObjectDefinition& object) {
            return object.IsUnlocked() && object.HasFlag(ObjectFlag::InBuildMenu) &&
                   object.buildTab == objects[BunTrolley].buildTab;
        });
    }

    int64_t money = 0;
};

TEST_P(FirstDay, IsAllThereAfterContinue) {
    StartProgram();
    BeginGame();
    BuildShop();
    ASSERT_EQ(GetFirstShop().GetPlacedCount(), 1);
    AddCar();
    AwaitProjects();
    BeginProject();
    SaveAndQuit();

    // The first game is destroyed here, so what is found below can only come from the home folder.
    StartProgram();
    player->Choose(RegionGroup::Choice | 0);

    ASSERT_TRUE(Context().game.IsRunning());
    EXPECT_EQ(Context().wallet.GetMoney(), money);
    EXPECT_EQ(GetFirstShop().GetPlacedCount(), 1);
    EXPECT_EQ(Context().formations.GetSlot(0)->GetCarCount(), 2);
    // Asserted, because the next line dereferences the slot.
    ASSERT_TRUE(Context().projects.GetSlot(0));
    EXPECT_TRUE(Context().projects.GetSlot(0)->IsWorking());
}

INSTANTIATE_TEST_SUITE_P(ByMouse, FirstDay, testing::Values(InputDevice::Mouse));
INSTANTIATE_TEST_SUITE_P(ByTouch, FirstDay, testing::Values(InputDevice::Touch));
INSTANTIATE_TEST_SUITE_P(ByPad, FirstDay, testing::Values(InputDevice::Pad));
INSTANTIATE_TEST_SUITE_P(ByKeys, FirstDay, testing::Values(InputDevice::Keys));

}  // namespace
}  // namespace game
