#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/lists/GenericList.h"
#include "library/foundation/text/Text.h"
#include "library/storage/files/StoragePaths.h"

namespace vorel {

enum class BundleForm : uint8_t { Plain, Packed };

/// The numbered files of one kind: 0 for the player's saves, 1 for the game's data. Each holds its payload
/// scrambled and behind a checksum, so that it comes back as it was saved or not at all.
///
/// Files of kind 1 can be files that are shipped with the program. Those are only ever read, as they are: all
/// that would change them does nothing, and appending answers -1.
class SaveDataFile {
public:
    /// Without a key of its own it uses the scrambler's. The user's takes the place of both where the
    /// platform's client is used.
    explicit SaveDataFile(int32_t kind, const Text& subFolder = nullptr, const Bytes& key = nullptr);

    void Save(int32_t index, const Bytes& payload) const;
    /// Empty when nothing was saved, but null for a shipped file that is missing. A damaged file raises a
    /// `ChecksumMismatchException`.
    Bytes Load(int32_t index) const;
    int32_t GetSize(int32_t index) const;  // as stored; -1: no such file

    int32_t GetCount() const;  // one more than the highest index
    /// Takes the next index, up to 999, and returns it.
    int32_t AppendEmpty() const;
    void DeleteAll() const;

    static void SaveData(int32_t kind, int32_t index, const Bytes& payload) {
        SaveDataFile(kind).Save(index, payload);
    }
    static Bytes LoadData(int32_t kind, int32_t index) { return SaveDataFile(kind).Load(index); }
    static Text GetFileName(int32_t kind, int32_t index);

    /// Opens the storage of the current title: at the start, and whenever the title changes.
    static void InitDefaultStorage();

    // The shipped files that stand for those of kind 1, by index; null: none do

    static void SetPresetNames(const Array<Text>& names);

    // Saves of the player's that belong together

    struct Record {
        Array<int32_t> indexes;  // of all saves that are to hold it
        Bytes payload;
    };
    /// Replaces them as one: wherever that ends, all are the old ones or all the new.
    static void SaveTogether(std::span<const Record> records);
    /// Brings what `SaveTogether` had no time or room for into the numbered files. Until then those saves
    /// load from `UnfinishedName`, and no other can change. What the player has put there since stays.
    static void FinishSaving() { SaveDataFile(0).FinishRecords(); }
    static constexpr Text UnfinishedName = u"unfinished-save";
    /// Replaces all saves by these, from number 0 on. The old ones stay as they are, in a folder of their own
    /// beside the new, `FormerName` with a number.
    static void ReplaceAll(std::span<const Bytes> payloads);
    static constexpr Text FormerName = u"earlier-game-";

    // A copy beside a file. All answer false where the build keeps none, and when there is nothing to copy.

    /// Stores the files of a bundle that testers start from, as they are; none when any part of it is
    /// damaged. Development builds for other machines than desktops offer the shipped one while there are no
    /// saves.
    static void InstallTestData(const Bytes& bundle);

    // Nothing asks for these now

    bool Exists(int32_t index) const;
    int32_t Append(const Bytes& payload) const;
    void DeleteLast() const;

    // The shipped files that stand for those of kind 1, by index
    static int32_t AddPresetName(const Text& name);
    static void SetPresetName(int32_t index, const Text& name);
    static Text GetPresetName(int32_t index);

    // All saves in one piece
    static Bytes ExportAll(std::span<const int32_t> excluded, BundleForm form);
    /// Changes nothing when any part of the bundle is damaged.
    static void ImportAll(const Bytes& bundle);

    // A copy beside a file
    static bool BackupsEnabled();
    /// Leaves no number, so that no backup is taken for another save.
    static Text BackupName(int32_t kind, int32_t index);
    static bool MakeBackup(int32_t kind, int32_t index);
    static bool BackupExists(int32_t kind, int32_t index);
    static bool RestoreBackup(int32_t kind, int32_t index);  // which uses it up
    /// Takes over the files that the platform's own storage holds, but for those that are here already.
    static void MigrateFromPlatform();

    // The space in bytes that logs speak of: the same on every machine, whatever its disk holds
    static constexpr int32_t GetSpaceAvailable() { return 1 << 20; }
    static constexpr int32_t GetSpaceOverhead() { return 33; }
    static constexpr int32_t GetStoredSize(int32_t payloadSize) { return payloadSize + 9; }

private:
    bool IsShipped() const { return kind == 1 && !presetNames.IsNull(); }
    const StoragePaths& Storage() const;
    const StoragePaths& StorageToChange() const;
    Bytes ToStored(const Bytes& payload) const;
    Bytes ToFile(const Bytes& payload) const;
    Bytes Read(const Text& name) const;
    bool HoldsAnother(int32_t index, const Bytes& payload) const;
    std::vector<Record> ReadUnfinished() const;
    void FinishRecords() const;
    void WriteNumbered(std::span<const Record> records) const;
    int32_t GetNextIndex() const;
    void Scramble(const Bytes& bytes) const;  // and back
    std::optional<int32_t> FindIndex(const Text& fileName) const;
    bool Copy(const Text& from, const Text& to) const;
    void OfferTestData() const;

    static inline std::optional<StoragePaths> defaultStorage;
    static inline GenericList<Text> presetNames = nullptr;

    int32_t kind;
    std::optional<StoragePaths> storage;  // none before the first is opened
    Bytes key;                            // null: the scrambler's
};

}  // namespace vorel
