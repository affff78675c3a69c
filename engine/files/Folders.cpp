/*
 * Answers from the environment first, then falls back on the home folder for the user's own files
 * and on the running program's location for shipped ones. Nothing is remembered, so a changed
 * variable counts from the next call on. The folders are only named here, not made, and an IoError
 * is raised where no answer is left.
 */
#include "engine/files/Folders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/program/Error.h"

namespace engine {

namespace {

using std::filesystem::path;

/// Nothing for a relative folder too: it would depend on where the program was started.
path FolderFromEnvironment(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value == '/' ? path(value) : path();
}

path Home() {
    if (path home = FolderFromEnvironment("HOME"); !home.empty()) return home;
    if (const passwd* user = getpwuid(getuid()); user && user->pw_dir && *user->pw_dir == '/')
        return user->pw_dir;
    throw IoError("The user has no home folder: set HOME");
}

// With HOME=/home/me and no XDG_CONFIG_HOME, ".config" gives /home/me/.config/concourse. `Home` is
// asked only when the variable gives nothing, so its error can't strike a user who has set that
// variable.
path OwnFolder(const char* variable, const char* belowHome) {
    const path base = FolderFromEnvironment(variable);
    return (base.empty() ? Home() / belowHome : base) / "concourse";
}

}  // namespace

path Folders::Config() {
    return OwnFolder("XDG_CONFIG_HOME", ".config");
}

path Folders::Data() {
    return OwnFolder("XDG_DATA_HOME", ".local/share");
}

path Folders::State() {
    return OwnFolder("XDG_STATE_HOME", ".local/state");
}

path Folders::Cache() {
    return OwnFolder("XDG_CACHE_HOME", ".cache");
}

path Folders::Shipped() {
    if (path folder = FolderFromEnvironment("CONCOURSE_CONTENT"); !folder.empty()) return folder;

    std::error_code error;
    const path program = std::filesystem::read_symlink("/proc/self/exe", error);
    if (error) throw IoError("Can't find the program's own file: " + error.message());
    return program.parent_path() / "content";
}

}  // namespace engine
