/*
 * Holds ten towns to the same expectations, with the test parameter choosing the town that
 * FreeLand sets up. The fixture lays areas by floor and key, joins the floors by lifts and checks
 * ways from the street. The tests then grow areas, accept offered floors, bring in the later parts
 * of the map and stop trains of full length. Expected sizes and step counts are mostly read from
 * the town's own tables, as they may differ from town to town.
 */
#include <gtest/gtest.h>

#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/storage/StageLoading.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFleet.h"
#include "tests/game/map/FreeLand.h"

namespace game {
namespace {

constexpr int TownCount = 10;
constexpr int CellsPerCar = 3;
constexpr int DoorsPerCar = 2;
constexpr int Aboard = DoorsPerCar + 1;  // the last place is kept for a celebrity
constexpr int LongWait = 2000;           // steps

// FreeLand is a base so that it is built before the members at the end of the struct, which read
// the ground floor and the first platform from its map.
struct EachTown : testing::TestWithParam<int>, FreeLand {
    EachTown() : FreeLand(GetParam()) {}

    /// On the ground, platforms of both sides take turns with halls. Other floors get halls, which join.
    MapZone& Lay(int floor, int key) const {
        // On the ground key 1 gives a platform facing Up, 2 a hall, 3 a platform facing Down and 4
        // one facing Up again.
        if (floor != ground || key % 3 == 2) return LayHall(floor, key);
        return LayPlatform(floor, key, key % 3 == 0 ? Down : Up);
    }

    std::vector<MapZone*> LayAllAreas() const {
        std::vector<MapZone*> zones{&firstPlatform};
        const auto layFloor = [&](int floor) {
            // Key 0 of the ground is the first platform, which exists already and heads the list.
            // The loop ends at the first key without a record, so keys must be without gaps.
            for (int key = floor == ground ? 1 : 0; map.zones.FindZoneRecord(key, floor); ++key)
                zones.push_back(&Lay(floor, key));
        };
        // Floors are laid from the ground outward, first up and then down, so that each one
        // follows a neighbour that is laid already.
        for (int floor = ground; floor < map.GetFloorCount(); ++floor) layFloor(floor);
        for (int floor = ground - 1; floor >= 0; --floor) layFloor(floor);
        return zones;
    }

    bool BuildLiftThroughAllFloors() {
        // A town of n floors takes n - 1 lifts, so a stock of n is enough. With a single floor
        // nothing is built and the answer is still true.
        context.tables.objects[Lift].AddStock(map.GetFloorCount());
        const GridRect platform = firstPlatform.GetBounds();
        // The same column and row on every floor put the lifts on top of each other, which lets
        // them join into one shaft.
        for (int floor = 0; floor + 1 < map.GetFloorCount(); ++floor)
            if (!Build(Lift, {floor, platform.x + 2, platform.y + 1}, Right)) return false;
        return true;
    }

    void ExpectAllReached(const std::vector<MapZone*>& zones) const {
        for (const MapZone* zone : zones) {
            const GridRect bounds = zone->GetBounds();
            // Tests the first and the last column of the second row: an area that starts at column
            // 29 and is 16 wide is tested at 29 and 44.
            for (const int x : {bounds.x, bounds.x + bounds.width - 1}) {
                EXPECT_TRUE(ReachesFromStreet(Cell(zone->GetFloor(), x, bounds.y + 1)))
                    << "area " << zone->GetRecordKey() << " of floor " << zone->GetFloor() << ", column "
                    << x;
            }
        }
    }

    void ExpectWaysThroughAllGates() const {
        const MapCell* const street = map.GetEntranceCells().back();
        EXPECT_TRUE(IsZoneReachable(street, firstPlatform));
        for (const ObjectList list :
             {ObjectList::TicketMachines, ObjectList::EntryGates, ObjectList::ExitGates}) {
            // This is a lower bound for each kind of fixture: three placed parts need at least
            // three ticket machines, three entry gates and three exit gates.
            EXPECT_GE(std::ssize(map.GetObjects(list)), map.CountPartPlacements());
            for (const RatedMapObject* fixture : map.GetObjects(list))
                EXPECT_TRUE(IsFacilityReachable(street, *fixture));
        }
        for (const RatedMapObject* machine : map.GetObjects(ObjectList::TicketMachines))
            EXPECT_FALSE(machine->GetMemberObjects().empty()) << "a machine sends nobody to a gate";
    }

    /// One that is just opening its doors.
    Train* FindTrainAt(const StationZone& platform) const {
        // The null result means "not yet", which lets callers use this search directly as the
        // condition of StepUntil.
        for (const auto& train : context.fleet.GetTrains()) {
            if (train->GetZoneKey() == platform.GetKey() && train->GetState() == Train::State::DoorsOpening)
                return train.get();
        }
        return nullptr;
    }

