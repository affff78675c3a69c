/*
 * Checks how people find their way, on one floor by paths over cells and between regions by doors,
 * stairs and lifts. Paths across a random hall are compared with costs worked out independently by
 * repeated sweeps over its cells. The link tests build a connection, look at the legs or the
 * facilities it makes reachable, and in two of them remove it again to see that nothing remains.
 */
#include <gtest/gtest.h>

#include <random>

#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/Routes.h"
#include "tests/game/map/FiveFloors.h"

namespace game {
namespace {

struct MapRoutes : testing::Test, FiveFloors {
    std::vector<PathPoint> PathOn(GridMap& on, vorel::IntPair start, vorel::IntPair target) {
        // A span owns nothing, so the points are copied to outlast later searches.
        const std::span<const PathPoint> path = on.routes.FindPath(0, start, target);
        return {path.begin(), path.end()};
    }

    std::vector<FacingAnchorEntry> LegsTo(const MapCell& from, const MapCell& to) {
        // The search runs between regions and is then turned into links to take, so the two cells
        // only stand for the regions they lie in.
        return map.routes.BuildLinkRoute(map.routes.FindRegionRoute(from.GetRegion(), to.GetRegion()))
            .value();
    }
};

TEST_F(MapRoutes, APathKeepsItsCornersAndFollowsTheCells) {
    GridMap hall(context);
    hall.AddFloor(6, 3);
    SetBaseInRect(hall, 0, {0, 0, 6, 3}, ObjectId::Hall, 0);
    // Points run from the target back to the start. The cell next to the start is kept even on a
    // straight way, which is why (1, 0) appears here.
    EXPECT_EQ(PathOn(hall, {0, 0}, {5, 0}), (std::vector<PathPoint>{{5, 0}, {1, 0}, {0, 0}}));
    EXPECT_EQ(PathOn(hall, {0, 0}, {1, 1}), (std::vector<PathPoint>{{1, 1}, {1, 0}, {0, 0}}));
    // A way to the cell one stands on is not empty but holds that cell twice. An empty path means
    // that there is no way.
    EXPECT_EQ(PathOn(hall, {2, 2}, {2, 2}), (std::vector<PathPoint>{{2, 2}, {2, 2}}));
    EXPECT_TRUE(PathOn(hall, {0, 0}, {6, 0}).empty());

    // Grass in the whole of column 3 cuts the hall in two.
    SetBaseInRect(hall, 0, {3, 0, 1, 3}, ObjectId::Grass, 0);
    EXPECT_TRUE(PathOn(hall, {0, 0}, {5, 0}).empty());
    EXPECT_FALSE(PathOn(hall, {3, 0}, {5, 0}).empty()) << "one may leave a cell that nobody can enter";
}

/// What the cheapest way to each cell costs, found the slow way.
std::vector<int> CheapestCosts(GridMap& hall, const GridPathfinder& costs) {
    const MapFloor& floor = hall.GetFloor(0);
    // Large enough to lose against any real cost, yet with room to add a step without overflow.
    // Sweeps from a cell not reached yet yield more than this value, so it stays unchanged until
    // it is replaced by -1.
    constexpr int Unreached = 1 << 30;
    std::vector<int> best(floor.GetCells().size(), Unreached);
    const auto bestOf = [&](const MapCell& cell) -> int& {
        return best[static_cast<size_t>(cell.GetY() * floor.GetWidth() + cell.GetX())];
    };
    best[0] = 0;
    // The exchange returns the costs before the last sweep and stores the present ones, so the
    // loop ends when a sweep has changed nothing. At first it returns an empty list, which makes
    // sure that one sweep runs.
    for (std::vector<int> before; std::exchange(before, best) != best || before.empty();) {
        for (const MapCell* cell : floor.GetCells()) {
            for (int direction = 0; direction < vorel::GridDirection::Count; ++direction) {
                const MapCell* const next = hall.GetNeighbourCell(*cell, direction);
                // Only the cell to be entered is tested, as a blocked cell may still be left.
                if (!next || next->HasDefinitionFlag(ObjectFlag::Blocked)) continue;
                const int cost = bestOf(*cell) + 1 + costs.GetEntryCost(0, next->GetX(), next->GetY());
                bestOf(*next) = std::min(bestOf(*next), cost);
            }
        }
    }
    // CostOf returns the same -1 for an empty path, so cells without a way compare equal.
    std::ranges::replace(best, Unreached, -1);
    return best;
}

int CostOf(std::span<const PathPoint> path, const GridPathfinder& costs) {
    int total = 0;
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const PathPoint end = path[i + 1];
        // Charges the cells of a leg without its end, which the next leg charges as its own
        // beginning. The path (5, 0), (1, 0), (0, 0) pays for columns 5, 4, 3, 2 and then 1, and
        // never for the start.
        for (int x = path[i].x, y = path[i].y; x != end.x || y != end.y;) {
            total += 1 + costs.GetEntryCost(0, x, y);
            x += std::clamp(end.x - x, -1, 1);
            y += std::clamp(end.y - y, -1, 1);
        }
    }
    return path.empty() ? -1 : total;
}

TEST_F(MapRoutes, APathIsTheCheapestThroughACrowdedHall) {
    constexpr int Side = 12;
    // The fixed seed gives the same hall in every run, so a failure can be repeated.
    std::mt19937 dice(7);
    const auto anyCell = [&] {
        // Columns and rows are drawn from 1 to 11, since an anchor on the edge can put part of a
        // counter off the floor. The braces fix the order of the draws, column before row.
        return CellPosition{
            0, static_cast<int>(1 + dice() % (Side - 1)), static_cast<int>(1 + dice() % (Side - 1))};
    };
    GridMap hall(context);
    hall.AddFloor(Side, Side);
    SetBaseInRect(hall, 0, {0, 0, Side, Side}, ObjectId::Hall, 0);
    for (int i = 0; i < 40; ++i)
        hall.PlaceDefinition(i % 2 == 0 ? SoupCounter : BunTrolley, anyCell(), 1 + i % 3);
    for (int i = 0; i < 30; ++i) PlaceTile(hall, anyCell(), ObjectId::Grass, 0);

    // The costs are taken from the finished hall, after the last object and tile have been placed.
    const GridPathfinder costs(hall);
    const std::vector<int> cheapest = CheapestCosts(hall, costs);
    // Slots count along the rows: 13 is column 1 of row 1.
    for (int slot = 1; slot < Side * Side; ++slot) {
        const std::vector<PathPoint> path = PathOn(hall, {0, 0}, {slot % Side, slot / Side});
        EXPECT_EQ(CostOf(path, costs), cheapest[static_cast<size_t>(slot)]) << "to cell " << slot;
    }
}

TEST_F(MapRoutes, StairsOfEveryKindAndFacingJoinTwoFloors) {
    for (const int floor : {Ground + 1, Ground + 2}) {
        for (const int key : {0, 1}) LayHall(floor, key);
    }
    const MapCell &below = Cell(Ground + 1, 33, 8), &above = Cell(Ground + 2, 33, 8);
    for (const int stairs : {Stairs, Escalator}) {
        for (int facing = 0; facing < 4; ++facing) {
            SCOPED_TRACE(testing::Message() << stairs << " facing " << facing);
            // From the second round on, this also shows that removing the previous stairs has cut
            // the link.
            ASSERT_FALSE(IsCellReachable(&below, &above));
            ASSERT_TRUE(Build(stairs, {Ground + 1, 39, 12}, facing));

            const std::vector<FacingAnchorEntry> legs = LegsTo(above, below);
            ASSERT_EQ(legs.size(), 1u);
            EXPECT_EQ(legs[0].way, LinkWay::Down);
            // The upper end of stairs carries the tile that follows their own number.
            EXPECT_EQ(legs[0].anchor.upperEntryCell->GetTileId(), stairs + 1);
            EXPECT_EQ(legs[0].anchor.upperExitCell->GetTileId(), stairs + 1);

            // By either end
            ASSERT_TRUE(
                RemoveAt(context, &legs[0].anchor.GetEntryCell(facing < 2 ? LinkWay::Up : LinkWay::Down)));
            // Facings 0 and 1 are removed by one end and 2 and 3 by the other, and neither floor
            // may keep a piece.
            EXPECT_TRUE(
                map.CollectCells([](const MapCell& cell) { return cell.GetKind() == ObjectKind::Stairs; })
                    .empty());
        }
    }
}

TEST_F(MapRoutes, TheStreetReachesTheTopFloorByStepsAndLift) {
    for (const int floor : {Ground + 1, Ground + 2}) {
        for (const int key : {0, 1}) LayHall(floor, key);
    }
    LayHall(Ground, 1);
    ASSERT_TRUE(Build(BunTrolley, {Ground + 2, 34, 9}, Down));
    const MapCell &street = *map.GetEntranceCells()[0], &top = Cell(Ground + 2, 33, 8);
    EXPECT_TRUE(ReachableFacilities(street).empty());

    // Two lifts in the same place share one shaft, so there is a single elevator with its top two
    // floors up.
    for (const int floor : {Ground, Ground + 1}) ASSERT_TRUE(Build(Lift, {floor, 38, 15}, Down));
    ASSERT_EQ(map.links.GetElevators().size(), 1u);
    EXPECT_EQ(map.links.GetShaftTopFloor(*map.links.GetElevators()[0]), Ground + 2);
    EXPECT_EQ(ReachableFacilities(street), map.GetFacilities());

    std::vector<std::pair<LinkType, LinkWay>> legs;
    for (const FacingAnchorEntry& leg : LegsTo(street, top)) legs.emplace_back(leg.anchor.linkType, leg.way);
    // The lift stands in the hall beyond the track, so two doors lead down to the crossing and up
    // again. Then follows one lift leg for each floor climbed.
    EXPECT_EQ(legs,
              (decltype(legs){{LinkType::Door, LinkWay::Down},
                              {LinkType::Door, LinkWay::Up},
                              {LinkType::Lift, LinkWay::Up},
                              {LinkType::Lift, LinkWay::Up}}));

    // Takes the upper lift away by a cell that is not its anchor. The lower one alone leads
    // nowhere, so no elevator is left and the trolley is cut off.
    ASSERT_TRUE(RemoveAt(context, &Cell(Ground + 1, 37, 14)));
    EXPECT_TRUE(map.links.GetElevators().empty());
    EXPECT_TRUE(ReachableFacilities(street).empty());
}

TEST_F(MapRoutes, ABridgeIsPreferredToTheLevelCrossing) {
    LayHall(Ground, 1);
    for (const int key : {0, 1}) LayHall(Ground + 1, key);
    // One lift stands on each side of the track, and the joined halls above form the bridge.
    ASSERT_TRUE(Build(Lift, {Ground, 35, 9}, Right));
    ASSERT_TRUE(Build(Lift, {Ground, 38, 15}, Right));

    const std::vector<FacingAnchorEntry> legs = LegsTo(Cell(Ground, 40, 9), Cell(Ground, 40, 15));
    // The way over the crossing would have two legs as well, so only the type of the first leg
    // tells which one was chosen.
    ASSERT_EQ(legs.size(), 2u);
    EXPECT_EQ(legs[0].anchor.linkType, LinkType::Lift);
}

}  // namespace
}  // namespace game
