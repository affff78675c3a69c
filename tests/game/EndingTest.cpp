#include <gtest/gtest.h>

#include <functional>

#include "game/context/Levels.h"
#include "game/context/Records.h"
#include "game/context/Saves.h"
#include "game/context/Wallet.h"
#include "game/data/MasterDataTables.h"
#include "game/windows/menus/HelpPagesWindow.h"
#include "game/windows/menus/PlayMenuWindow.h"
#include "game/windows/reports/LevelUpWindow.h"
#include "tests/game/Players.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

// However the program ends, the next start has all that was there.

namespace game {
namespace {

using vorel::MakeRef;

GameContext& Context() {
    return PlayedGame::GetContext();
}

void EnterQuietStation(PlayedGame& game) {
    game.EnterStage(FirstStage);
    SkipLessons(Context());
    CloseWindows(game);
}

void CloseAndConfirm(PlayedGame& game) {
    game.ChangeWindow(SDL_WINDOWEVENT_CLOSE);
    ASSERT_TRUE(game.FrameUntil([] { return PlayedGame::ShowsMessage(); }, 5));
    game.Frame(5);
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(game.IsExiting()) << DescribeTopScreen();
}

struct Purse {
    int64_t money;
    int32_t tokens;
    friend bool operator==(const Purse&, const Purse&) = default;
};
Purse GetPurse() {
    return {Context().wallet.GetMoney(), Context().wallet.GetTokens()};
}

Purse PlayAgain(const TemporaryFolder& home) {
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(Context().game.IsRunning());
    return GetPurse();
}

TEST(Ending, LosesNothing) {
    const struct {
        const char* name;
        std::function<void(PlayedGame&)> end;
    } ends[] = {
        {"the window's button", CloseAndConfirm},
        {"the system asks", [](PlayedGame& game) { game.Push({.type = SDL_QUIT}), game.Frame(); }},
        {"the frames run out", [](PlayedGame&) {}},
    };
    const struct {
        const char* name;
        std::function<vorel::Ref<GameWindow>()> make;
        int32_t owedTokens = 0;
    } windows[] = {
        {"play", nullptr},
        {"the menu", [] { return MakeRef<PlayMenuWindow>(); }},
        {"a window that owes nothing", [] { return MakeRef<HelpPagesWindow>(); }},
        {"a window that owes something",
         [] { return CreateLevelUpWindow(FirstStage, 0, 0); },
         Levels::LevelUpTokens},
    };
    for (const auto& end : ends) {
        for (const auto& window : windows) {
            SCOPED_TRACE(std::string(end.name) + " in " + window.name);
            const TemporaryFolder home;
            Purse purse{};
            {
                PlayedGame game({.home = home.Path()});
                EnterQuietStation(game);
                if (window.make) game.Open(window.make());
                Context().wallet.AddMoney(77);
                purse = GetPurse();
                end.end(game);
            }
            purse.tokens += window.owedTokens;
            EXPECT_EQ(PlayAgain(home), purse);
        }
    }
}

}  // namespace
}  // namespace game
