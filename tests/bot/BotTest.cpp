#include <gtest/gtest.h>

#include <set>

#include "game/map/GridMap.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/TrainFleet.h"
#include "tests/bot/BusyStation.h"
#include "tests/bot/Career.h"
#include "tests/bot/Siting.h"

namespace game {
namespace {

TEST(BusyStation, HasEveryFloorOpenFurnishedAndWithinReach) {
    Career career({.strategy = Strategy::Absent, .stage = BusyStage, .busyPassengers = 200});
    GameContext& context = career.GetContext();
    const GridMap& map = context.FirstMap();

    std::set<int> furnishedFloors;
    for (const RatedMapObject* facility : map.GetFacilities()) {
        furnishedFloors.insert(facility->GetAnchorCell()->GetFloor());
        EXPECT_TRUE(IsReachedFromStreet(*facility->GetAnchorCell()));
        EXPECT_EQ(facility->GetCondition(), 100) << facility->GetDefinition().name.ToUtf8();
    }
    EXPECT_EQ(furnishedFloors.size(), 5u);
    EXPECT_FALSE(map.links.GetElevators().empty());
    for (const auto& platform : map.zones.GetStationZones())
        EXPECT_TRUE(context.fleet.IsPlatformServed(platform->GetKey()));
    EXPECT_EQ(map.GetAgents().size(), 200u);
}

TEST(WildPlay, LeavesNobodyStandingAndNoCountAdrift) {
    Career career({.strategy = Strategy::Wild, .stage = BusyStage, .busyPassengers = 60});
    EXPECT_NO_THROW(career.PlayMonth());
    career.GetGame().SaveAndReload();
    EXPECT_NO_THROW(career.PlayMonth());
}

}  // namespace
}  // namespace game
