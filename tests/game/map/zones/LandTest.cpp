/*
 * Covers how land is opened, grown, laid and shown. Lay turns a use into a hall or a platform, and
 * IsOneRegion tells whether an area can be walked as a whole. The ground is tried with each mix of
 * uses for its two later areas, and the other floors with rotating uses. The remaining tests
 * follow works from their start to the laid cells and check which orders are refused, what a
 * preview leaves and which floors are visible together.
 */
#include <gtest/gtest.h>

#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/routes/FloorLinks.h"
#include "tests/game/map/FiveFloors.h"

namespace game {
namespace {

enum class Use { Hall, TrackBefore, TrackAfter };
constexpr Use AllUses[] = {Use::Hall, Use::TrackBefore, Use::TrackAfter};

MapZone& Lay(FiveFloors& station, int floor, int key, Use use) {
    if (use == Use::Hall) return station.LayHall(floor, key);
    // Facing Up puts the track in the first row of the area, before the platform, and Down puts it
    // behind.
    return station.LayPlatform(floor, key, use == Use::TrackBefore ? FiveFloors::Up : FiveFloors::Down);
}

bool IsOneRegion(const GridMap& map, const MapZone& zone) {
    const std::vector<MapCell*> cells = map.CellsInRect(zone.GetFloor(), zone.GetBounds());
    return std::ranges::all_of(cells, [&](const MapCell* cell) {
        // Cells without a region would all compare equal, so that value is ruled out first. An
        // empty area passes without touching its front cell.
        return cell->GetRegion() != MapCell::NoRegion && cell->GetRegion() == cells.front()->GetRegion();
    });
}

TEST(Land, HoweverTheGroundIsOpenedAllOfItIsReachedFromTheStreet) {
    for (const Use first : AllUses) {
        for (const Use second : AllUses) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(first) << ", " << static_cast<int>(second));
            FiveFloors station;
            // The list is evaluated from left to right, so area 1 is laid before area 2, which
            // opens only next to it.
            MapZone* const zones[] = {station.map.zones.FindZoneByKey(0),
                                      &Lay(station, FiveFloors::Ground, 1, first),
                                      &Lay(station, FiveFloors::Ground, 2, second)};
            // The checks run before each growth, so the areas are also tested while some are wide
            // and others still narrow.
            for (MapZone* grown : zones) {
                for (const MapZone* zone : zones) {
                    EXPECT_TRUE(IsOneRegion(station.map, *zone));
                    EXPECT_TRUE(
                        station.ReachesFromStreet(station.Cell(FiveFloors::Ground, 40, zone->GetAnchorY())));
                }
                station.GrowFully(*grown);
                // On the ground an area ends at 24 cells, short of the 30 visible ones that other
                // floors fill, as the footpath lies beyond it.
                EXPECT_EQ(grown->GetWidth(), 24);
            }
            EXPECT_TRUE(station.ReachesFromStreet(station.Cell(FiveFloors::Ground, 29, 20)));
            // One link for each of the three areas.
            EXPECT_EQ(station.map.links.GetLinkRecords().size(), 3u);
            EXPECT_EQ(station.map.zones.CountAllFreeSubRanges(), 0);
        }
    }
}

struct Floors : testing::Test, FiveFloors {};

TEST_F(Floors, EachOpensAreaByAreaAndGrowsToTheEdge) {
    for (const int floor : {Ground + 1, Ground + 2, Ground - 1, Ground - 2}) {
        SCOPED_TRACE(floor);
        for (int key = 0; key < 3; ++key) {
            // The floor number shifts the uses. Floor 3 starts with a hall and floor 4 with a
            // track before its platform, so the same neighbours do not repeat on each floor.
            MapZone& zone = Lay(*this, floor, key, AllUses[(key + floor) % 3]);
            // After areas 0 and 1 there is one more to open, after the third there is none.
            EXPECT_EQ(map.zones.CountZoneRecordsBelowFloorValue(floor), key < 2 ? 1 : 0);
            GrowFully(zone);
            EXPECT_EQ(zone.GetWidth(), map.GetVisibleRect().width);
            EXPECT_TRUE(IsOneRegion(map, zone));
        }
    }
    // The four floors laid here and the ground.
    EXPECT_EQ(CountReadyFloors(map), 5);
    EXPECT_EQ(map.zones.ListTrackRowEnds().size(), map.zones.GetStationZones().size());
}

