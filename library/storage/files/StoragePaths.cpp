/*
 * Maps the named files of one kind to shipped resources, a list in memory or a folder on the disk.
 * The constructor sets `folder` for disk kinds only, and `IsOnDisk` goes by that alone. Single
 * files get their path from `PathOf`, which asks `GetFolder` anew at each call; `ReplaceAll` swaps
 * the whole folder by renames, and `TidyUp` finishes a swap that was cut short. The disk is
 * changed only while the replay mode is `Off`, but reads go on regardless.
 */
#include "library/storage/files/StoragePaths.h"

#include <algorithm>
#include <limits>
#include <string>
#include <utility>
#include <vector>

#include "engine/files/Files.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/storage/files/ResourceLoader.h"

namespace vorel {

namespace {

using engine::Files;
using std::filesystem::path;

// The folder on its way into the place of the old one. Once it is whole it has the second name, under which
// nothing is deleted: it may be all that is left of a game.
constexpr const char* Unfinished = ".unfinished";
constexpr const char* Next = ".next";

struct Blob {
    Text name;
    Bytes bytes;
};

// One list for the whole process. Names are kept as `SubstituteForBuildKind` returns them, so
// `FindBlob` converts before it compares.
std::vector<Blob>& Blobs() {
    static std::vector<Blob> blobs;
    return blobs;
}

std::vector<Blob>::iterator FindBlob(const Text& name) {
    return std::ranges::find(Blobs(), GameConfig::SubstituteForBuildKind(name), &Blob::name);
}

/// What the system refuses, the player is told.
template <typename Work>
auto OnDisk(Work work) {
    try {
        return work();
    } catch (const AccessDeniedError& error) {
        throw StorageFileError(error);
    }
}

}  // namespace

StoragePaths::StoragePaths(DataKind kind, const Text& subFolder) : kind(kind) {
    if (kind == DataKind::Memory && !GameConfig::UseMemoryStorage)
        throw IoError("storage: this build keeps no files in memory");
    const path directory = GetDirectory(kind);
    if (directory.empty()) return;

    const Text& name = subFolder.IsNullOrEmpty() ? GameConfig::KeyPrefix : subFolder;
    // Side by side: listing one of them must not find the files of another.
    folder = directory / (u"s_" + name).Replace(u"/", u"").ToUtf8();
}

path StoragePaths::GetDirectory(DataKind kind) {
    if (kind != DataKind::UserFiles && kind != DataKind::Saves) return {};
    const path data = InputRecordReplay::GetDataFolder();
    // With Steam, user files and saves share one directory, so the same sub-folder is the same
    // storage for both.
    if (GameConfig::SteamEnabled) return data / ("user-" + std::to_string(PlatformFacade::GetUserId()));
    return data / (kind == DataKind::Saves ? "saves" : "files");
}

path StoragePaths::GetFolder() const {
    // This is the state between the last two renames of `ReplaceAll`: the old folder has moved
    // away and the new one isn't in place yet. When both exist, the old one counts.
    const path next = PathBeside(Next);
    return OnDisk([&] { return !Files::IsFolder(folder) && Files::IsFolder(next); }) ? next : folder;
}

path StoragePaths::PathOf(const Text& name) const {
    // Joined as strings, because the `/` of `std::filesystem::path` drops the left side when the
    // right one begins with a slash. A slash at the end of the name stays, and `has_filename` then
    // tells folders from files.
    return GetFolder().native() + "/" + GameConfig::SubstituteForBuildKind(name).ToUtf8();
}

path StoragePaths::PathBeside(const char* ending) const {
    return folder.parent_path() / ("." + folder.filename().string() + ending);
}

path StoragePaths::FindFreeFolder(const Text& formerName) const {
    // The first gap is taken: with `old1` and `old3` there, the result is `old2`.
    for (int number = 1;; ++number) {
        const path former = folder.parent_path() / (formerName.ToUtf8() + std::to_string(number));
        if (!Files::IsFolder(former)) return former;
    }
}

Bytes StoragePaths::ReadBytes(const Text& name) const {
    if (kind == DataKind::Shipped) return ResourceLoader::LoadResourceBytes(name);
    if (kind == DataKind::Memory) {
        const auto blob = FindBlob(name);
        return blob == Blobs().end() ? nullptr : blob->bytes.Copy();
    }
    const auto bytes = OnDisk([&] { return Files::Read(PathOf(name)); });
    return bytes ? Bytes::Of(*bytes) : nullptr;
}

void StoragePaths::WriteBytes(const Text& name, const Bytes& given) const {
    const Bytes bytes = given.IsNull() ? Bytes(0) : given;
    if (kind == DataKind::Memory) {
        const auto blob = FindBlob(name);
        if (blob == Blobs().end())
            Blobs().push_back({GameConfig::SubstituteForBuildKind(name), bytes.Copy()});
        else
            blob->bytes = bytes.Copy();
    }
    if (!IsOnDisk() || InputRecordReplay::GetActiveMode() != InputRecordReplay::Off) return;

    const path file = PathOf(name);
    OnDisk([&] { file.has_filename() ? Files::Write(file, bytes.Span()) : Files::CreateFolders(file); });
}

void StoragePaths::WriteTogether(std::span<const NamedBytes> files) const {
    if (!IsOnDisk() || InputRecordReplay::GetActiveMode() != InputRecordReplay::Off) {
        for (const auto& [name, bytes] : files) WriteBytes(name, bytes);
        return;
    }
    std::vector<Files::Content> contents;
    for (const auto& [name, bytes] : files) contents.push_back({PathOf(name), bytes.Span()});
    OnDisk([&] { Files::WriteTogether(contents); });
}

void StoragePaths::ReplaceAll(std::span<const NamedBytes> files, const Text& formerName) const {
    if (!IsOnDisk() || InputRecordReplay::GetActiveMode() != InputRecordReplay::Off) return;
    const path unfinished = PathBeside(Unfinished), next = PathBeside(Next);
    std::vector<Files::Content> contents;
    for (const auto& [name, bytes] : files) contents.push_back({unfinished / name.ToUtf8(), bytes.Span()});
    OnDisk([&] {
        // Has to come first, as it clears both names beside the storage. It may use up a free
        // number itself, so `former` is looked for only afterwards.
        TidyUp(formerName);
        const path former = FindFreeFolder(formerName);
        try {
            Files::WriteTogether(contents);
            // From here on the set is complete, and a `TidyUp` after a crash keeps it instead of
            // deleting it.
            Files::Rename(unfinished, next);
            // There may be no folder yet; an empty one gives the next rename something to move.
            Files::CreateFolders(folder);
            Files::Rename(folder, former);
            Files::Rename(next, folder);
        } catch (const Error&) {
            const bool isReplaced = Files::IsFolder(former);  // the new ones count, wherever they lie
            RunAndLogErrors<Error>([&] {
                // The old files are still in force, so the new set goes back to the name that
                // `TidyUp` deletes. Left as `.next`, it would be kept as a former folder, or
                // become the storage although the call failed.
                if (!isReplaced && Files::IsFolder(next)) Files::Rename(next, unfinished);
                TidyUp(formerName);
            });
            // Once the old folder has moved, `TidyUp` has tried the last rename again, and
            // `GetFolder` finds the new files even if that failed, so the caller sees success.
            if (!isReplaced) throw;
        }
    });
}

void StoragePaths::TidyUp(const Text& formerName) const {
    if (!IsOnDisk() || InputRecordReplay::GetActiveMode() != InputRecordReplay::Off) return;
    const path next = PathBeside(Next);
    OnDisk([&] {
        // With both folders there, the old one was never moved: it stays, and the new one gets a
        // number. Without the old one, this makes up for the last rename.
        if (Files::IsFolder(next))
            Files::Rename(next, Files::IsFolder(folder) ? FindFreeFolder(formerName) : folder);
        Files::DeleteTree(PathBeside(Unfinished));
        Files::DeleteUnfinished(folder);
    });
}

void StoragePaths::Rename(const Text& name, const Text& newName) const {
    if (IsOnDisk() && InputRecordReplay::GetActiveMode() == InputRecordReplay::Off)
        return OnDisk([&] { Files::Rename(PathOf(name), PathOf(newName)); });
    // For shipped files, and on the disk while the replay mode isn't `Off`, neither of these calls
    // changes anything.
    WriteBytes(newName, ReadBytes(name));
    Delete(name);
}

void StoragePaths::Delete(const Text& name) const {
    // Also makes sure that `FindBlob` below finds something, since erasing the end iterator is
    // undefined.
    if (!Exists(name)) return;
    if (kind == DataKind::Memory) Blobs().erase(FindBlob(name));
    // No name must not mean the whole storage.
    if (!IsOnDisk() || name.Replace(u"/", u"").IsEmpty()) return;
    if (InputRecordReplay::GetActiveMode() != InputRecordReplay::Off) return;

    const path file = PathOf(name);
    OnDisk([&] { file.has_filename() ? Files::DeleteFile(file) : Files::DeleteTree(file); });
}

bool StoragePaths::Exists(const Text& name) const {
    if (kind == DataKind::Shipped) return ResourceLoader::Exists(name);
    if (kind == DataKind::Memory) return FindBlob(name) != Blobs().end();
    const path file = PathOf(name);
    return OnDisk([&] { return file.has_filename() ? Files::IsFile(file) : Files::IsFolder(file); });
}

int32_t StoragePaths::GetSize(const Text& name) const {
    if (!IsOnDisk()) {
        const Bytes bytes = ReadBytes(name);
        return bytes.IsNull() ? -1 : bytes.Length();
    }
    const auto size = OnDisk([&] { return Files::Size(PathOf(name)); });
    // A file of 3,000,000,000 bytes is reported as 2,147,483,647 instead of wrapping to a negative
    // number.
    constexpr uint64_t Most = std::numeric_limits<int32_t>::max();
    return size ? static_cast<int32_t>(std::min(*size, Most)) : -1;
}

Array<Text> StoragePaths::ListFiles() const {
    if (kind == DataKind::Shipped) return nullptr;
    std::vector<Text> names;
    if (kind == DataKind::Memory)
        for (const Blob& blob : Blobs()) names.push_back(blob.name);
    else
        for (const path& file : OnDisk([&] { return Files::List(GetFolder()); }))
            names.push_back(Text::FromUtf8(file.native()));
    return Array<Text>::Of(names);
}

bool StoragePaths::IsShortFileName(const Text& name) {
    // Counted from the last dot: `a.b.txt` has the stem `a.b`. `save0001.dat` just fits with 8 and
    // 3, while `.txt` fails because its stem is empty.
    const int32_t dot = name.LastIndexOf(u'.');
    const int32_t stem = dot < 0 ? name.Length() : dot;
    const int32_t ending = dot < 0 ? 0 : name.Length() - dot - 1;
    return stem >= 1 && stem <= 8 && ending <= 3;
}

bool StoragePaths::IsPlainFileName(const Text& name) {
    const auto leadsElsewhere = [](char16_t unit) {
        return unit < u' ' || unit == u'/' || unit == u'\\' || unit == u':';
    };
    return !name.IsNullOrEmpty() && name != u"." && !name.Contains(u"..") &&
           std::ranges::none_of(name.View(), leadsElsewhere);
}

void StoragePaths::SetApplicationInfo(int32_t first, int32_t second, const Text& folder) {
    applicationInfo = {first, second, folder.EndsWith(u"/") ? folder : folder + u"/"};
}

}  // namespace vorel
