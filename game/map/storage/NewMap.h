#pragma once

#include "library/foundation/values/Ref.h"

// A new game's map is made by these three, in this order, with `GridMap::RebuildRuntimeData` before the last.

namespace game {

class GameContext;
class GridMap;

/// The main layout between its expansions, with the first site built. Null when it can't be read.
vorel::Ref<GridMap> CreateFromStage(GameContext& context, int stageIndex);
/// Its work on a main layout that has been read.
void SurroundWithTown(GridMap& map);
/// Closes all floors but the ground floor, and makes its platform.
void InitFloorsForNewGame(GridMap& map);
/// Finds the closed areas of the ground floor, and repeats its areas on every other.
void InitZoneRecordsForNewGame(GridMap& map);

}  // namespace game