TEST_F(Floors, OpenOneForEachOfferAndOnlyNextToAnOpenOne) {
    const auto opens = [&](int floor) {
        // Tries to open the floor and then reports its state. The calls below depend on their
        // order: a refused try leaves the offer in place, a successful one uses it up.
        BeginHall(context, floor, 0, Opens::AreaAndFloor);
        return map.IsFloorOpen(floor);
    };
    EXPECT_FALSE(opens(Ground + 1)) << "without an offer";
    OfferFloor(context);
    EXPECT_FALSE(opens(Ground + 2)) << "out of reach";
    EXPECT_TRUE(opens(Ground + 1));
    EXPECT_FALSE(opens(Ground - 1)) << "the offer is taken";
}

TEST_F(Floors, LandIsSoldOnceAndOnlyNextToWhatIsOpen) {
    MapZone& platform = *map.zones.FindZoneByKey(0);
    const GridRect& strip = platform.GetSubRange(Left);
    const auto countWorks = [&] { return map.zones.GetZoneLinks().size(); };
    // The second order for the same strip must not add a second work.
    for (int time = 0; time < 2; ++time) {
        FinishZoneOpening(context, platform, Cell(Ground, strip.x, strip.y));
        EXPECT_EQ(countWorks(), 1u);
    }
    BeginHall(context, Ground, 2, Opens::Area);
    EXPECT_EQ(countWorks(), 1u) << "the area before it is closed";
    BeginHall(context, Ground + 1, 0, Opens::Area);
    // Opens::Area does not open a floor, so an area on a closed floor is refused.
    EXPECT_EQ(countWorks(), 1u) << "its floor is closed";
    BeginHall(context, Ground, 1, Opens::Area);
    EXPECT_EQ(countWorks(), 2u);
}

TEST_F(Floors, WorksTakeTheirTimeAndAreLaidWhenTheCameraArrives) {
    BeginHall(context, Ground + 1, 0, WhatOpens(Ground + 1));
    map.zones.OpenZoneSubRange(*map.zones.FindZoneByKey(0), Left);
    // Starts at 1 and so stops one tick short of the end, where nothing may count as finished yet.
    for (int step = 1; step < AreaWorkRecord::Duration; ++step) map.zones.TickZoneLinks();
    EXPECT_EQ(Cell(Ground + 1, 40, 9).GetRotation(), 2);
    EXPECT_FALSE(IsFloorReady(map, Ground + 1));
    EXPECT_EQ(CountFinishedHalls(map), 0);
    // The left strip is taken by its works, which leaves the right one.
    EXPECT_EQ(map.zones.CountFreeSubRanges(Ground), 1);

    map.zones.TickZoneLinks();
    // The record is gone after the last tick, but the cells still show works. Laying them is a
    // separate step, done once the game runs.
    EXPECT_TRUE(map.zones.GetZoneLinks().empty());
    EXPECT_EQ(GroundAt(Ground + 1, 40, 9), ObjectId::Works);
    EXPECT_TRUE(game.StepUntil([&] { return GroundAt(Ground + 1, 40, 9) == ObjectId::Hall; }, 2));
    EXPECT_EQ(GroundAt(Ground, 29, 8), ObjectId::Platform);
}

