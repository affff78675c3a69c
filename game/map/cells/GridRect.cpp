/*
 * Stores a rectangle as x, y, width and height, and reads the four back in that same order as
 * 32-bit integers.
 */
#include "game/map/cells/GridRect.h"

#include "game/map/storage/MapStorage.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

void GridRect::Write(vorel::OutputStream& output) const {
    WriteInts(output, {x, y, width, height});
}

void GridRect::Read(vorel::InputStream& input) {
    for (int32_t* value : {&x, &y, &width, &height}) *value = vorel::BinarySerializer::ReadInt32(input);
}

}  // namespace game
