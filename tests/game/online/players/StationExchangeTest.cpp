/*
 * Checks that a station taken over from a stranger brings its own state but none of the gifts
 * packed into it. A first game is loaded with rewards, messages, a waiting script, income and
 * finished projects, and its save becomes the file offered under Ann's number. A second game takes
 * it over through StationExchangeScreen and is then searched for each of those gifts. The planted
 * amounts are far above the limits checked, so ordinary earnings pass and a single leak doesn't.
 */
#include <gtest/gtest.h>

#include "game/context/Presenter.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/RewardDefinition.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/online/players/StationExchangeScreen.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/FormationTable.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"

using vorel::Text;

namespace game {
namespace {

constexpr int32_t Yes = 0, No = 1;
constexpr int Ann = 11, Collection = 19;  // a notice that gives coins
constexpr int32_t Riches = 9000, Takings = 1'000'000, LittleMoney = 100;

/// One that makes something which has to be learned.
ProjectDefinition& GetTaughtProject(GameContext& context) {
    // The category is tested first because subject serves as an index into tables.objects, which
    // fits projects that make an object.
    for (ProjectDefinition& project : context.tables.projects)
        if (project.category == ProjectCategory::Object &&
            !context.tables.objects[project.subject].IsUnlocked())
            return project;
    throw vorel::Error("all is known from the start");
}

/// A letter, which no station holds unless its game was changed.
RewardDefinition& GetLetter(GameContext& context) {
    // Needs at least one notice with inProfile set. Keep the reference before clearing that flag,
    // since a later search would pass this notice over.
    return *std::ranges::find_if(context.tables.notices, &RewardDefinition::inProfile);
}

/// A station in which all that can give something does.
std::string MakeGenerousStation() {
    PlayedGame game;
    EnterRichStation(game);
    GameContext& context = game.GetContext();
    context.presenter.ShowReward({RewardType::Tokens, -1, Riches});
    RewardDefinition& letter = GetLetter(context);
    // Without the flag the letter is kept with the station's rewards and so travels in its file.
    letter.inProfile = false;
    for (const int notice : {Collection, letter.id})
        context.rewards.CreateEntry(notice, CharacterId::SampleSender, -1, u"");
    context.messages.PushMessage({.type = MessageType::Notice,
                                  .value = CharacterId::SampleSender,
                                  .text = u"News",
                                  .notice = Collection});
    // The Wait holds back the two commands behind it, so they are still pending when the station
    // is saved and would run in the game that takes it over.
    context.scripts.RunCommandList(
        {{Command::Wait, {1}}, {Command::GiveTokens, {Riches}}, {Command::UnlockStage, {SaveSlotCount - 1}}});
    for (RatedMapObject* const facility : context.FirstMap().GetFacilities()) facility->AddIncome(Takings);
    for (ProjectDefinition& project : context.tables.projects) project.state = ProjectState::Done;
    // A tag and a placeholder, either of which could upset a text that the name is put into.
    context.formations.GetSlots()[0]->SetName(u"<br>{0}");
    context.game[GameInt::Points] = Riches;
    EXPECT_TRUE(context.saves.SaveGameWithRetry());
    // Entry 0 is the profile; the station of stage n stands at n + 1.
    return ReadAllSaves()[1];
}

TEST(StationExchange, BringsAStrangersStationWithoutTheirRewardsAndNews) {
    const std::string station = MakeGenerousStation();
    SmallServer server;
    PlayedGame game({.settings = {{"SiteAddress", server.GetAddress()}}});
    game.EnterStage(0);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    server.Change([&](auto& store) {
        store.stations[Ann] = {{"town", "0"},
                               {"year", "0"},
                               {"name", "Halt"},
                               {"summary", "0,3,1,184300"},
                               {"file", '\0' + station}};
    });
    GameContext& context = game.GetContext();
    const ProjectDefinition& taught = GetTaughtProject(context);
    const int64_t money = context.wallet.GetMoney();

    Visit<StationExchangeScreen>(game);
    // The offers take the rows from 0 to OfferCount - 1; the row after them fetches new ones.
    Choose(game, StationExchange::OfferCount);
    Choose(game, No);  // it asks to share
    Choose(game, 0);
    Choose(game, Yes);
    ASSERT_TRUE(game.Shows(ScreenId::Field) || game.Shows(ScreenId::Window));
    // Without this the checks below would also pass if no station had been taken over at all.
    ASSERT_GE(context.game[GameInt::Points], Riches) << "the station itself has come";
    EXPECT_LT(context.wallet.GetMoney(), money + LittleMoney);
    // Delivers what is still queued, so that a notice brought along as a message would show up
    // among the entries too.
    context.messages.DeliverNotices();
    for (const RewardLists::Entry& entry : context.rewards.GetEntries()) {
        EXPECT_NE(entry->rewardIndex, Collection);
        EXPECT_NE(entry->rewardIndex, GetLetter(context).id);
    }
    for (RatedMapObject* const facility : context.FirstMap().GetFacilities())
        EXPECT_LT(facility->SettleSales(), LittleMoney);
    EXPECT_FALSE(context.tables.objects[taught.subject].IsUnlocked());
    EXPECT_EQ(taught.state, ProjectState::Available) << "it could never be learned here";
    const Text name = context.formations.GetSlots()[0]->GetName();
    EXPECT_FALSE(name.Contains(u"<") || name.Contains(u"{")) << name;

    // Gives a script that had come along time to get past its Wait before tokens and stages are
    // checked.
    game.Frame(60);
    CloseWindows(game);
    EXPECT_LT(context.wallet.GetTokens(), Riches);
    EXPECT_EQ(context.profile.GetStage(SaveSlotCount - 1)[StageInt::Unlocked], 0);
}

}  // namespace
}  // namespace game