TEST_F(Floors, NeighbouringAreasGrowTogether) {
    LayHall(Ground + 1, 0);
    // Row 12 lies between the two areas and belongs to neither. It stays a plot until both sides
    // are laid and then joins them.
    EXPECT_EQ(GroundAt(Ground + 1, 40, 12), ObjectId::Plot);
    LayPlatform(Ground + 1, 1, Down);
    EXPECT_EQ(GroundAt(Ground + 1, 40, 12), ObjectId::Hall);

    LayPlatform(Ground, 1, Up);
    EXPECT_EQ(Cell(Ground, 54, 12).GetTileId(), ObjectId::Crossing);  // between two tracks
    EXPECT_EQ(Cell(Ground, 55, 12).GetOccupant(), nullptr);
    // The second track lies in row 13, so the signal that stood in row 12 has to move behind it.
    EXPECT_EQ(Cell(Ground, 54, 14).GetTileId(), ObjectId::CrossingSignal);
}

TEST_F(Floors, APlatformIsMarkedUntilItHasALine) {
    StationZone& platform = LayPlatform(Ground - 1, 0, Up);
    EXPECT_EQ(map.zones.FindTrackRowEnd(platform), &Cell(Ground - 1, 83, 8));
    GrowFully(platform);
    const auto countMarked = [&] {
        return map.CollectCells([](const MapCell& cell) { return cell.HasMark(CellMark::NoLine); }).size();
    };
    // The full platform has 30 by 3 cells, and its track adds one row across all 84 columns, 174
    // in total.
    EXPECT_EQ(countMarked(), 30 * 3 + 84u);
    platform.SetKind(1);
    EXPECT_EQ(countMarked(), 0u);
}

TEST_F(Floors, APreviewLeavesNothingBehind) {
    PreviewZoneLayout(map, 1, Ground, Up);
    // Column 3 is far outside the visible part, so the preview lays its track through the margins
    // too.
    EXPECT_EQ(Cell(Ground, 3, 13).GetTileId(), ObjectId::Track);
    EXPECT_EQ(Cell(Ground, 40, 14).GetRotation(), 2);
    EXPECT_NE(Cell(Ground, 40, 14).GetRegion(), MapCell::NoRegion);

    ClearCellOverrides(map, Ground);
    EXPECT_EQ(Cell(Ground, 40, 14).GetTileId(), ObjectId::ClosedArea);
    // The region has to go with the tiles, otherwise people could walk on an area that is still
    // closed.
    EXPECT_EQ(Cell(Ground, 40, 14).GetRegion(), MapCell::NoRegion);
}

TEST_F(Floors, AreShownTogetherOnlyFromTheGroundUp) {
    for (const int floor : {Ground - 1, Ground - 2, Ground + 1}) LayHall(floor, 0);
    context.shownFloors.ShowFloor(Ground);

    // Each step starts from what the one before it left, so the order matters. A string has one
    // character for each floor from the lowest up, with the ground in the middle.
    const struct {
        const char* name;
        int toggled;
        std::string_view shown;
    } steps[] = {
        {"the last one stays", Ground, "..x.."},
        {"another joins it", Ground + 1, "..xx."},
        {"a basement is alone", Ground - 1, ".x..."},
        {"a closed floor hides nothing", Ground + 2, ".x..."},
        {"also among basements", Ground - 2, "x...."},
        {"back above the ground", Ground + 1, "...x."},
    };
    for (const auto& step : steps) {
        context.shownFloors.ToggleFloorShown(step.toggled, FloorChange::Quiet);
        std::string shown;
        for (int floor = 0; floor < 5; ++floor) shown += context.shownFloors.IsFloorShown(floor) ? 'x' : '.';
        EXPECT_EQ(shown, step.shown) << step.name;
    }
}

TEST_F(Floors, ABasementStaysWhileItIsLaidOut) {
    ShownFloors& floors = context.shownFloors;
    floors.ShowFloor(Ground);
    floors.PreviewFloor(Ground - 1);
    // While the basement is previewed, toggling the ground must not bring it back into view.
    floors.ToggleFloorShown(Ground, FloorChange::Quiet);
    EXPECT_TRUE(floors.IsFloorShown(Ground - 1));
    EXPECT_FALSE(floors.IsFloorShown(Ground));

    // Ending the preview returns to the floors that were shown before it.
    floors.EndPreview();
    EXPECT_TRUE(floors.IsFloorShown(Ground));
}

}  // namespace
}  // namespace game
