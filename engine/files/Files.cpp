/*
 * Reads, replaces, lists and deletes files through POSIX calls, so that a replaced file holds
 * either its old content or its new one. A write goes to a locked, hidden file beside the target,
 * which is flushed and renamed over the target before the folder is flushed; the promise rests on
 * that order. Reading uses an open descriptor, which still leads to the old content after such a
 * rename. `BeforeChange` lets the hook of `SetFileFault` step in before the disk is changed, and
 * `Fail` turns error numbers into the exceptions that callers see.
 */
#include "engine/files/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <list>
#include <mutex>
#include <string>
#include <system_error>
#include <utility>

#include "engine/program/Error.h"

namespace engine {

namespace {

using Path = Files::Path;

struct FaultHook {
    std::mutex mutex;
    FileFault fault;
};

FaultHook& Hook() {
    static FaultHook& hook = *new FaultHook;  // outlives every thread that still writes at the end
    return hook;
}

void BeforeChange(std::string_view call, const Path& file) {
    FileFault fault;
    {
        // Only the copy is made under the lock. The hook runs without it, so it may call
        // `SetFileFault` itself or take its time without holding up other threads.
        const std::lock_guard lock(Hook().mutex);
        fault = Hook().fault;
    }
    if (fault) fault(call, file);
}

// The default is evaluated at the call, before the building of the text can change `errno`.
// Callers that do other work after the failure must save the number and pass it.
[[noreturn]] void Fail(const char* action, const Path& file, int error = errno) {
    const std::string text =
        std::string("Can't ") + action + " " + file.string() + ": " + std::generic_category().message(error);
    if (error == EACCES || error == EPERM || error == EROFS) throw AccessDeniedError(text);
    throw IoError(text);
}

// ENOTDIR belongs here too: "a/b" can't exist when "a" is a file.
bool MeansAbsent(int error) {
    return error == ENOENT || error == ENOTDIR;
}

/// Nothing when there is neither a file nor a folder of that name.
std::optional<struct stat> FindStatus(const Path& file) {
    struct stat status {};
    if (stat(file.c_str(), &status) == 0) return status;
    if (MeansAbsent(errno)) return std::nullopt;
    Fail("look up", file);
}

// Owns one descriptor; a copy would close it twice. O_CLOEXEC keeps it out of programs that this
// process starts, which would otherwise share its lock as well.
class OpenFile {
public:
    /// Without `O_NONBLOCK`, a pipe would be waited for until somebody opens its other end.
    OpenFile(const Path& file, int flags, mode_t mode = 0)
        : number(open(file.c_str(), flags | O_CLOEXEC | O_NONBLOCK, mode)) {}
    ~OpenFile() {
        if (number >= 0) close(number);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    int Number() const { return number; }
    explicit operator bool() const { return number >= 0; }

private:
    const int number;
};

class FileToRead : public KeptFile {
public:
    explicit FileToRead(const Path& path) : path(path), opened(path, O_RDONLY) {
        // `errno` is still that of the `open` in the initializers, so nothing that may change it
        // can go in between.
        if (!opened && MeansAbsent(errno)) return;
        struct stat status {};
        if (!opened || fstat(opened.Number(), &status) != 0) Fail("read", path);
        // A folder can be opened for reading too; it ends up here as something that doesn't exist,
        // like a pipe.
        exists = S_ISREG(status.st_mode);
        size = static_cast<size_t>(status.st_size);
        if (exists && size > Files::MostBytes) Fail("read", path, EFBIG);
    }

    bool Exists() const { return exists; }
    size_t Size() const override { return size; }
    void Read(size_t offset, std::span<uint8_t> bytes) const override {
        while (!bytes.empty()) {
            // `pread` takes its own offset and moves no shared position, so several threads can
            // read through one descriptor. It may return fewer bytes than asked for, hence the
            // loop.
            const ssize_t count =
                pread(opened.Number(), bytes.data(), bytes.size(), static_cast<off_t>(offset));
            if (count < 0 && errno == EINTR) continue;
            if (count == 0) errno = EIO;  // somebody cuts the file
            if (count <= 0) Fail("read", path);
            offset += static_cast<size_t>(count);
            bytes = bytes.subspan(static_cast<size_t>(count));
        }
    }

private:
    const Path path;
    const OpenFile opened;
    bool exists = false;
    size_t size = 0;
};

// Puts the names in a folder on the disk, as flushing a file doesn't cover its entry there. The
// parent of a bare file name is empty and stands for the current folder.
void FlushFolder(const Path& folder) {
    const Path named = folder.empty() ? Path(".") : folder;
    BeforeChange("flush", named);
    const OpenFile opened(named, O_RDONLY | O_DIRECTORY);
    // Some file systems can't flush a folder, and need not.
    if (opened && fsync(opened.Number()) != 0 && errno != EINVAL) Fail("flush", named);
}

/// The new content of a file on its way to the disk. Hidden beside the file, and gone again unless it
/// replaces it. A killed process leaves it behind: the next one that writes the same file takes it over.
class UnfinishedFile {
public:
    UnfinishedFile(const Path& target, Files::Readers readers)
        : target(target), mode(readers == Files::Readers::Owner ? 0600 : 0666) {
        if (!target.has_filename()) Fail("write", target, EISDIR);
        Files::CreateFolders(target.parent_path());
        // Counts up until a name is free: for "a/b.txt" it tries "a/.b.txt.0.unfinished", then
        // "a/.b.txt.1.unfinished" if another writer holds the first.
        for (int number = 0; !Take(number);) ++number;
    }
    ~UnfinishedFile() {
        if (path.empty()) return;
        try {
            BeforeChange("remove", path);
            // `file` is closed only after this body, so the lock is still held and no other writer
            // can have taken the name over.
            unlink(path.c_str());
        } catch (...) {  // the error that led here is the one to tell
        }
    }
    UnfinishedFile(const UnfinishedFile&) = delete;
    UnfinishedFile& operator=(const UnfinishedFile&) = delete;

