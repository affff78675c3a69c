/*
 * Pins down what the first station looks like before anything is built, and how a layout is read
 * from text. The tests on the new map only look at it: size, margins, gates, the first platform,
 * the areas still for sale and the footpath over the track. The layout test fills separate maps
 * from lists of numbers, where an empty slot is allowed but a broken list must throw.
 */
#include <gtest/gtest.h>

#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/Routes.h"
#include "game/map/storage/StageLoading.h"
#include "tests/TextBytes.h"
#include "tests/game/map/FiveFloors.h"

namespace game {
namespace {

struct NewMap : testing::Test, FiveFloors {};

TEST_F(NewMap, LiesBetweenItsMargins) {
    EXPECT_EQ(map.GetFloorCount(), 5);
    EXPECT_EQ(map.GetFloor(Ground).GetRect(), (GridRect{0, 0, 84, 24}));
    // Columns 27 to 56 are visible, which leaves a margin of 27 on either side of the 84.
    EXPECT_EQ(map.GetVisibleRect(), (GridRect{27, 0, 30, 24}));
    EXPECT_TRUE(
        std::ranges::equal(map.GetEntranceCells(), std::array{&Cell(Ground, 0, 2), &Cell(Ground, 83, 2)}));
    EXPECT_EQ(Cell(Ground, 38, 6).GetTileId(), ObjectId::EntryGate);
    EXPECT_EQ(Cell(Ground, 39, 6).GetTileId(), ObjectId::ExitGate);
    EXPECT_EQ(GroundAt(Ground, 83, 1), ObjectId::Road);
    // Column 26 is the last one of the left margin.
    EXPECT_EQ(GroundAt(Ground - 1, 26, 10), ObjectId::Rock);
}

TEST_F(NewMap, HasOnePlatformAndTwoClosedAreas) {
    ASSERT_EQ(map.zones.GetStationZones().size(), 1u);
    const StationZone& platform = *map.zones.FindZoneByKey(0);
    // An anchored rectangle names its last column and row. A width of 12 ending at 44 covers
    // columns 33 to 44, so the right strip begins at 45 and the left one covers 29 to 32.
    EXPECT_EQ(platform.GetRecord().anchored, (GridRect{44, 10, 12, 3}));
    EXPECT_EQ(platform.GetSubRange(Right), (GridRect{45, 8, 4, 3}));
    EXPECT_EQ(platform.GetSubRange(Left), (GridRect{29, 8, 4, 3}));
    EXPECT_EQ(map.zones.FindTrackRowEnd(platform), &Cell(Ground, 0, 11));
    EXPECT_EQ(platform.FindFirstTrackColumn(), 44);

    EXPECT_EQ(map.zones.FindZoneRecord(1, Ground)->anchored, (GridRect{44, 16, 12, 4}));
    EXPECT_EQ(map.zones.FindZoneRecord(0, Ground + 1)->anchored, (GridRect{44, 11, 12, 4}));
    // On a new map the next area is looked for on the ground before the other floors.
    EXPECT_EQ(FindFirstAreaOutward(map), map.zones.FindZoneRecord(1, Ground));
    EXPECT_TRUE(Cell(Ground, 44, 16).HasMark(CellMark::Closed));
    EXPECT_FALSE(Cell(Ground, 44, 21).HasMark(CellMark::Closed));
}

TEST_F(NewMap, LeadsItsFootpathOverTheTrack) {
    EXPECT_EQ(Cell(Ground, 44, 9).GetTileId(), ObjectId::WayOutMat);
    // The track runs along row 11, so the signals and barriers stand in the rows on either side of
    // it.
    for (const int y : {10, 12}) {
        EXPECT_EQ(Cell(Ground, 54, y).GetTileId(), ObjectId::CrossingSignal);
        EXPECT_EQ(Cell(Ground, 55, y).GetTileId(), ObjectId::CrossingBarrier);
    }
    // The platform and the footpath are separate regions, joined by the one link next to the mat.
    EXPECT_EQ(map.routes.GetWalkRegions().size(), 2u);
    ASSERT_EQ(map.links.GetLinkRecords().size(), 1u);
    EXPECT_EQ(map.links.GetLinkRecords()[0].position, (CellPosition{Ground, 45, 9}));
}

TEST_F(NewMap, ALayoutMayLeaveSlotsEmptyButNotBeBroken) {
    GridMap layout(context, 0, GridMap::NoStage);
    ApplyStageBytes(layout,
                    ToBytes("0\t1\t3\t2\t1\t37\t1\t0\t0\t0\t-1\t42\t1\t0\t0\t-1\t3\t0\t0\t0\t7\t0\t0"));
    // A slot left empty gives no cell at all, while its neighbours are still read to their proper
    // places.
    EXPECT_EQ(layout.GetCell(0, 1, 0), nullptr);
    EXPECT_TRUE(layout.GetCell(0, 2, 0)->HasFlag(CellFlag::Strip));
    EXPECT_EQ(layout.GetCell(0, 2, 1)->GetMarker(), 7);

    for (const char* broken :
         {"0\t1\t200\t2\t0", "0\t1\t3\t3\t1\t0\t0\t0", "0\t1\t1\t1\t1\t0\t0\t1\t0\t0\t0\t1"}) {
        // Each broken text gets a new map, so that whatever an earlier one left behind cannot
        // cause the error.
        GridMap other(context, 0, GridMap::NoStage);
        EXPECT_THROW(ApplyStageBytes(other, ToBytes(broken)), vorel::Error) << broken;
    }
    // An unknown number gives null instead of an error.
    EXPECT_EQ(LoadStage(context, DataFile::SiteLayouts, 9999, GridMap::NoStage), nullptr);
}

}  // namespace
}  // namespace game
