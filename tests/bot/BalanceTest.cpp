#include <gtest/gtest.h>

#include <cmath>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Unlocks.h"
#include "game/data/ids/HintId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/building/Building.h"
#include "tests/bot/Career.h"
#include "tests/bot/Selections.h"

namespace game {
namespace {

/// Of `story/first-year.table`, and Mr Waite's entrance. Only who waits with it is advised to go upstairs.
constexpr int FirstYearScripts[] = {2,   139, 140, 141, 142, 143, 144, 145, 146, 147, 148,
                                    149, 150, 151, 157, 158, 159, 160, 170, 205, 206, 207};

constexpr int MonthsOfFirstHour = 14;

void ExpectStoryTold(GameContext& context) {
    for (const int script : FirstYearScripts)
        EXPECT_GT(context.tables.scripts[script].runCount, 0) << "script " << script << " has not run";
    for (const MenuEntry entry : {MenuEntry::Projects, MenuEntry::Missions, MenuEntry::Shop})
        EXPECT_TRUE(context.unlocks.IsCategoryUnlocked(entry)) << GetCategoryName(entry).ToUtf8();
}

void ExpectUnlocks(GameContext& context) {
    MasterDataTables& tables = context.tables;
    const auto isMet = [](const CharacterDefinition& one) {
        return one.role == Role::Passenger && one.state == CharacterState::Known;
    };
    const auto isMade = [](const ObjectDefinition& one) {
        return one.IsUnlocked() && !one.HasFlag(ObjectFlag::StartsUnlocked);
    };
    EXPECT_GE(Select(tables.objects, isMade).size(), 25u);
    EXPECT_GE(Select(tables.cars, &CarTypeDefinition::IsUnlocked).size(), 4u);
    EXPECT_GE(Select(tables.lines, &MapSpotDefinition::IsUnlocked).size(), 3u);
    EXPECT_GE(Select(tables.characters, isMet).size(), 20u);
    EXPECT_GE(Select(tables.characters, &CharacterDefinition::HasRecommended).size(), 5u);
}

void ExpectPace(const Chronicle& chronicle) {
    const struct {
        Milestone milestone;
        double latestMinute;
    } targets[] = {
        {Milestone::Train, 1.0 / 3},
        {Milestone::Purchase, 0.5},
        {Milestone::Point, 2},
        {Milestone::Level, 5},
        {Milestone::Resident, 20},
        {Milestone::SecondPlatform, 35},
        {Milestone::Rush, 55},
        {Milestone::ThirdSlot, 60},
    };
    for (const auto& [milestone, latestMinute] : targets)
        EXPECT_LE(chronicle.FindMinuteOf(milestone).value_or(HUGE_VAL), latestMinute) << GetName(milestone);
}

/// Whoever is stopped more often than that no longer sees his station live.
void ExpectFlow(const MonthRecord& month) {
    constexpr size_t MostStops = 5;
    EXPECT_LE(month.stops.size(), MostStops) << testing::PrintToString(month.stops);
}

/// Only a player can have a look at the shop.
void ExpectNoHintForWhatIsDone(GameContext& context) {
    for (const HintDefinition& hint : context.tables.hints) {
        const bool isDue = context.scripts.AllConditionsHold(hint.startConditions);
        const bool isDone = context.scripts.AllConditionsHold(hint.endConditions);
        EXPECT_TRUE(!isDue || isDone || hint.id == HintId::VisitShop) << hint.text.ToUtf8();
    }
}

TEST(FirstYear, TellsItsStoryAndGivesItsUnlocksInGoodTime) {
    Career career({});
    MonthRecord month;
    int passengers = 0, givenUp = 0;
    for (int played = 0; played < MonthsPerYear; ++played) {
        month = career.PlayMonth();
        passengers += month.passengers;
        givenUp += month.givenUp;
        EXPECT_LT(5 * month.wages, month.income) << "in month " << played + 1;
        ExpectFlow(month);
    }

    ExpectUnlocks(career.GetContext());
    ExpectPace(career.GetChronicle());
    EXPECT_LT(50 * givenUp, passengers);
    EXPECT_GT(month.rank, 30) << "the second town opens a year too soon";
    EXPECT_LE(month.rank, 65) << "the second town is more than a year away";

    ExpectNoHintForWhatIsDone(career.GetContext());
    career.PlayMonth();  // its last words come on the morning after
    ExpectStoryTold(career.GetContext());
}

TEST(FirstHour, GivesABeginnerRoomToGrow) {
    Career career({.strategy = Strategy::Beginner});
    const Chronicle& chronicle = career.GetChronicle();
    for (int month = 1; month <= MonthsOfFirstHour; ++month) ExpectFlow(career.PlayMonth());

    EXPECT_LE(chronicle.FindMinuteOf(Milestone::SecondPlatform).value_or(HUGE_VAL), 30);
    EXPECT_LE(chronicle.FindMinuteOf(Milestone::SecondFloor).value_or(HUGE_VAL), 60);
    EXPECT_LT(chronicle.GetLongestLull(0, 60), 5);
}

TEST(Poverty, EndsWithinAMonthWithOneShop) {
    TestGame game;
    GameContext& context = game.StartOn(FirstStage);
    ASSERT_EQ(PlaceObject(context, game.FindFreeCell(BunTrolley), {BunTrolley}, Pay::Money), Placed::Yes);
    context.wallet.SubtractMoney(context.wallet.GetMoney());

    const auto canBuild = [&](const ObjectDefinition& object) {
        const int64_t price = GetPlacementPrice(context, object.id);
        return object.kind == ObjectKind::Facility && object.HasFlag(ObjectFlag::InBuildMenu) &&
               object.IsUnlocked() && price > 0 && context.wallet.CanAffordMoney(price);
    };
    EXPECT_TRUE(
        game.StepUntil([&] { return std::ranges::any_of(context.tables.objects, canBuild); }, StepsPerMonth));
}

}  // namespace
}  // namespace game
