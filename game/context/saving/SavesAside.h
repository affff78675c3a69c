#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "library/foundation/lists/Array.h"

// What becomes of the saves when another profile takes over. Those that can't stay where they are stay beside
// the new ones, under names that nothing overwrites.

namespace game {

class Profile;
class SaveFiles;

/// Whether there is a save of anything, be it readable or not.
bool HasAnySave();
bool HasAnyStation();

/// Null: it can't be read.
vorel::Bytes ReadSave(int32_t file);

// To set files aside is to give them new names. That needs neither the right to read them nor room on the
// disk. With an error, all are where they were.

/// The save files of these numbers, and an unfinished save that is damaged or of another game. Any other is
/// finished first.
void SetAside(std::span<const int32_t> files);

/// The second copy, under the name that the player knows the record by.
void SetSecondAside(const SaveFiles& record);

/// All saves but the stations that load.
void SetSavesAside();

/// What the system doesn't let be read, so that another copy of the record counts. False: none loads, and
/// nothing has changed.
bool SetUnreadableAside(const SaveFiles& record);

/// Copies the save files of these numbers, which are about to be replaced.
void CopySavesAside(std::span<const int32_t> files);

/// Lets the profile name the stations that have a save, and no others: one that it doesn't name would be
/// overwritten, and one that is gone could not be begun.
void NameSavedStations(const Profile& profile,
                       const std::function<vorel::Bytes(int32_t file)>& read = ReadSave);

}  // namespace game
