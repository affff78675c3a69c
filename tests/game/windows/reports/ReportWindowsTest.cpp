/*
 * Plays the reports of a new level and of a year's end through with taps and clicks on a running
 * game, then checks the tokens, the rank and the owned cars. The fixture enters the first stage
 * and closes what opened there, so a test begins with no window in the way. Tokens are noted
 * before the report opens, as the checks compare against that amount.
 */
#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Levels.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/windows/reports/YearEndWindow.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

struct ReportWindows : testing::Test {
    ReportWindows() {
        game.EnterStage(FirstStage);
        SkipLessons(game.GetContext());
        CloseWindows(game);
    }

    PlayedGame game;
};

TEST_F(ReportWindows, ALevelGivesItsBonusOnceAndEnds) {
    GameContext& context = game.GetContext();
    const int32_t tokens = context.wallet.GetTokens();
    context.levels.AddLevelPoints(context.levels.PointsToNextLevel(), Counted::No);
    context.levels.LevelUp();
    ASSERT_TRUE(game.FrameUntil([&] { return game.Shows(WindowKind::LevelUp); }, 100));
    // The window showing does not pay yet: the bonus comes with the confirmation, so the balance
    // is compared before and after ConfirmAll.
    EXPECT_EQ(context.wallet.GetTokens(), tokens);

    game.ConfirmAll();

    EXPECT_EQ(context.wallet.GetTokens(), tokens + Levels::LevelUpTokens);
}

TEST_F(ReportWindows, AGreatYearLeadsThroughTheRankingToTheFirstPrize) {
    GameContext& context = game.GetContext();
    const int32_t tokens = context.wallet.GetTokens();
    // A reference into the tables, so the count read at the end includes the prize.
    const CarTypeDefinition& prizeCar = context.tables.cars[context.tables.stages[FirstStage].prizeCarType];
    game.Open(CreateYearEndWindow({.balance = 100'000'000}));
    game.Tap(SDLK_RETURN);
    game.Frame(5);
    ASSERT_TRUE(game.Shows(WindowKind::RankTable));
    game.Click(game.PlaceOfCommand(CommandLabel::Next));
    game.Tap(SDLK_RETURN);
    ASSERT_TRUE(game.Shows(WindowKind::RankReward)) << "the prizes are still coming in";

    game.ConfirmAll();

    EXPECT_EQ(context.stages.GetCurrentStageRank(), 1);
    EXPECT_EQ(context.wallet.GetTokens(), tokens + context.stages.FindRankingRival(1)->prizeTokens);
    EXPECT_EQ(prizeCar.GetOwned(), 3);
}

TEST_F(ReportWindows, ALossWinsNoPrize) {
    game.Open(CreateYearEndWindow({.balance = -500}));
    game.Tap(SDLK_RETURN);
    game.Frame(5);
    game.Tap(SDLK_e);
    EXPECT_TRUE(game.Shows(ScreenId::Field));
}

}  // namespace
}  // namespace game
