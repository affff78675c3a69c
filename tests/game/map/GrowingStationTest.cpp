/*
 * Runs a station for long stretches and checks effects that show only with time or across a save.
 * Shops on five floors must be used, gates must survive being replaced while in use, and finished
 * work must outlive a reload. Waiting is done through StepUntil with a limit in steps, so a
 * condition that never comes true fails the test.
 */
#include <gtest/gtest.h>

#include "game/data/tables/MasterDataTables.h"
#include "game/map/storage/StageLoading.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "tests/game/map/FiveFloors.h"

namespace game {
namespace {

TEST(GrowingStation, PassengersFindTheShopsOfEveryFloor) {
    FiveFloors station;
    constexpr int Ground = FiveFloors::Ground;
    station.LayHall(Ground, 1);
    for (const int floor : {Ground + 1, Ground + 2, Ground - 1, Ground - 2}) {
        for (const int key : {0, 1}) station.LayHall(floor, key);
    }
    ASSERT_TRUE(station.Build(FiveFloors::Stairs, {Ground, 41, 9}, FiveFloors::Right));
    ASSERT_TRUE(station.Build(FiveFloors::Escalator, {Ground + 1, 39, 14}, FiveFloors::Right));
    for (const int floor : {Ground - 2, Ground - 1})
        ASSERT_TRUE(station.Build(FiveFloors::Lift, {floor, 35, 9}, FiveFloors::Right));
    // The condition below holds for an empty list of facilities too, so it says something only
    // because a trolley stands on each floor first.
    for (int floor = 0; floor < station.map.GetFloorCount(); ++floor)
        station.map.PlaceDefinition(FiveFloors::BunTrolley, {floor, 43, 15}, FiveFloors::Down);

    const auto allWereUsed = [&] {
        return std::ranges::all_of(station.map.GetFacilities(),
                                   [](const RatedMapObject* shop) { return shop->GetUseCount() > 0; });
    };
    EXPECT_TRUE(station.game.StepUntil(allWereUsed, 4 * StepsPerMonth));
}

TEST(GrowingStation, GatesAreReplacedUnderPeoplesFeet) {
    TestGame game;
    GameContext& context = game.StartOn(FirstStage);
    GridMap& map = context.FirstMap();
    const auto someoneIsAtAGate = [&] {
        return std::ranges::any_of(map.GetObjects(ObjectList::EntryGates),
                                   [](const RatedMapObject* gate) { return gate->CountUsers() > 0; });
    };
    // Waits for a user before the swap in every round, otherwise the gates might be exchanged
    // while they stand idle. The wait after the loop shows that the last gates serve people as
    // well.
    for (int step = 1; step <= 4; ++step) {
        ASSERT_TRUE(game.StepUntil(someoneIsAtAGate, StepsPerMonth)) << step;
        RefreshAfterStagePart(map);
        ASSERT_TRUE(LoadNextStagePart(map));
    }
    EXPECT_TRUE(game.StepUntil(someoneIsAtAGate, StepsPerMonth));

    const size_t gates = map.GetObjects(ObjectList::EntryGates).size();
    GridMap& reloaded = game.SaveAndReload().FirstMap();
    EXPECT_EQ(reloaded.GetObjects(ObjectList::EntryGates).size(), gates);
    EXPECT_EQ(reloaded.GetPartStep(), 4);
}

TEST(GrowingStation, ASaveKeepsAnAreaThatTheCameraHasNotReached) {
    FiveFloors station;
    BeginHall(station.context, FiveFloors::Ground, 1, Opens::Area);
    // No step runs between finishing and saving, so the hall is not laid yet when it is written.
    station.map.zones.FinishZoneLinkFor(LayoutKind::Hall, FiveFloors::Ground, 1, AreaWorkRecord::NoDirection);

    EXPECT_EQ(station.game.SaveAndReload().FirstMap().zones.GetTrackZones().size(), 1u);
}

}  // namespace
}  // namespace game