    // Must fit the names that `Take` builds, or `List` would show unfinished files and
    // `DeleteUnfinished` would miss them.
    static bool IsName(const std::string& name) { return name.starts_with('.') && name.ends_with(Ending); }

    void Write(std::span<const uint8_t> bytes) {
        BeforeChange("write", path);
        // A file taken over from a killed process may hold more bytes than are written now, and
        // its old end would remain.
        if (ftruncate(file->Number(), 0) != 0) Fail("write", target);
        while (!bytes.empty()) {
            const ssize_t written = write(file->Number(), bytes.data(), bytes.size());
            if (written < 0 && errno == EINTR) continue;
            if (written < 0) Fail("write", target);
            bytes = bytes.subspan(static_cast<size_t>(written));
        }
        BeforeChange("flush", path);
        // Has to come before the rename: otherwise the new name could reach the disk ahead of the
        // content, and a power failure would leave a broken file.
        if (fsync(file->Number()) != 0) Fail("write", target);
    }

    void ReplaceTarget() {
        BeforeChange("rename", target);
        if (rename(path.c_str(), target.c_str()) != 0) Fail("replace", target);
        // The hidden name is free for other writers from here on, so the destructor must not
        // remove it.
        path.clear();
    }

private:
    static constexpr std::string_view Ending = ".unfinished";

