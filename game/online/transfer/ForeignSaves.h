#pragma once

#include <cstdint>
#include <map>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

// Saves that have come from elsewhere. None takes the place of the player's own before it was read, and the
// player's own are set aside.

namespace game {

class GameContext;

using ForeignSaves = std::map<int32_t, vorel::Bytes>;  // by the numbers of the save files

/// Whether the bytes are what the save file of this number holds.
bool FitsSaveFile(int32_t file, const vorel::Bytes& bytes);

/// Whether each station among them can be entered with the profile among them. No game runs afterwards.
bool CanContinue(GameContext& context, const ForeignSaves& files);

// False: the files can't be written, and none was replaced.

inline constexpr vorel::Text SavesNotReplaced =
    u"The saves have come, but can't be written. Is the disk full? Your own are unchanged.";

/// Replaces all saves by these, of which the profile is one: nothing of the game before stays in play. The
/// new profile is then the one in use, and the web client waits for another start.
bool ReplaceSaves(GameContext& context, ForeignSaves files);
/// Replaces the first station's save, and lets the profile know of it.
bool ReplaceFirstStation(GameContext& context, const vorel::Bytes& station);

}  // namespace game
