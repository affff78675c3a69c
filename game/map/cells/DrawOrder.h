#pragma once

// Gives every cell its draw key: smaller keys are drawn first. `MapCell::GetDrawKey` sees to it by itself.

namespace game {

class GridMap;

/// Between the keys of two cells, for what stands and walks on the first.
constexpr int DrawOrderStep = 1000;

/// Row by row, with a detour around objects that span several rows.
void AssignDrawOrder(GridMap& map);
/// By comparing the boxes of all pairs of cells: for developers, far too slow for play.
void AssignDrawOrderByBoxes(GridMap& map);

}  // namespace game
