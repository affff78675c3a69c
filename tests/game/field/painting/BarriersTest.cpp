/*
 * Runs a train line past a level crossing and checks the barriers beside it. For a platform on
 * either side, the test finds the crossing in the track's row, then steps the game and the
 * barriers together. It compares each barrier's time with where the train's cars are on the
 * screen.
 */
#include <algorithm>
#include <cstdlib>

#include "game/data/ids/ObjectId.h"
#include "game/field/painting/Barriers.h"
#include "game/simulation/trains/TrainFleet.h"
#include "tests/game/simulation/TestStation.h"

namespace game {
namespace {

constexpr int Down = 5;  // the last time of their picture

bool IsOnCrossing(const GameContext& context, const StationZone& platform, const MapCell& crossing) {
    return std::ranges::any_of(context.fleet.GetTrains(), [&](const std::unique_ptr<Train>& train) {
        return train->GetZoneKey() == platform.GetKey() &&
               std::ranges::any_of(train->GetCars(), [&](const TrainCar& car) {
                   // Only x is compared, as the zone key already ties the train to this platform's
                   // track. A car less than one cell's width away on either side counts as on the
                   // crossing.
                   return std::abs(car.GetPoint().x - crossing.GetScreenPoint().x) < CellWidth;
               });
    });
}

TEST(Barriers, AreDownBeforeATrainComesAndUpBehindIt) {
    for (const int side : {FiveFloors::Up, FiveFloors::Down}) {
        SCOPED_TRACE(testing::Message() << "the track on side " << side);
        TestStation station;
        StationZone& platform = station.LayPlatform(FiveFloors::Ground, 1, side);
        ASSERT_TRUE(SetZoneKind(station.context, platform, station.context.tables.lines[1]));
        const auto isCrossing = [&](const MapCell* cell) {
            return cell->GetTileId() == ObjectId::Crossing && cell->GetY() == platform.FindTrackY();
        };
        const std::vector<MapCell*>& path = station.map.GetStripCells();
        const auto crossing = std::ranges::find_if(path, isCrossing);
        ASSERT_NE(crossing, path.end());
        const auto isBarrier = [&](const MapCell& cell) {
            return cell.GetTileId() == ObjectId::CrossingBarrier &&
                   std::abs(cell.GetY() - (*crossing)->GetY()) == 1;
        };
        const std::vector<MapCell*> barriers = station.map.CollectCells(isBarrier);
        ASSERT_FALSE(barriers.empty());

        Barriers moving;
        int stepsCrossed = 0, stepsUp = 0;
        for (int step = 0; step < 2 * TestStation::Trip; ++step) {
            station.SetClock(12);
            station.game.Step();
            // The barriers are updated after the game's step, so they and the check below see the
            // same car positions.
            moving.Update(station.context);
            const bool isCrossed = IsOnCrossing(station.context, platform, **crossing);
            for (const MapCell* barrier : barriers) {
                const int time = moving.GetTime(*barrier);
                if (isCrossed) {
                    // This holds from the first crossed step on, so lowering has to begin before a
                    // car arrives.
                    ASSERT_EQ(time, Down) << "in step " << step;
                }
                // Counts barriers, not steps: two raised barriers add 2 in one step.
                stepsUp += time == 0 ? 1 : 0;
            }
            stepsCrossed += isCrossed ? 1 : 0;
        }
        // Without a crossing train the assertion in the loop would never run.
        EXPECT_GT(stepsCrossed, 0);
        EXPECT_GT(stepsUp, TestStation::Trip / 2);
    }
}

}  // namespace
}  // namespace game
