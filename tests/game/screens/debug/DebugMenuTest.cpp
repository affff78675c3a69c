/*
 * Opens the debug menu over a running stage and tests its cursor, each of its items and the
 * reloading of a checked save. The fixture starts a game in development mode and enters a station,
 * and the tests then put the menu on the item they need and work it by keys.
 */
#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/context/saving/Saves.h"
#include "game/screens/debug/DebugMenuScreen.h"
#include "game/windows/WindowKind.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

struct DebugMenu : testing::Test {
    DebugMenu() { EnterRichStation(game); }
    // These settings are static and outlive the game, so what an item has changed is put back for
    // the tests that follow.
    ~DebugMenu() override {
        vorel::GameConfig::BuildKind = vorel::GameConfig::DesktopBuildKind;
        vorel::ProfileSampler::SetShown(false);
        vorel::ProfileSampler::SetRecording(false);
    }

    vorel::Ref<DebugMenuScreen> OpenAt(int item) {
        const auto menu = vorel::MakeRef<DebugMenuScreen>();
        game.Open(menu);
        menu->SetSettingById(RegionGroup::Cursor, item);
        menu->SetSettingById(RegionGroup::FirstVisible, item);
        return menu;
    }

    PlayedGame game{{.settings = {{"DevelopmentMode", true}}}};
};

TEST_F(DebugMenu, TheCursorGoesRoundAndTheListFollows) {
    const auto menu = OpenAt(0);
    game.Tap(SDLK_UP);
    // The items run from 0 to 86, so Up from the first goes to the last. With 75 on top, 12 rows
    // are visible, 75 to 86.
    EXPECT_EQ(menu->GetSettingById(RegionGroup::Cursor), 86);
    EXPECT_EQ(menu->GetSettingById(RegionGroup::FirstVisible), 75);
    game.Tap(SDLK_DOWN);
    EXPECT_EQ(menu->GetSettingById(RegionGroup::FirstVisible), 0);
}

TEST_F(DebugMenu, TheGameGoesOnAfterEachItem) {
    for (int item = 0; item < 87; ++item) {
        SCOPED_TRACE(item);
        const auto menu = OpenAt(item);
        for (const SDL_Keycode key : {SDLK_RIGHT, SDLK_LEFT, SDLK_RETURN}) game.Tap(key);
        // An item that changes the stage needs more frames until the field is back.
        game.Frame(game.Shows(WindowKind::StageTransition) ? 40 : 3);
        // Some items close the menu themselves.
        if (menu->IsOpen()) menu->Close();
        CloseWindows(game);
        // An item may have turned this on, and then a later save would be loaded at once, as the
        // next test shows.
        game.GetContext().saves.SetSavesChecked(false);
        ASSERT_FALSE(game.HasCrashed());
        ASSERT_TRUE(game.Shows(ScreenId::Field));
    }
}

TEST_F(DebugMenu, ACheckedSaveIsLoadedAtOnce) {
    GameContext& context = game.GetContext();
    context.saves.SetSavesChecked(true);
    ASSERT_TRUE(context.saves.SaveGameWithRetry());
    const int64_t saved = context.wallet.GetMoney();
    // Weak, so that the test doesn't keep the old map alive. If it is gone, lock() gives null, and
    // the comparison below asks that there is a map at all.
    const vorel::Weak<GridMap> mapBefore = context.FindFirstMap();

    game.Frame(3);

    EXPECT_NE(context.FindFirstMap(), mapBefore.lock());
    EXPECT_EQ(context.wallet.GetMoney(), saved);
    EXPECT_TRUE(game.Shows(ScreenId::Field));
}

}  // namespace
}  // namespace game
