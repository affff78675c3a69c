#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"

// The player's own saves on their way to the server, as they lie on the disk. Each raises an error that names
// the town, or the player's progress, of which no newest copy can be read: what would stay behind is lost to
// a player who moves. On workers.

namespace game {

class SaveFiles;

/// Null: nothing is stored.
vorel::Bytes ReadToSend(const SaveFiles& record);
/// The save file of this number, for which the record's other copy may serve. An older one that can't be read
/// is left out.
vorel::Bytes ReadAnyCopy(int32_t file);

}  // namespace game