    /// False when another writer, of this process or another, has the file of this number.
    bool Take(int number) {
        const Path wanted = target.parent_path() /
                            ("." + target.filename().string() + "." + std::to_string(number)).append(Ending);
        for (;;) {
            BeforeChange("open", wanted);
            file.emplace(wanted, O_WRONLY | O_CREAT | O_NOFOLLOW, mode);
            if (!*file) Fail("write", target);
            // A `flock` belongs to one opening of the file, so it keeps out other threads of this
            // process as well as other processes. The system drops it when a process dies, which
            // is what makes a leftover file free to take.
            if (flock(file->Number(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) return false;

            // Its last writer may have renamed it before letting go: then this is the finished file.
            struct stat opened {};
            struct stat named {};
            if (fstat(file->Number(), &opened) != 0) Fail("write", target);
            // When the name is gone or leads to another inode, the next round opens it afresh. To
            // go on with this descriptor would let `Write` truncate the finished file.
            if (lstat(wanted.c_str(), &named) == 0 && named.st_ino == opened.st_ino) break;
        }
        path = wanted;
        return true;
    }

    const Path target;
    const mode_t mode;
    Path path;  // empty once it has replaced the target
    std::optional<OpenFile> file;
};

// `below` grows with the depth while `root` stays, so the results are relative: root "data" with
// "data/a/x" gives "a/x".
void AddFiles(const Path& root, const Path& below, std::vector<Path>& files) {
    std::error_code error;
    std::filesystem::directory_iterator entry(root / below, error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        const Path name = entry->path().filename();
        std::error_code vanished;  // other threads may delete while this one lists
        // Links to folders are not entered, since one that leads upwards would make this run in
        // circles. Links to regular files are listed.
        if (entry->is_directory(vanished) && !entry->is_symlink(vanished))
            AddFiles(root, below / name, files);
        else if (entry->is_regular_file(vanished) && !UnfinishedFile::IsName(name))
            files.push_back(below / name);
    }
    // A folder that doesn't exist gives an empty list, not an error.
    if (error && !MeansAbsent(error.value())) Fail("list", root / below, error.value());
}

}  // namespace

std::optional<std::vector<uint8_t>> Files::Read(const Path& file) {
    const auto kept = Keep(file);
    if (!kept) return std::nullopt;
    std::vector<uint8_t> bytes(kept->Size());
    kept->Read(0, bytes);
    return bytes;
}

std::shared_ptr<const KeptFile> Files::Keep(const Path& file) {
    auto kept = std::make_shared<FileToRead>(file);
    return kept->Exists() ? kept : nullptr;
}

// An exception before the rename leaves the target untouched, and the destructor of `unfinished`
// removes the hidden file.
void Files::Write(const Path& file, std::span<const uint8_t> bytes, Readers readers) {
    UnfinishedFile unfinished(file, readers);
    unfinished.Write(bytes);
    unfinished.ReplaceTarget();
    FlushFolder(file.parent_path());
}

void Files::WriteTogether(std::span<const Content> files) {
    // A list, because an `UnfinishedFile` can be neither copied nor moved, as a growing vector
    // would require.
    std::list<UnfinishedFile> written;
    for (const auto& [file, bytes] : files) written.emplace_back(file, Readers::Owner).Write(bytes);
    // Starts only when all contents are flushed, so a full disk is noticed while every target is
    // still the old one. If a file is given twice, the second gets a hidden file of its own, and
    // the later content stays.
    for (UnfinishedFile& unfinished : written) unfinished.ReplaceTarget();
    for (const Content& content : files) FlushFolder(content.file.parent_path());
}

bool Files::IsFile(const Path& file) {
    const auto status = FindStatus(file);
    return status && S_ISREG(status->st_mode);
}

bool Files::IsFolder(const Path& folder) {
    const auto status = FindStatus(folder);
    return status && S_ISDIR(status->st_mode);
}

std::optional<uint64_t> Files::Size(const Path& file) {
    const auto status = FindStatus(file);
    if (!status || !S_ISREG(status->st_mode)) return std::nullopt;
    return static_cast<uint64_t>(status->st_size);
}

std::vector<Path> Files::List(const Path& folder) {
    std::vector<Path> files;
    AddFiles(folder, {}, files);
    // The system lists a folder in no particular order; sorting makes the result repeatable.
    std::sort(files.begin(), files.end());
    return files;
}

void Files::Rename(const Path& file, const Path& newName) {
    BeforeChange("rename", newName);
    if (rename(file.c_str(), newName.c_str()) != 0) Fail("rename", file);
    FlushFolder(newName.parent_path());
}

void Files::CreateFolders(const Path& folder) {
    if (folder.empty() || IsFolder(folder)) return;
    if (!folder.has_filename()) return CreateFolders(folder.parent_path());  // "name/"

    // Parents come first. With just "a" there, "a/b/c" makes "a/b" and flushes "a", then makes
    // "a/b/c" and flushes "a/b".
    CreateFolders(folder.parent_path());
    BeforeChange("create", folder);
    if (mkdir(folder.c_str(), 0777) != 0) {
        // Saved because `IsFolder` makes a system call that may overwrite `errno`. EEXIST is no
        // failure if another thread or process has just made the same folder.
        const int error = errno;
        if (error != EEXIST || !IsFolder(folder)) Fail("create the folder", folder, error);
    }
    FlushFolder(folder.parent_path());
}

void Files::CheckWritable(const Path& folder) {
    CreateFolders(folder);
    // To add an entry to a folder takes both the right to write and the right to enter it.
    if (access(folder.c_str(), W_OK | X_OK) != 0) Fail("write into the folder", folder);
}

void Files::DeleteFile(const Path& file) {
    BeforeChange("remove", file);
    if (unlink(file.c_str()) != 0 && !MeansAbsent(errno)) Fail("delete", file);
}

void Files::DeleteTree(const Path& folder) {
    std::error_code error;
    // Collected before anything is deleted, because changing a folder while it is read makes it
    // uncertain which entries still turn up.
    std::vector<std::filesystem::directory_entry> entries;
    std::filesystem::directory_iterator entry(folder, error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
        entries.push_back(*entry);
    if (error && MeansAbsent(error.value())) return;
    if (error) Fail("delete", folder, error.value());

    for (const auto& each : entries) {
        std::error_code vanished;
        // A link to a folder is removed itself; what it leads to stays.
        if (each.is_directory(vanished) && !each.is_symlink(vanished))
            DeleteTree(each.path());
        else
            DeleteFile(each.path());
    }
    // Comes last, as `rmdir` removes only empty folders. One that has vanished meanwhile counts as
    // deleted.
    BeforeChange("remove", folder);
    if (rmdir(folder.c_str()) != 0 && !MeansAbsent(errno)) Fail("delete", folder);
}

// Looks at this folder alone, not at those below it, and takes no locks.
void Files::DeleteUnfinished(const Path& folder) {
    std::error_code error;
    std::vector<Path> unfinished;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        if (UnfinishedFile::IsName(entry->path().filename())) unfinished.push_back(entry->path());
    if (error && !MeansAbsent(error.value())) Fail("list", folder, error.value());
    for (const Path& file : unfinished) DeleteFile(file);
}

// An empty function turns the hook off again.
void SetFileFault(FileFault fault) {
    const std::lock_guard lock(Hook().mutex);
    Hook().fault = std::move(fault);
}

}  // namespace engine