    const int ground = map.GroundFloorIndex();
    StationZone& firstPlatform = *map.zones.FindZoneByKey(0);
};

TEST_P(EachTown, EveryAreaOfEveryFloorIsOpenedExtendedAndReached) {
    const std::vector<MapZone*> zones = LayAllAreas();
    ASSERT_TRUE(BuildLiftThroughAllFloors());
    ExpectAllReached(zones);

    for (MapZone* zone : zones) {
        const int firstWidth = zone->GetWidth();
        GrowFully(*zone);
        EXPECT_GT(zone->GetWidth(), firstWidth);
        // A car takes three cells, so a town whose trains have up to 8 cars needs areas at least
        // 24 cells wide.
        EXPECT_GE(zone->GetWidth(), map.GetStageDefinition().maxCars * CellsPerCar);
    }
    // The bounds are read anew here, so this second pass tests the outer columns that growing has
    // just added.
    ExpectAllReached(zones);
    EXPECT_EQ(map.CountPartPlacements(), std::ssize(map.GetPartSites()));
    ExpectWaysThroughAllGates();
}

TEST_P(EachTown, OffersOneFloorAfterTheOtherOnceItHasGrown) {
    const auto isOfferedInTheMorning = [&] {
        // Sets the clock to one second before nine, then allows 200 steps for the offer to appear.
        // Resetting the clock on each call makes every call a new morning without running a whole
        // day.
        context.game[GameInt::SecondOfDay] = HoursToSeconds(9) - 1;
        return game.StepUntil([&] { return context.rewards.Has(NoticeAction::OfferFloor); }, 200);
    };
    // Must come before the hall is laid: the first morning shows that a station that has not grown
    // gets no offer.
    EXPECT_FALSE(isOfferedInTheMorning());
    LayHall(ground, 1);
    // Each round uses up the offer by opening a floor and finishing its works. The loop ends on
    // the first morning without an offer, and by then no floor may be left closed.
    while (isOfferedInTheMorning()) {
        ASSERT_FALSE(ListFloorsWithinReach(map).empty());
        BeginHall(context, ListFloorsWithinReach(map).front(), 0, Opens::AreaAndFloor);
        FinishWorks();
    }
    EXPECT_EQ(CountReadyFloors(map), map.GetFloorCount());
}

TEST_P(EachTown, ItsHallsAndItsSceneryGrowToTheirEnd) {
    ExpectWaysThroughAllGates();
    RefreshAfterStagePart(map);
    GrowFully(firstPlatform);  // the other halls come late

    const int siteSteps = static_cast<int>(GetSiteEntry(context, GetParam(), 0).layouts.size());
    for (int step = 1; step <= siteSteps; ++step) {
        // One refresh has already run before the loop. With 3 layouts the rounds expect steps 1, 2
        // and 2, so the last round shows that a site stays at its final layout when it is
        // refreshed again.
        for (const PartSite& site : map.GetPartSites()) EXPECT_EQ(site.step, std::min(step, siteSteps - 1));
        ExpectWaysThroughAllGates();
        RefreshAfterStagePart(map);
    }

    while (LoadNextStagePart(map)) ExpectWaysThroughAllGates();
    // The part step counts from 0, so 5 layouts end at step 4.
    EXPECT_EQ(map.GetPartStep() + 1, std::ssize(GetExpansionEntries(context, GetParam()).front()->layouts));
    EXPECT_TRUE(map.CollectCells([](const MapCell& cell) { return cell.IsVoid(); }).empty());

    const size_t machines = map.GetObjects(ObjectList::TicketMachines).size();
    EXPECT_EQ(game.SaveAndReload().FirstMap().GetObjects(ObjectList::TicketMachines).size(), machines);
}

TEST_P(EachTown, TheLongestTrainStopsWithAllDoorsAtThePlatformFromEitherSide) {
    const std::vector<const CarTypeDefinition*> cars(map.GetStageDefinition().maxCars,
                                                     &context.tables.cars[CarId::Starter]);
    StationZone& second = LayPlatform(ground, 1, Up);
    ASSERT_TRUE(SetZoneKind(context, second, context.tables.lines[1]));
    for (StationZone* platform : {&firstPlatform, &second}) {
        // Growing comes before the long trains are set, since a first platform is too short for
        // doors along the full length.
        GrowFully(*platform);
        context.formations.FindByKey(platform->GetKey())->SetCars(cars);
    }

    for (CharacterDefinition& character : context.tables.characters) character.state = CharacterState::Known;
    ASSERT_TRUE(
        Build(BunTrolley, {ground, firstPlatform.GetAnchorX() - 2, firstPlatform.GetBounds().y}, Down));

    for (const StationZone* platform : {&firstPlatform, &second}) {
        SCOPED_TRACE(testing::Message() << "platform " << platform->GetKey());
        ASSERT_TRUE(game.StepUntil([&] { return FindTrainAt(*platform); }, LongWait));
        // The wait has just ended on a train that was found, so the search can be repeated and its
        // result used without a null check.
        Train& train = *FindTrainAt(*platform);
        ASSERT_EQ(train.GetCars().size(), cars.size());

        // All doors that have a platform before them let their first passenger off in the same step
        for (TrainCar& car : train.GetCars()) car.SetToAlight(Aboard);
        const auto hasLetOff = [](const TrainCar& car) { return car.GetToAlight() < Aboard; };
        ASSERT_TRUE(
            game.StepUntil([&] { return std::ranges::any_of(train.GetCars(), hasLetOff); }, LongWait));
        // Two doors let off one passenger each, which leaves 3 - 2 = 1. A car with one door beyond
        // the platform would still hold 2. The check must follow in the very step in which the
        // first passenger leaves, before more of them do.
        for (const TrainCar& car : train.GetCars())
            EXPECT_EQ(car.GetToAlight(), Aboard - DoorsPerCar) << "car " << car.GetIndex();
    }
}

// The end of the range is excluded, so the towns are 0 to 9.
INSTANTIATE_TEST_SUITE_P(Towns, EachTown, testing::Range(0, TownCount));

}  // namespace
}  // namespace game
