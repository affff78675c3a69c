/*
 * Writes a station to bytes, reads it into a new map and compares the two. The fixture mixes
 * finished areas, stairs and a lift with works that are still running, because these depend on
 * records besides the cells. Loading has a fixed order: the new map enters the context, is read,
 * and then has its runtime data rebuilt. Further tests cover works without a record and bytes
 * changed at random.
 */
#include <gtest/gtest.h>

#include <random>

#include "game/data/ids/ObjectId.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/Routes.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "tests/game/map/FiveFloors.h"

namespace game {
namespace {

std::vector<uint8_t> Save(const GridMap& map) {
    vorel::ByteArrayOutputStream output;
    map.Write(output);
    const vorel::Bytes bytes = output.ToByteArray();
    return {bytes.begin(), bytes.end()};
}

/// All that a cell shows or tells, saved or not.
auto Describe(const MapCell& cell) {
    // Region and draw key are included so that a rebuild with a different outcome is noticed even
    // when the saved bytes agree.
    return std::tuple(cell.GetTileId(),
                      cell.GetRotation(),
                      cell.GetTileIdEx(Occupant::Excluded),
                      cell.GetRegion(),
                      cell.GetDrawKey(),
                      cell.IsAnimated(),
                      cell.HasMark(CellMark::Closed),
                      cell.HasMark(CellMark::NoLine));
}

/// A station with something of everything, and works under way.
struct MapSaving : testing::Test, FiveFloors {
    void SetUp() override {
        GrowFully(LayPlatform(Ground, 1, Up));
        LayHall(Ground + 1, 0);
        LayPlatform(Ground - 1, 0, Down);
        ASSERT_TRUE(Build(Stairs, {Ground, 42, 9}, Right));
        ASSERT_TRUE(Build(Lift, {Ground - 1, 35, 9}, Right));
        ASSERT_TRUE(Build(BunTrolley, {Ground + 1, 34, 10}, Down));
        // From here on things are begun but not finished: a hall, further areas, a strip beside
        // the first hall and a trolley. No step is run, so they are saved in the middle of their
        // works.
        BeginHall(context, Ground, 2, Opens::Area);
        AllowPlatform(context);
        FinishAreaPlacement(context, Ground + 1, 1, Down, Opens::Area);
        map.zones.OpenZoneSubRange(*map.zones.GetTrackZones().front(), Left);
        ASSERT_EQ(PlaceObject(context, &Cell(Ground + 1, 37, 10), {BunTrolley}, Pay::Nothing), Placed::Yes);
    }

    GridMap& Load(const std::vector<uint8_t>& bytes) {
        context.SetFirstMap(vorel::MakeRef<GridMap>(context));
        vorel::ByteArrayInputStream input(vorel::Bytes::Of(bytes));
        context.FirstMap().Read(input);
        context.FirstMap().RebuildRuntimeData();
        return context.FirstMap();
    }

    // Holds on to the first map, because Load puts another one into the context while the tests
    // still read the old one through map.
    const vorel::Ref<GridMap> original = context.FindFirstMap();
};

TEST_F(MapSaving, LosesNothing) {
    const std::vector<uint8_t> saved = Save(map);
    GridMap& loaded = Load(saved);

    // Saving the loaded map again must give the same bytes, which also covers records that have no
    // cell to compare.
    EXPECT_TRUE(Save(loaded) == saved);
    for (const MapCell* cell : map.CollectCells([](const MapCell&) { return true; })) {
        ASSERT_EQ(Describe(loaded.RequireCell(cell->GetPosition())), Describe(*cell))
            << cell->GetFloor() << ": " << cell->GetX() << ", " << cell->GetY();
    }
    EXPECT_EQ(loaded.links.GetLinkRecords().size(), map.links.GetLinkRecords().size());
    EXPECT_EQ(ReachableFacilities(*loaded.GetEntranceCells()[0]).size(), 1u);  // the other isn't built yet

    // Running the full duration finishes even works that had only just begun. They are then laid
    // directly, without waiting for the camera.
    for (int step = 0; step < AreaWorkRecord::Duration; ++step) loaded.zones.TickZoneLinks();
    loaded.zones.LayFinishedWorks();
    // The first hall was 12 wide and its left strip adds 4.
    EXPECT_EQ(loaded.zones.FindTrackZoneByFloorAndKey(Ground + 1, 0)->GetWidth(), 16);
    EXPECT_NE(loaded.zones.FindTrackZoneByFloorAndKey(Ground, 2), nullptr);
}

TEST_F(MapSaving, WorksThatNobodyRunsBecomePlotsAgain) {
    // Paints works on a cell without any record behind them, so nothing would ever finish them.
    // The works in row 19 do have a record and must stay.
    Cell(Ground + 2, 40, 9).SetBase(ObjectId::Works, 1);
    const GridMap& loaded = Load(Save(map));

    EXPECT_EQ(loaded.GetCell(Ground + 2, 40, 9)->GetTileId(), ObjectId::Plot);
    EXPECT_EQ(loaded.GetCell(Ground, 40, 19)->GetTileId(), ObjectId::Works);
}

TEST_F(MapSaving, DamageIsRefusedOrHarmless) {
    constexpr size_t ListBytes = 6000;  // at the end, behind the cells
    const std::vector<uint8_t> saved = Save(map);
    std::mt19937 dice(3);
    int refused = 0;
    for (int round = 0; round < 60; ++round) {
        std::vector<uint8_t> damaged = saved;
        // Hits one of the last 6000 bytes. The right side is evaluated first, so the new value is
        // drawn before the position. It may equal the old one, in which case nothing is damaged.
        damaged[damaged.size() - 1 - dice() % ListBytes] = static_cast<uint8_t>(dice());
        try {
            GridMap& loaded = Load(damaged);
            // A load that was accepted must also be usable, so the links and boarding cells are
            // put to work. Only vorel::Error counts as a refusal, and any other exception fails
            // the test.
            loaded.routes.BuildRegionGraph();
            for (const auto& platform : loaded.zones.GetStationZones())
                platform->PickBoardingCell().GetDrawKey();
        } catch (const vorel::Error&) {
            ++refused;
        }
    }
    // Without this the test would also pass if no damage were ever noticed.
    EXPECT_GT(refused, 0);
    EXPECT_THROW(Load({saved.begin(), saved.end() - 1}), vorel::Error);
}

}  // namespace
}  // namespace game
