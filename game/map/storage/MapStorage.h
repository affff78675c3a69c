#pragma once

#include <cstdint>

#include "game/context/saving/StoredArrays.h"
#include "game/map/cells/GridRect.h"
#include "game/simulation/StoredValues.h"

// What the stored forms of the map share. A save may be damaged, so each reader refuses what no map can hold.

namespace game {

class GridMap;
class MapCell;

void WriteCell(vorel::OutputStream& output, const MapCell& cell);

int32_t ReadFloorIndex(vorel::InputStream& input, const GridMap& map);
MapCell& ReadCell(vorel::InputStream& input, const GridMap& map);
void RequireOnFloor(const GridMap& map, int floor, const GridRect& rect, const char* what);

}  // namespace game
