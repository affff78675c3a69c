#pragma once

#include <cstdint>
#include <map>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

// Saves that have come from elsewhere. None takes the place of the player's own before it was read and the
// player's own was copied aside.

namespace game {

class GameContext;

/// Whether the bytes are what the save file of this number holds.
bool FitsSaveFile(int32_t file, const vorel::Bytes& bytes);

// False: the files can't be written, and none was replaced.

inline constexpr vorel::Text SavesNotReplaced =
    u"The saves have come, but can't be written. Your own are unchanged.";

/// Replaces the save files of these numbers, of which the profile's is one. The new profile is then the one
/// in use, and the web client waits for another start.
bool ReplaceSaves(GameContext& context, std::map<int32_t, vorel::Bytes> files);
/// Replaces the first station's save, and lets the profile know of it.
bool ReplaceFirstStation(GameContext& context, const vorel::Bytes& station);

}  // namespace game
