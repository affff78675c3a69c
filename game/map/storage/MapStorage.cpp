/*
 * Stores a cell as its floor, x and y, and checks positions and rectangles against the map that is
 * being read.
 */
#include "game/map/storage/MapStorage.h"

#include "game/map/GridMap.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

void WriteCell(vorel::OutputStream& output, const MapCell& cell) {
    WriteInts(output, {cell.GetFloor(), cell.GetX(), cell.GetY()});
}

int32_t ReadFloorIndex(vorel::InputStream& input, const GridMap& map) {
    return ReadInRange(input, 0, map.GetFloorCount() - 1, "a floor");
}

// Takes the numbers in the order of `WriteCell`. The floors must have been read already.
MapCell& ReadCell(vorel::InputStream& input, const GridMap& map) {
    const int32_t floor = BinarySerializer::ReadInt32(input);
    const int32_t x = BinarySerializer::ReadInt32(input);
    const int32_t y = BinarySerializer::ReadInt32(input);
    return map.RequireCell({floor, x, y});
}

// The corner is checked first, so that the room left for the size can't be negative: on a floor 20
// wide, x 15 allows a width up to 5, and x 20 only 0.
void RequireOnFloor(const GridMap& map, int floor, const GridRect& rect, const char* what) {
    const int width = map.GetFloorWidth(floor), height = map.GetFloorHeight(floor);
    CheckRange(rect.x, 0, width, what);
    CheckRange(rect.y, 0, height, what);
    CheckRange(rect.width, 0, width - rect.x, what);
    CheckRange(rect.height, 0, height - rect.y, what);
}

}  // namespace game
