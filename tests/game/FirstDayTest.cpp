#include <gtest/gtest.h>

#include <algorithm>

#include "game/context/Calendar.h"
#include "game/context/Records.h"
#include "game/context/Unlocks.h"
#include "game/context/Wallet.h"
#include "game/data/MasterDataTables.h"
#include "game/data/ProjectBoard.h"
#include "game/field/Editor.h"
#include "game/field/FieldScreen.h"
#include "game/map/GridMap.h"
#include "game/screens/Keys.h"
#include "game/screens/TitleScreen.h"
#include "game/simulation/FormationTable.h"
#include "game/simulation/TrainFormation.h"
#include "game/windows/GameWindow.h"
#include "tests/game/Players.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::VirtualKey::Confirm;

/// A newcomer's first day, with every lesson, on one device.
class FirstDay : public testing::TestWithParam<InputDevice> {
protected:
    void StartProgram() {
        game.reset();
        game.emplace(PlayedGame::Options{.home = home.Path()});
        player = Player::With(GetParam(), *game);
        game->AwaitBoot();
        const auto showsMenu = [] {
            const auto title = std::dynamic_pointer_cast<TitleScreen>(PlayedGame::GetManager().GetTop());
            return title && title->IsMenuShown();
        };
        if (!game->FrameUntil(showsMenu, 400)) throw vorel::Error("the title shows no menu");
        game->Frame(5);
    }

    /// Goes past all that is told before the window, or the play screen.
    template <typename Goal>
    void ReadUntil(Goal goal) {
        for (int page = 0; page < 60 && !game->Shows(goal); ++page) player->GoOn();
        if (game->Shows(goal)) return;
        throw vorel::Error("stuck in " + DescribeTopScreen() + " before " +
                           std::to_string(static_cast<int>(goal)));
    }

    void OpenFromMenu(MenuEntry entry, WindowKind window) {
        const int tab = *FindCategoryGroup(entry);
        const auto entries = GetCategoryGroup(tab);
        ReadUntil(ScreenId::Field);
        player->Give(CommandLabel::Menu);
        player->PointAt(RegionGroup::Cursor | tab);
        player->Choose(RegionGroup::TabCursor |
                       static_cast<int>(std::ranges::find(entries, entry) - entries.begin()));
        ReadUntil(window);
    }

    void BackTo(WindowKind window) {
        player->Give(CommandLabel::Back);
        ReadUntil(window);
    }

    void BackToPlay() {
        player->Give(CommandLabel::Back);
        ReadUntil(ScreenId::Field);
    }

    void BeginGame() {
        player->Choose(RegionGroup::Choice | 0);
        ReadUntil(WindowKind::StageSelect);
        player->Press(Confirm);
        ReadUntil(WindowKind::StageActionMenu);
        player->Choose(RegionGroup::Cursor | 0);
        game->Frame(40);
        ReadUntil(ScreenId::Field);
    }

    void BuildShop() {
        OpenFromMenu(MenuEntry::Build, WindowKind::BuildMenu);
        player->PointAt(RegionGroup::Cursor | ToIndex(GetFirstShop().buildTab));
        player->Choose(RegionGroup::TabCursor | 2);  // after the two tools
        ReadUntil(ScreenId::Field);
        // The first view shows the platform
        const MapCell& middle = *game->GetManager().GetFieldScreen().editor.GetCursorCell();
        const MapCell& cell = *Context().FirstMap().GetCellAtOffset(middle, -2, 0);
        player->PlaceAt({cell.GetScreenX() + HalfCellWidth, cell.GetScreenY() + HalfCellHeight});
        ReadUntil(ScreenId::Field);
        BackTo(WindowKind::BuildMenu);
        BackToPlay();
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
        if (game->Shows(WindowKind::ProjectSlots))
            player->Choose(RegionGroup::Cursor | 0);  // after the welcome
        ReadUntil(WindowKind::SlotMenu);
        player->Choose(RegionGroup::Cursor | ToIndex(ProjectCategory::Object));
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
        money = Context().wallet.GetMoney();
        player->Choose(RegionGroup::Cursor | 1);
        EXPECT_TRUE(game->IsExiting());
        EXPECT_FALSE(game->HasCrashed());
    }

    static GameContext& Context() { return PlayedGame::GetContext(); }
    static const ObjectDefinition& GetFirstShop() {
        const auto& objects = Context().tables.objects;
        return *std::ranges::find_if(objects, [&](const ObjectDefinition& object) {
            return object.IsUnlocked() && object.HasFlag(ObjectFlag::InBuildMenu) &&
                   object.buildTab == objects[BunTrolley].buildTab;
        });
    }

    const TemporaryFolder home;
    std::optional<PlayedGame> game;
    std::unique_ptr<Player> player;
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

    StartProgram();
    player->Choose(RegionGroup::Choice | 0);

    ASSERT_TRUE(Context().game.IsRunning());
    EXPECT_EQ(Context().wallet.GetMoney(), money);
    EXPECT_EQ(GetFirstShop().GetPlacedCount(), 1);
    EXPECT_EQ(Context().formations.GetSlot(0)->GetCarCount(), 2);
    ASSERT_TRUE(Context().projects.GetSlot(0));
    EXPECT_TRUE(Context().projects.GetSlot(0)->IsWorking());
}

std::string NameDevice(const testing::TestParamInfo<InputDevice>& device) {
    constexpr const char* Names[] = {"Mouse", "Touch", "Pad", "Keys"};
    return Names[ToIndex(device.param)];
}

INSTANTIATE_TEST_SUITE_P(By, FirstDay,
                         testing::Values(InputDevice::Mouse, InputDevice::Touch, InputDevice::Pad,
                                         InputDevice::Keys),
                         NameDevice);

}  // namespace
}  // namespace game
