/*
 * Lowers and raises the barriers at a level crossing. Update keeps one count of steps for each row
 * of the ground floor and moves it with the trains; GetTime reads the counts of the tracks beside
 * a barrier and turns the greatest into a picture time.
 */
#include "game/field/painting/Barriers.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/data/ids/ObjectId.h"
#include "game/map/GridMap.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;

constexpr int LoweringSteps = 10, LastTime = 5;
constexpr int WarningSteps = 2 * LoweringSteps;  // before a train sets out

bool IsCrossing(const MapCell* cell) {
    return cell && cell->GetTileIdEx(Occupant::Excluded) == ObjectId::Crossing;
}

}  // namespace

void Barriers::Update(const GameContext& context) {
    const GridMap& map = context.FirstMap();
    // Rows keep their counts between updates; new ones start at 0, with the barrier up.
    stepsDown.resize(static_cast<size_t>(map.GetFloorHeight(map.GroundFloorIndex())));
    for (const MapCell* cell : map.GetStripCells()) {
        if (!IsCrossing(cell)) continue;
        int& steps = stepsDown.at(static_cast<size_t>(cell->GetY()));
        const int change = context.fleet.IsTrainNear(*cell, WarningSteps) ? 1 : -1;
        // A train that comes back midway reverses the motion from where it stands, without a jump.
        steps = std::clamp(steps + change, 0, LoweringSteps);
    }
}

/// It guards all tracks up to the next barrier.
int Barriers::GetTime(const MapCell& barrier) const {
    // The footpath runs one cell to the left of the barrier. From there the walk goes up and down
    // until the crossing ends, so one busy track keeps the barrier down. Before the first Update
    // there are no rows, and the answer is 0.
    const GridMap& map = barrier.GetMap();
    const MapCell* path = map.GetNeighbourCell(barrier, GridDirection::Left);
    int steps = 0;
    for (const int direction : {GridDirection::Up, GridDirection::Down}) {
        const MapCell* cell = path ? map.GetNeighbourCell(*path, direction) : nullptr;
        for (; IsCrossing(cell); cell = map.GetNeighbourCell(*cell, direction))
            if (const auto row = static_cast<size_t>(cell->GetY()); row < stepsDown.size())
                steps = std::max(steps, stepsDown[row]);
    }
    // Whole division: 10 steps give time 5, 3 give 1, and 1 still gives 0.
    return steps * LastTime / LoweringSteps;
}

}  // namespace game
