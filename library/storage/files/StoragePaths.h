#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

enum class DataKind : int32_t {
    UserFiles = 1,
    Memory = 2,   // gone with the program; one thread at a time
    Shipped = 3,  // read-only
    Saves = 4,
};

/// The files of one kind, by names whose parts '/' joins; a name that ends with it is a folder. Every file
/// that the library or the game keeps goes through here. A file that the system refuses access to raises a
/// `StorageFileError`.
class StoragePaths {
public:
    /// Another sub-folder is another storage, which sees nothing of this one. Without one, it belongs to the
    /// title that `GameConfig::KeyPrefix` names.
    explicit StoragePaths(DataKind kind, const Text& subFolder = nullptr);

    Bytes ReadBytes(const Text& name) const;  // null: no such file
    /// Replaces the whole file or, when it fails, nothing.
    void WriteBytes(const Text& name, const Bytes& bytes) const;
    struct NamedBytes {
        Text name;
        Bytes bytes;
    };
    /// Replaces several files, one after the other: a full disk none of them.
    void WriteTogether(std::span<const NamedBytes> files) const;
    /// Replaces all files by these. The old ones stay beside the storage, in a folder whose name begins with
    /// `formerName`. Wherever that ends, the storage holds all of the old ones or all of the new.
    void ReplaceAll(std::span<const NamedBytes> files, const Text& formerName) const;
    /// Brings in what `ReplaceAll` had ready when the process was killed, or keeps it where the old ones
    /// would be, and deletes what no file became of.
    void TidyUp(const Text& formerName) const;
    /// Keeps the file as it is, be it readable or not.
    void Rename(const Text& name, const Text& newName) const;
    /// A folder goes with all that is in it. What doesn't exist is no error.
    void Delete(const Text& name) const;
    bool Exists(const Text& name) const;
    int32_t GetSize(const Text& name) const;  // -1: no such file
    /// With those in folders. Null for shipped files.
    Array<Text> ListFiles() const;

    static Bytes ReadAllBytes(DataKind kind, const Text& name) { return StoragePaths(kind).ReadBytes(name); }
    static void WriteAllBytes(DataKind kind, const Text& name, const Bytes& bytes) {
        StoragePaths(kind).WriteBytes(name, bytes);
    }

    /// Where the storages of the kind lie; empty for kinds that aren't on the disk.
    static std::filesystem::path GetDirectory(DataKind kind);

    /// Whether a name that came from outside can only mean a file right in the storage.
    static bool IsPlainFileName(const Text& name);

    /// What the application says of itself at its start. It has no bearing on where files lie.
    struct ApplicationInfo {
        int32_t first, second;
        Text folder;  // ends with '/'
    };
    static void SetApplicationInfo(int32_t first, int32_t second, const Text& folder);

    // Nothing asks for these now

    static bool FileExists(DataKind kind, const Text& name) { return StoragePaths(kind).Exists(name); }
    static void DeleteFile(DataKind kind, const Text& name) { StoragePaths(kind).Delete(name); }
    /// Up to eight characters and an ending of up to three.
    static bool IsShortFileName(const Text& name);
    static const ApplicationInfo& GetApplicationInfo() { return applicationInfo; }

private:
    bool IsOnDisk() const { return !folder.empty(); }
    /// The new files serve from where they are as long as they can't take the place of the old.
    std::filesystem::path GetFolder() const;
    std::filesystem::path PathOf(const Text& name) const;
    std::filesystem::path PathBeside(const char* ending) const;
    std::filesystem::path FindFreeFolder(const Text& formerName) const;

    static inline ApplicationInfo applicationInfo;

    DataKind kind;
    std::filesystem::path folder;  // empty unless on disk
};

}  // namespace vorel
