/*
 * Saves and restores the cells that one building covers, writing each as a column and a row and
 * turning these back into pointers to the map's own cells on reading.
 */
#include "game/map/zones/PlacedPartRecord.h"

#include "game/map/GridMap.h"
#include "game/map/storage/MapStorage.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

void PlacedPartRecord::Write(vorel::OutputStream& output) const {
    WriteInts(output, {anchorKey, floor});
    WriteCount(output, cells.size());
    for (const MapCell* cell : cells) WriteInts(output, {cell->GetX(), cell->GetY()});
}

void PlacedPartRecord::Read(vorel::InputStream& input, const GridMap& map) {
    anchorKey = BinarySerializer::ReadInt32(input);
    // The floor has to be known before the cells, because each stored column and row is looked up
    // on it.
    floor = ReadFloorIndex(input, map);
    cells.clear();
    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count) {
        const int32_t x = BinarySerializer::ReadInt32(input);
        const int32_t y = BinarySerializer::ReadInt32(input);
        cells.push_back(&map.RequireCell({floor, x, y}));
    }
}

}  // namespace game
