#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

/// A file that stays open. It can be read as it was, even when another has taken its place. Any thread.
class KeptFile {
public:
    virtual ~KeptFile() = default;
    virtual size_t Size() const = 0;
    /// They must lie inside.
    virtual void Read(size_t offset, std::span<uint8_t> bytes) const = 0;
};

/// Whole files. Every error names the file: `AccessDeniedError` when the system refuses access, `IoError`
/// else. Pipes and devices count as absent: to read one could take forever.
class Files {
public:
    using Path = std::filesystem::path;

    enum class Readers { Owner, AsUmaskAllows };

    struct Content {
        Path file;
        std::span<const uint8_t> bytes;
    };

    static constexpr size_t MostBytes = size_t{1} << 30;  // of a file that can be read

    /// Nothing when there is no such file.
    static std::optional<std::vector<uint8_t>> Read(const Path& file);
    /// A file to be read piece by piece. Null when there is no such file.
    static std::shared_ptr<const KeptFile> Keep(const Path& file);
    /// Replaces the whole file or changes nothing: written beside it, flushed, renamed over it. Makes the
    /// folder.
    static void Write(const Path& file, std::span<const uint8_t> bytes, Readers readers = Readers::Owner);
    /// Replaces several files: none before all are on the disk.
    static void WriteTogether(std::span<const Content> files);

    static bool IsFile(const Path& file);
    static bool IsFolder(const Path& folder);
    static std::optional<uint64_t> Size(const Path& file);
    /// All files below the folder, relative to it, sorted; without those that `Write` has not finished.
    static std::vector<Path> List(const Path& folder);

    /// Needs no right to the file itself. One that already has the new name is replaced.
    static void Rename(const Path& file, const Path& newName);

    static void CreateFolders(const Path& folder);
    /// Makes the folder, and raises an error when nothing can be written there.
    static void CheckWritable(const Path& folder);
    static void DeleteFile(const Path& file);
    static void DeleteTree(const Path& folder);
    /// What killed processes have left there of files that `Write` had not finished. No other may be writing.
    static void DeleteUnfinished(const Path& folder);
};

/// Steps in before each call that changes the disk, for tests that let the nth one fail or end the process.
/// Gets the call's name ("create" for a folder, "open", "write", "flush", "rename", "remove") and the file or
/// folder that it changes; what it throws is the failure.
using FileFault = std::function<void(std::string_view call, const std::filesystem::path& file)>;
void SetFileFault(FileFault fault);

}  // namespace engine
