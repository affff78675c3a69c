#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace game {

/// How the loading of a profile or a station ended.
enum class LoadResult {
    Loaded,
    Started,     // a new game
    Restored,    // from a copy, since the file was of no use or gone: tell the player
    Missing,     // nothing was ever stored
    Damaged,     // and so are all copies
    Unreadable,  // the system refuses one that may be sound, and the newest; another try may succeed
    NoMap,       // the stage's layout is missing
};

constexpr bool Succeeded(LoadResult result) {
    return result == LoadResult::Loaded || result == LoadResult::Started || result == LoadResult::Restored;
}

/// The files that hold one record: the main one, a second copy, the one before, and the platform's copy.
class SaveFiles {
public:
    static SaveFiles OfProfile();
    static SaveFiles OfStage(int stage);
    bool IsProfile() const { return mainFile == 0; }
    /// Makes those of all records that don't exist yet, empty. Raises an error when it can't.
    static void PrepareSaveSlots();

    /// Replaces the main file and the second copy, and leaves the one before: it belongs to the station's.
    /// Wherever that ends, each file is whole. Any thread.
    void Write(const vorel::Bytes& bytes) const;
    /// Writes a station and the profile with its purse, of which the disk has either both or neither. Those
    /// that were there become the ones before, as far as they are sound.
    static void WriteGame(int stage, const vorel::Bytes& station, const vorel::Bytes& profile);
    /// Writes another game, by the numbers of its files. All that was there is set aside as a whole: wherever
    /// that ends, one of the two is in place.
    static void WriteAnotherGame(const std::map<int32_t, vorel::Bytes>& files);
    void WritePlatformCopy(const vorel::Bytes& bytes) const;

    /// Offers one copy after the other, the newest first, until `load` takes one without raising an error,
    /// and goes back to that. One that can't be read is not passed over.
    LoadResult Recover(const std::function<void(const vorel::Bytes&)>& load) const;
    /// Puts one of the copies in the place of what is newer, and sets that aside. A failure is only logged.
    void GoBackTo(const vorel::Bytes& bytes) const;
    struct Copy {
        LoadResult result;
        vorel::Bytes bytes = nullptr;  // once loaded
    };
    /// The main file, or the second copy where that is damaged, but nothing older. Any thread.
    Copy ReadNewest() const;
    /// The one before; empty: there is none that can be read.
    vorel::Bytes ReadBackup() const;
    /// What the main file holds and the second copy doesn't; empty: both are alike, or one is damaged. Since
    /// every save goes into both, the player has put it there. Raises an error when one can't be read.
    vorel::Bytes ReadPutBack() const;

    int32_t GetMainFile() const { return mainFile; }
    int32_t GetBackupFile() const;
    int32_t GetSecondFile() const;
    std::array<int32_t, 3> GetFiles() const { return {mainFile, GetSecondFile(), GetBackupFile()}; }

private:
    explicit SaveFiles(int32_t mainFile) : mainFile(mainFile) {}

    vorel::Text GetPlatformName() const;
    void KeepBackup() const;

    int32_t mainFile;
};

}  // namespace game
