#include "game/map/routes/Routes.h"

#include <benchmark/benchmark.h>

#include <random>

#include "game/data/ids/ObjectId.h"
#include "game/map/cells/RectEdits.h"
#include "tests/game/map/FiveFloors.h"

// Beside `PlainSearch`: a route through a hall takes at most 1.5 times as long, and placing a facility, with
// all that is rebuilt after it, 100 times.

namespace game {
namespace {

constexpr int HallWidth = 40, HallDepth = 16;

/// From end to end of a hall with rows of stalls, never from the cache.
void RouteThroughHall(benchmark::State& state) {
    FiveFloors station;
    GridMap hall(station.context);
    hall.AddFloor(HallWidth, HallDepth);
    SetBaseInRect(hall, 0, {0, 0, HallWidth, HallDepth}, ObjectId::Hall, 0);
    for (int y = 2; y < HallDepth; y += 4) {
        for (int x = 2; x < HallWidth; x += 4)
            hall.PlaceDefinition(FiveFloors::SoupCounter, {0, x, y}, FiveFloors::Down);
    }

    std::minstd_rand dice;
    const auto anyRow = [&] { return static_cast<int>(dice() % HallDepth); };
    for (auto _ : state) {
        hall.routes.ClearPathCaches();
        benchmark::DoNotOptimize(hall.routes.FindPath(0, {0, anyRow()}, {HallWidth - 1, anyRow()}).size());
    }
}
BENCHMARK(RouteThroughHall);

void PlaceFacilityAndRebuild(benchmark::State& state) {
    FiveFloors station;
    constexpr int Ground = FiveFloors::Ground;
    for (const int floor : {Ground, Ground - 1, Ground - 2, Ground + 1, Ground + 2}) {
        for (int key = floor == Ground ? 1 : 0; key < 3; ++key) {
            MapZone& hall = station.LayHall(floor, key);
            station.GrowFully(hall);
            for (int x = 30; x < 52; x += 2)
                station.map.PlaceDefinition(
                    FiveFloors::BunTrolley, {floor, x, hall.GetAnchorY()}, FiveFloors::Up);
        }
    }

    for (auto _ : state) {
        station.map.PlaceDefinition(FiveFloors::SoupCounter, {Ground, 40, 14}, FiveFloors::Down);
        station.map.RebuildFloorAfterEdit(Ground);
        station.map.GetRefreshList().clear();
    }
}
BENCHMARK(PlaceFacilityAndRebuild);

}  // namespace
}  // namespace game
