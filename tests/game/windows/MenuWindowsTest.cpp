#include <gtest/gtest.h>

#include "game/context/Settings.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/EnumArray.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/screens/views/Setting.h"
#include "game/windows/menus/HelpPagesWindow.h"
#include "game/windows/menus/SettingsWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "tests/game/RichStation.h"

namespace game {
namespace {

class PlayMenu : public testing::Test {
protected:
    PlayMenu() { EnterRichStation(game); }

    void ShowTab(int tab) {
        game.Click(game.PlaceOfCommand(CommandLabel::Menu));
        game.Click(game.PlaceOf(RegionType::Choice, RegionGroup::Cursor | tab));
    }

    void Choose(MenuEntry entry) {
        const int tab = *FindCategoryGroup(entry);
        ShowTab(tab);
        game.Tap(SDLK_RIGHT);
        for (auto above = GetCategoryGroup(tab).begin(); *above != entry; ++above) game.Tap(SDLK_DOWN);
        game.Tap(SDLK_RETURN);
    }

    PlayedGame game;
    GameContext& context = game.GetContext();
};

TEST_F(PlayMenu, AnswersItsKeysWithSounds) {
    game.Click(game.PlaceOfCommand(CommandLabel::Menu));
    game.Tap(SDLK_DOWN);
    EXPECT_TRUE(context.sounds.IsPlaying(Sound::Move));
    game.Tap(SDLK_ESCAPE);
    EXPECT_TRUE(context.sounds.IsPlaying(Sound::Back));
}

TEST_F(PlayMenu, OpensTheWindowOfEachEntry) {
    const std::pair<MenuEntry, WindowKind> cases[] = {
        {MenuEntry::Build, WindowKind::BuildMenu},
        {MenuEntry::Projects, WindowKind::ProjectSlots},
        {MenuEntry::Trains, WindowKind::FormationList},
        {MenuEntry::Lines, WindowKind::ZoneKind},
        {MenuEntry::Crew, WindowKind::Crew},
        {MenuEntry::Goods, WindowKind::GoodsList},
        {MenuEntry::Shop, WindowKind::GoodsShop},
        {MenuEntry::Records, WindowKind::BestScore},
        {MenuEntry::Accounts, WindowKind::PeriodStatistics},
        {MenuEntry::People, WindowKind::CharacterList},
        {MenuEntry::Cars, WindowKind::CarTypeCollection},
        {MenuEntry::Facilities, WindowKind::FacilitiesByFloor},
        {MenuEntry::Save, WindowKind::SaveNotice},
        {MenuEntry::Settings, WindowKind::Settings},
        {MenuEntry::Help, WindowKind::HelpPages},
    };
    for (const auto& [entry, kind] : cases) {
        SCOPED_TRACE(GetCategoryName(entry).ToUtf8());
        Choose(entry);
        EXPECT_TRUE(game.Shows(kind));
        CloseWindows(game);
        game.Frame(3);
    }
}

TEST_F(PlayMenu, ScrollsItsEntriesByTheWheel) {
    ShowTab(ToIndex(MenuEntry::More));
    constexpr int32_t Last = RegionGroup::TabCursor | 6;
    ASSERT_FALSE(game.FindRegion(RegionType::GridCell, Last));
    for (int notch = 0; notch < 3; ++notch) {
        game.Wheel(-1);
        game.Frame(2);
    }
    EXPECT_TRUE(game.FindRegion(RegionType::GridCell, Last));
}

TEST_F(PlayMenu, TheWheelAnswersNoQuestion) {
    const auto question = CreateSimpleMessageWindow(u"Leave?", YesNoLabels);
    game.Open(question);
    for (const int direction : {1, -1}) {
        game.Wheel(direction);
        game.Frame(2);
        EXPECT_EQ(question->GetSettingById(RegionGroup::Cursor), 0);
    }
    game.Tap(SDLK_RIGHT);
    EXPECT_EQ(question->GetSettingById(RegionGroup::Cursor), 1);
}

TEST_F(PlayMenu, LeadsToTheLandForSale) {
    const Editor& editor = game.GetManager().GetFieldScreen().editor;
    Choose(MenuEntry::Extend);
    EXPECT_EQ(editor.GetMode(), EditMode::Inspect);
    EXPECT_EQ(editor.GetInspectTarget(), InspectTarget::Extension);
    game.Tap(SDLK_ESCAPE);

    Choose(MenuEntry::NewArea);
    ASSERT_TRUE(game.FrameUntil([&] { return game.Shows(ScreenId::Field); }, 60));
    EXPECT_EQ(editor.GetInspectTarget(), InspectTarget::NewArea);
    EXPECT_TRUE(context.messages.HasTextMessage(u"Choose an area to open."));
}

TEST_F(PlayMenu, StartsAndPausesTheMission) {
    ShowTab(ToIndex(MenuEntry::Office));
    game.Tap(SDLK_x);
    ASSERT_TRUE(context.missions.IsActive());

    game.Tap(SDLK_x);
    game.Tap(SDLK_LEFT);
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(context.missions.IsPaused());
    EXPECT_TRUE(game.Shows(WindowKind::PlayMenu));
}

TEST_F(PlayMenu, SwitchesTheSpeedByButtonAndKey) {
    ShowTab(0);
    game.Click(game.PlaceOf(RegionType::Button, RegionGroup::Shortcut | +Shortcut::Speed));
    EXPECT_TRUE(context.settings.IsFastSpeed());
    game.Tap(SDLK_y);
    EXPECT_FALSE(context.settings.IsFastSpeed());
}

TEST_F(PlayMenu, QuitsWithTheGameSaved) {
    context.game[GameInt::WasSaved] = 0;
    Choose(MenuEntry::Quit);
    game.Tap(SDLK_RIGHT);
    game.Tap(SDLK_RETURN);
    EXPECT_EQ(context.game[GameInt::WasSaved], 1);
    EXPECT_TRUE(game.FrameUntil([&] { return game.IsExiting(); }, 20));
}

TEST_F(PlayMenu, ChangesSettingsByKeysAndClicks) {
    game.Open(vorel::MakeRef<SettingsWindow>());
    game.Click(game.PlaceOf(RegionType::Button, Setting::Walls | 1));
    EXPECT_EQ(context.game[GameInt::WallsHidden], 1);
    game.Tap(SDLK_RIGHT);  // the click has taken the cursor along
    EXPECT_EQ(context.game[GameInt::WallsHidden], 0);

    for (int i = 0; i < 3; ++i) game.Tap(SDLK_UP);
    game.Frame(20);
    context.profile[ProfileInt::SoundVolume] = 2;
    game.Click(game.PlaceOf(RegionType::RightEndArrow, RegionGroup::Cursor | 10));
    EXPECT_EQ(context.profile[ProfileInt::SoundVolume], 3);
    const auto dragTo = [&](RegionType::Id end) {
        game.Drag(game.PlaceOf(RegionType::Slider, Setting::SoundVolume),
                  game.PlaceOf(end, RegionGroup::Cursor | 10));
        return context.profile[ProfileInt::SoundVolume];
    };
    EXPECT_EQ(dragTo(RegionType::RightEndArrow), 5);
    EXPECT_EQ(dragTo(RegionType::LeftEndArrow), 0);
}

TEST_F(PlayMenu, TurnsTheHelpByATapOnTheTitle) {
    const auto help = vorel::MakeRef<HelpPagesWindow>();
    game.Open(help);
    game.Click(game.PlaceOf(RegionType::SilentHold, KeyWidgetValue(vorel::VirtualKey::Left)));
    EXPECT_GT(help->GetSettingById(RegionGroup::Page), 1);
    game.Tap(SDLK_RETURN);
    EXPECT_EQ(help->GetSettingById(RegionGroup::Page), 0);
}

}  // namespace
}  // namespace game
