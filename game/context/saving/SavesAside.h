#pragma once

#include <cstdint>
#include <map>
#include <span>

#include "library/foundation/lists/Array.h"

// What becomes of the saves when another profile takes over. Those that can't stay where they are stay beside
// the new ones, under names that nothing overwrites.

namespace game {

class Profile;
class SaveFiles;

/// Whether there is a save of anything, be it readable or not.
bool HasAnySave();

/// The newest copy of the station that loads; null: there is none. The save files that are yet to come count
/// as there.
vorel::Bytes FindStation(int stage, const std::map<int32_t, vorel::Bytes>& coming = {});

// To set files aside is to give them new names. That needs neither the right to read them nor room on the
// disk. With an error, all are where they were.

/// The save files of these numbers, and an unfinished save that is damaged. Any other is finished first.
void SetAside(std::span<const int32_t> files);

/// All saves but the stations that load.
void SetSavesAside();

/// What the system doesn't let be read, so that another copy of the record counts. False: none loads, and
/// nothing has changed.
bool SetUnreadableAside(const SaveFiles& record);

/// Copies the save files of these numbers, which are about to be replaced.
void CopySavesAside(std::span<const int32_t> files);

/// Lets the profile name the stations that have a save, and no others: one that it doesn't name would be
/// overwritten, and one that is gone could not be begun. The save files that are yet to come count as there.
void NameSavedStations(const Profile& profile, const std::map<int32_t, vorel::Bytes>& coming = {});

}  // namespace game
