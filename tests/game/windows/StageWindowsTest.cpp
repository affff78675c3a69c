#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "game/context/Presenter.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/windows/stages/StageSelectWindow.h"
#include "tests/FaultyDisk.h"
#include "tests/game/RichStation.h"

namespace game {
namespace {

class StageChoice : public testing::Test {
protected:
    static constexpr int First = 0, Second = 1;

    StageChoice() {
        game.EnterStage(First);
        SkipLessons(context);
        CloseWindows(game);
        context.tables.stages[Second].Unlock();
    }

    void Choose(int stage) {
        game.Open(CreateStageSelect(SaveFirst::Yes));
        const int steps = stage - context.stages.GetCurrentStageId();
        for (int i = 0; i < std::abs(steps); ++i) game.Tap(steps > 0 ? SDLK_RIGHT : SDLK_LEFT);
        game.Tap(SDLK_RETURN);
    }

    void MoveTo(int stage) {
        Choose(stage);
        game.Tap(SDLK_RETURN);
        game.ConfirmAll();
    }

    PlayedGame game;
    GameContext& context = game.GetContext();
};

TEST(StageSelect, LeadsFromTheTitleIntoANewGame) {
    PlayedGame game;
    game.GoToTitle();
    game.Open(CreateStageSelect(SaveFirst::No));
    game.Tap(SDLK_RETURN);
    ASSERT_TRUE(game.Shows(WindowKind::StageActionMenu));
    game.Tap(SDLK_RETURN);
    game.ConfirmAll();

    EXPECT_EQ(game.GetManager().GetCount(), 1);
    EXPECT_TRUE(game.GetContext().game.IsRunning());
}

TEST_F(StageChoice, TheWheelGoesToTheEndsAndEscapeStays) {
    const auto window = CreateStageSelect(SaveFirst::Yes);
    game.Open(window);
    const auto turnWheel = [&](int direction) {
        for (int notch = 0; notch < 15; ++notch) {
            game.Wheel(direction);
            game.Frame(2);
        }
        return window->GetSettingById(RegionGroup::Cursor);
    };
    EXPECT_EQ(turnWheel(1), First);
    EXPECT_EQ(turnWheel(-1), context.tables.stages.GetSize() - 1);

    game.Tap(SDLK_ESCAPE);
    ASSERT_TRUE(game.Shows(WindowKind::Message));
    game.Tap(SDLK_RETURN);
    EXPECT_TRUE(game.Shows(ScreenId::Field));
    EXPECT_EQ(context.stages.GetCurrentStageId(), First);
}

TEST_F(StageChoice, SavesTheStationThatIsLeft) {
    context.game[GameInt::Reputation] = 77;
    MoveTo(Second);
    ASSERT_EQ(context.stages.GetCurrentStageId(), Second);
    EXPECT_NE(context.game[GameInt::Reputation], 77);

    MoveTo(First);
    EXPECT_EQ(context.stages.GetCurrentStageId(), First);
    EXPECT_EQ(context.game[GameInt::Reputation], 77);
}

TEST_F(StageChoice, IsOfferedOnceMoreToWhoeverWasLeavingWhenTheProgramEnded) {
    context.presenter.ShowStageSelect();
    game.Frame(20);
    for (const SDL_Keycode key : {SDLK_RIGHT, SDLK_RETURN, SDLK_RETURN}) game.Tap(key);
    game.Frame(3);
    ASSERT_TRUE(game.Shows(WindowKind::SaveNotice));

    context.saves.EndGame();
    ASSERT_EQ(context.saves.LoadProfile(), LoadResult::Loaded);
    ASSERT_EQ(context.saves.Continue(), LoadResult::Loaded);
    EXPECT_EQ(context.stages.GetCurrentStageId(), First);
    game.GetManager().PushFieldScreen();
    game.Frame(5);
    ASSERT_TRUE(game.Shows(WindowKind::StageSelect));
    game.GetManager().CloseTopScreens(1);
    game.Frame(5);
    EXPECT_TRUE(game.Shows(ScreenId::Field)) << "once";
}

TEST_F(StageChoice, AsksBeforeItLeavesAStationThatCannotBeSaved) {
    context.saves.FinishWriting();
    const auto moveOnAFullDisk = [&] {
        const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);
        Choose(Second);
        game.Tap(SDLK_RETURN);
        ASSERT_TRUE(game.FrameUntil(game.ShowsMessage, 40));
        game.Frame(5);
    };
    moveOnAFullDisk();
    game.Tap(SDLK_RETURN);  // "No" comes first
    game.Frame(20);
    ASSERT_TRUE(game.Shows(WindowKind::StageSelect)) << "it is asked once";
    EXPECT_EQ(context.stages.GetCurrentStageId(), First);
    CloseWindows(game);

