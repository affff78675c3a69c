#pragma once

#include <cstdint>
#include <map>

#include "library/foundation/lists/Array.h"

// Saves that have come from elsewhere. None takes the place of the player's own before it was read.

namespace game {

class GameContext;

/// Whether the bytes are what the save file of this number holds.
bool FitsSaveFile(int32_t file, const vorel::Bytes& bytes);

/// Replaces the save files of these numbers, of which the profile's is one, all together or, with an error,
/// none. The new profile is then the one in use, and the web client waits for another start.
void ReplaceSaves(GameContext& context, std::map<int32_t, vorel::Bytes> files);
/// Replaces the first station's save, and lets the profile know of it.
void ReplaceFirstStation(GameContext& context, const vorel::Bytes& station);

}  // namespace game
