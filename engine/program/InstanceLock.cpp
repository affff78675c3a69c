/*
 * Takes an exclusive `flock` on the config and data folders without waiting, and holds it through
 * the open descriptors until `Release` closes them.
 */
#include "engine/program/InstanceLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <set>
#include <system_error>

#include "engine/files/Folders.h"
#include "engine/program/Error.h"

namespace engine {

InstanceLock::InstanceLock() {
    // A set, because both may be the same folder: a second `open` of it would meet our own lock
    // and look like another copy.
    std::set<std::filesystem::path> folders;
    for (const std::filesystem::path& folder : {Folders::Config(), Folders::Data()}) {
        std::error_code failure;  // where nothing can be written, nothing can be lost
        std::filesystem::create_directories(folder, failure);
        folders.insert(std::filesystem::canonical(folder, failure));
    }
    for (const std::filesystem::path& folder : folders) {
        const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (opened < 0) continue;
        openFolders.push_back(opened);
        if (flock(opened, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) continue;
        // The destructor doesn't run when the constructor throws, so a folder locked before is let
        // go here.
        Release();
        throw Error("Concourse is already running. Two copies would overwrite each other's saves.");
    }
}

InstanceLock::~InstanceLock() {
    Release();
}

void InstanceLock::Release() {
    for (const int folder : openFolders) close(folder);
    openFolders.clear();
}

}  // namespace engine