    moveOnAFullDisk();
    game.Tap(SDLK_RIGHT);
    game.Tap(SDLK_RETURN);
    game.ConfirmAll();
    EXPECT_EQ(context.stages.GetCurrentStageId(), Second);
}

TEST_F(StageChoice, StartsOverOnlyAfterAYesAndThePayment) {
    context.game[GameInt::Reputation] = 77;
    MoveTo(Second);
    context.tables.stages[First].restartPrice = 7;
    const int32_t tokens = context.wallet.AddTokens(7);

    Choose(First);
    game.Tap(SDLK_LEFT);
    game.Tap(SDLK_RETURN);
    game.Tap(SDLK_RETURN);  // "No" comes first
    ASSERT_TRUE(game.Shows(WindowKind::StageActionMenu));
    EXPECT_EQ(context.wallet.GetTokens(), tokens);

    game.Tap(SDLK_RETURN);
    game.Tap(SDLK_RIGHT);
    game.Tap(SDLK_RETURN);
    game.ConfirmAll();
    EXPECT_EQ(context.stages.GetCurrentStageId(), First);
    EXPECT_NE(context.game[GameInt::Reputation], 77);
    EXPECT_EQ(context.wallet.GetTokens(), tokens - 7);
}

TEST_F(StageChoice, StartingOverCostsNothingThatWasEarnedAndNotGivenYet) {
    constexpr int ProjectFinished = 4, Collection = 19;  // notices; the second gives coins
    constexpr int32_t Free = -1, Price = 7, Gift = 50;
    for (const int32_t price : {Free, Price}) {
        SCOPED_TRACE(price);
        context.tables.stages[First].restartPrice = price;
        context.profile.GetStage(First)[StageInt::BestScore] = INT32_MAX;
        const int32_t tokens = context.wallet.AddTokens(Price);
        context.presenter.ShowReward({RewardType::Tokens, -1, Gift});
        context.presenter.ShowLevelUp(First, 0, 0);
        context.presenter.ShowGrowth(Growth::Town);
        context.presenter.ShowYearEnd({});  // then come the prizes
        context.rewards.CreateEntry(ProjectFinished, CharacterId::SampleSender, 0, u"");
        context.messages.PushMessage(
            {.type = MessageType::Notice, .value = CharacterId::SampleSender, .notice = Collection});
        ASSERT_TRUE(context.saves.SaveGameWithRetry());
        context.saves.EndGame();
        ASSERT_EQ(context.saves.LoadProfile(), LoadResult::Loaded);

        game.GetManager().PushTitleScreen();
        game.Open(CreateStageSelect(SaveFirst::No));
        for (const SDL_Keycode key : {SDLK_RETURN, SDLK_LEFT, SDLK_RETURN, SDLK_RIGHT, SDLK_RETURN})
            game.Tap(key);
        game.ConfirmAll();
        const int32_t prize = context.stages.FindRankingRival(1)->prizeTokens;
        EXPECT_EQ(context.wallet.GetTokens(),
                  tokens + Gift + Levels::LevelUpTokens + prize - std::max(price, 0));
        for (const int notice : {ProjectFinished, Collection})
            EXPECT_TRUE(context.rewards.RemoveFirstByReward(notice)) << notice;
        EXPECT_EQ(context.FirstMap().GetPartStep(), 0) << "the town's growth went with the station";
    }
}

TEST_F(StageChoice, KeepsTheStationWhenItCannotBeSavedThatStartingOverWasPaidFor) {
    context.game[GameInt::Reputation] = 77;
    context.tables.stages[First].restartPrice = 7;
    const int32_t tokens = context.wallet.AddTokens(7);
    MoveTo(Second);
    context.saves.FinishWriting();
    {
        const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);
        Choose(First);
        game.Tap(SDLK_LEFT);
        game.Tap(SDLK_RETURN);
        game.Tap(SDLK_RIGHT);
        game.Tap(SDLK_RETURN);
        ASSERT_TRUE(game.FrameUntil(game.ShowsMessage, 40));
        game.Frame(5);
        game.Tap(SDLK_RETURN);  // the news that the disk is full
        game.Frame(5);
        ASSERT_TRUE(game.FrameUntil(game.ShowsMessage, 40));
        game.Frame(5);
        game.Tap(SDLK_RIGHT);  // to leave all the same
        game.Tap(SDLK_RETURN);
        game.Frame(30);
    }
    game.ConfirmAll();
    EXPECT_EQ(context.stages.GetCurrentStageId(), First);
    EXPECT_EQ(context.game[GameInt::Reputation], 77);
    EXPECT_EQ(context.wallet.GetTokens(), tokens);
}

TEST_F(StageChoice, RefusesALockedStation) {
    Choose(Second + 1);
    EXPECT_TRUE(game.Shows(WindowKind::DialogText));
}

TEST_F(StageChoice, StaysWhenThePlayerOnlyConfirms) {
    for (const int stage : {First, Second, static_cast<int>(context.tables.stages.GetSize()) - 1}) {
        SCOPED_TRACE(stage);
        context.tables.stages[stage].Unlock();
        if (stage != First) MoveTo(stage);
        CloseWindows(game);
        game.Open(CreateStageSelect(SaveFirst::Yes));
        game.Tap(SDLK_RETURN);
        game.Tap(SDLK_RETURN);
        EXPECT_TRUE(game.Shows(ScreenId::Field));
        EXPECT_EQ(context.stages.GetCurrentStageId(), stage);
    }
}

}  // namespace
}  // namespace game
