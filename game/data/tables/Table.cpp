/*
 * Raises a table's errors with its name in the message: an `IndexError` for a position without a
 * record, a `FormatError` for an id outside 0 to 65535.
 */
#include "game/data/tables/Table.h"

#include <string>

#include "library/foundation/values/Error.h"

namespace game {

namespace {

constexpr int MaxId = 0xFFFF;  // gaps take memory too

}  // namespace

void RecordTable::ThrowMissing(int position) const {
    throw vorel::IndexError(std::string("table ") + name + " has no record " + std::to_string(position));
}

void RecordTable::CheckId(int id) const {
    if (id < 0 || id > MaxId)
        throw vorel::FormatError(std::string("table ") + name + ": " + std::to_string(id) +
                                 " can't be an id");
}

}  // namespace game
