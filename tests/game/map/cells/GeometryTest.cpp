/*
 * Checks the arithmetic between cells and screen points, and how a map keeps its cells, objects
 * and draw order consistent while it is edited. The Isometric tests need no map at all. The others
 * share the five-floor station, and where exact sizes matter they build a small map of their own
 * from its context. Floor, column and row is the order of the numbers in a cell position.
 */
#include <gtest/gtest.h>

#include "game/data/ids/ObjectId.h"
#include "game/map/cells/DrawOrder.h"
#include "tests/game/map/FiveFloors.h"

namespace game {
namespace {

TEST(Isometric, EveryPointOfADiamondFindsItsCell) {
    // Steps of 7 give 15 columns and 15 rows, up to 98, with five points tried in each cell.
    for (int x = 0; x < 99; x += 7) {
        for (int y = 0; y < 99; y += 7) {
            const vorel::IntPair centre = CellToScreenPoint(x, y);
            // The outer points lie 26 to the sides but only 13 up and down, because a cell is
            // drawn as a diamond about twice as wide as it is high.
            for (const vorel::IntPair offset : {vorel::IntPair{0, 0}, {26, 0}, {-26, 0}, {0, 13}, {0, -13}}) {
                const vorel::IntPair cell = ScreenToCell(centre.x + offset.x, centre.y + offset.y);
                ASSERT_EQ(std::pair(cell.x, cell.y), std::pair(x, y));
            }
        }
    }
}

TEST(Isometric, AWayTurnsOnTheCellAxes) {
    const vorel::IntPair from = CellToScreenPoint(3, 4), to = CellToScreenPoint(8, 6);
    const auto cornerCell = [&](FirstLeg firstLeg) {
        const vorel::IntPair corner = IsoPairConvert(from, to, firstLeg);
        const vorel::IntPair cell = ScreenToCell(corner.x, corner.y);
        return std::pair(cell.x, cell.y);
    };
    // Going from (3, 4) to (8, 6), the first leg along x changes the column alone and turns at (8,
    // 4). Starting along y turns at (3, 6).
    EXPECT_EQ(cornerCell(FirstLeg::AlongX), std::pair(8, 4));
    EXPECT_EQ(cornerCell(FirstLeg::AlongY), std::pair(3, 6));
}

struct MapGeometry : testing::Test, FiveFloors {};

TEST_F(MapGeometry, FloorsAreAddedShiftedAndRemovedWithTheirCells) {
    GridMap small(context);
    for (int floor = 0; floor < 3; ++floor) small.AddFloor(4, 3);
    EXPECT_EQ(small.GetCellsScreenRect(0, 0, 0, 0), (ScreenRect{0, -180, 60, 209}));

    // Follows one cell by its address. Growing makes the floors 6 by 4, the shift moves the cell
    // from (1, 0) to (2, 1), and removing floor 0 brings it from floor 2 down to floor 1.
    const MapCell& cell = small.RequireCell({2, 1, 0});
    small.GrowAllFloors(2, 1);
    small.ShiftAllFloors(0, 0, 1, 1);
    small.RemoveFloor(0);
    small.RemoveFloor(2);  // there is none

    EXPECT_EQ(small.GetFloorCount(), 2);
    EXPECT_EQ(small.GetCell(1, 2, 1), &cell);
    EXPECT_EQ(std::pair(cell.GetScreenX(), cell.GetScreenY()), std::pair(30, -45));
    // The grown floor has columns 0 to 5, so 6 is the first one outside.
    EXPECT_EQ(small.GetCell(1, 6, 0), nullptr);
}

TEST_F(MapGeometry, ALargeObjectIsDrawnAfterWhatLiesLeftOfItAndBeforeWhatLiesRight) {
    GridMap small(context);
    small.AddFloor(7, 8);
    EXPECT_LT(small.RequireCell({0, 6, 5}).GetDrawKey(), small.RequireCell({0, 0, 6}).GetDrawKey());

    small.PlaceDefinition(SoupCounter, {0, 4, 6}, Down);
    // Plain row order would draw (5, 5) and (6, 5) before anything in row 6. The counter anchored
    // at (4, 6) also reaches into row 5, so what lies right of it there has to wait until it is
    // drawn.
    const CellPosition order[] = {
        {0, 2, 5}, {0, 3, 5}, {0, 4, 5}, {0, 0, 6}, {0, 4, 6}, {0, 5, 5}, {0, 6, 5}, {0, 5, 6}, {0, 0, 7}};
    EXPECT_TRUE(std::ranges::is_sorted(
        order, {}, [&](CellPosition at) { return small.RequireCell(at).GetDrawKey(); }));
}

TEST_F(MapGeometry, OrderingByBoxesDrawsFromTheBackToTheFront) {
    GridMap small(context);
    small.AddFloor(3, 3);
    for (MapCell* cell : small.GetFloorCells(0)) cell->SetBase(ObjectId::Platform, 0);
    AssignDrawOrderByBoxes(small);

    EXPECT_EQ(small.RequireCell({0, 0, 0}).GetDrawKey(), 0);
    // Nine cells get the ranks 0 to 8, and the front corner has the last one.
    EXPECT_EQ(small.RequireCell({0, 2, 2}).GetDrawKey(), 8 * DrawOrderStep);
}

TEST_F(MapGeometry, AnObjectKeepsItsFloorAndDisplacesOthersWhole) {
    map.PlaceDefinition(SoupCounter, {Ground, 35, 10}, Down);
    // The anchor is the last column and row of the counter, so its other cells lie at lower
    // numbers and point back to it.
    EXPECT_EQ(&Cell(Ground, 34, 9).GetAnchorCell(), &Cell(Ground, 35, 10));
    EXPECT_EQ(GroundAt(Ground, 34, 10), ObjectId::Platform);

    // Lands on a cell of the counter that is not its anchor. The whole counter must go, otherwise
    // its anchor cell would keep half an object.
    map.PlaceDefinition(BunTrolley, {Ground, 34, 9}, Down);
    EXPECT_EQ(map.GetFacilities(), std::vector{Cell(Ground, 34, 9).GetOccupant()});
    EXPECT_EQ(Cell(Ground, 35, 10).GetTileId(), ObjectId::Platform);
    EXPECT_EQ(Cell(Ground, 35, 10).GetRotation(), 1);
    EXPECT_EQ(Cell(Ground, 35, 10).GetLayerCount(), 0);
}

TEST_F(MapGeometry, WhatWouldReachOffTheFloorChangesNothing) {
    const size_t objects = map.GetPlacedObjects().size();
    // Here the anchor itself is off the floor, which gives null. In the next case the anchor is on
    // the floor but the counter would reach column -1, which throws before anything is changed.
    EXPECT_EQ(map.PlaceDefinition(SoupCounter, {Ground, 5, -1}, Down), nullptr);
    EXPECT_THROW(map.PlaceDefinition(SoupCounter, {Ground, 0, 5}, Down), vorel::IndexError);
    EXPECT_EQ(map.GetPlacedObjects().size(), objects);
    EXPECT_EQ(Cell(Ground, 0, 5).GetOccupant(), nullptr);
}

TEST_F(MapGeometry, NeighboursAreFoundOnceAndTheNearestFirst) {
    // The farther object is placed first, so the expected order cannot come from the order of
    // placing.
    RatedMapObject* const far = map.PlaceDefinition(BunTrolley, {Ground, 34, 8}, Down)->GetOccupant();
    RatedMapObject* const near = map.PlaceDefinition(SoupCounter, {Ground, 38, 9}, Down)->GetOccupant();
    const GridRect between{36, 9, 1, 1};

    EXPECT_EQ(CollectFacilitiesInRange(map, Ground, between, 1), std::vector{near});
    // The counter has more than one cell within range 2 and must still be listed once.
    EXPECT_EQ(CollectFacilitiesInRange(map, Ground, between, 2, {.onlyRated = true}),
              (std::vector{near, far}));
}

}  // namespace
}  // namespace game
