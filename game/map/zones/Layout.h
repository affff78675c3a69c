#pragma once

#include "game/map/cells/GridRect.h"

// Lays platforms, halls and extensions once their works have ended. Sides and directions are
// `vorel::GridDirection`s.

namespace game {

class GridMap;
class MapZone;

/// The row beside `area` on `side` becomes its track.
void LayStationZone(GridMap& map, int key, int floor, int side, const GridRect& area);
void LayTrackZone(GridMap& map, int key, int floor, const GridRect& area);
void ExtendZoneStrip(GridMap& map, MapZone& zone, int direction, const GridRect& strip);

/// Joins what has been laid to a platform or hall two rows away, by filling the row between.
void CloseGapBelow(GridMap& map, int floor, const GridRect& rect);
void CloseGapAbove(GridMap& map, int floor, const GridRect& rect);
/// Leads the footpath across the tracks of the areas that have been laid, with signals and barriers.
void FixStripTiles(GridMap& map);

/// Shows a closed area as a platform whose track lies on `side`, until `ClearCellOverrides`.
void PreviewZoneLayout(GridMap& map, int key, int floor, int side);

void OpenFloor(GridMap& map, int floor);
/// Opens a floor that the player has paid for, which makes the next one dearer.
void ApplyMapOperationCounted(GridMap& map, int floor);

}  // namespace game
