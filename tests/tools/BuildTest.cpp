#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <string>
#include <thread>
#include <utility>

#include "tests/EnvironmentGuard.h"
#include "tests/Patience.h"
#include "tests/SourceFile.h"
#include "tests/TemporaryFolder.h"

namespace {

using std::filesystem::path;

constexpr const char* Project = R"(
cmake_minimum_required(VERSION 3.25)
project(Small LANGUAGES NONE)
add_custom_target(content COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/word ${PROJECT_BINARY_DIR}/word
    COMMAND printenv XDG_CACHE_HOME)
)";

std::string ReadBuilt(const path& folder) {
    std::string word;
    std::ifstream(folder / "build/release/word") >> word;
    return word;
}

/// Compiles as the game does.
constexpr const char* CompiledProject = R"(
cmake_minimum_required(VERSION 3.25)
include(tools/QuickBuilds.cmake)
project(Small LANGUAGES CXX)
add_compile_options(-fpch-preprocess -ffile-prefix-map=${PROJECT_SOURCE_DIR}/=)
include_directories(${PROJECT_SOURCE_DIR})
add_library(content STATIC code/word.cpp)
compile_by_folder(content)
)";

void MakeProject(const path& folder, const char* project = Project) {
    std::filesystem::create_directories(folder / "tools");
    for (const char* file : {"CMakePresets.json",
                             "tools/build",
                             "tools/install-packages",
                             "tools/packages.txt",
                             "tools/QuickBuilds.cmake"})
        std::filesystem::copy(GetSourceFolder() / file, folder / file);
    std::ofstream(folder / "CMakeLists.txt") << project;
}

/// What it says is left in a log.
bool Succeeds(const path& folder, const std::string& asUser = "") {
    const std::string quoted = "'" + folder.native() + "'";
    return std::system((asUser + quoted + "/tools/build release >" + quoted + "/log 2>&1").c_str()) == 0;
}

std::string ReadLog(const path& folder) {
    std::ifstream log(folder / "log");
    return {std::istreambuf_iterator(log), {}};
}

bool HasSaid(const path& folder, const char* words) {
    return ReadLog(folder).find(words) != std::string::npos;
}

/// What is built of that word.
std::string Build(const path& folder, const char* word) {
    std::ofstream(folder / "word") << word;
    EXPECT_TRUE(Succeeds(folder)) << ReadLog(folder);
    return ReadBuilt(folder);
}

}  // namespace

TEST(Build, FollowsAFolderThatIsMovedOrCopied) {
    const TemporaryFolder home;
    const path first = home / "first", moved = home / "moved", copy = home / "copy";
    MakeProject(first);
    ASSERT_EQ(Build(first, "one"), "one");

    std::filesystem::rename(first, moved);
    EXPECT_EQ(Build(moved, "two"), "two");

    std::filesystem::copy(moved, copy, std::filesystem::copy_options::recursive);
    EXPECT_EQ(Build(copy, "three"), "three");
    EXPECT_EQ(ReadBuilt(moved), "two");
}

TEST(Build, CompilesNothingAnewInAMovedFolder) {
    const TemporaryFolder home;
    const EnvironmentGuard cache("CCACHE_DIR", (home / "cache").c_str());
    const path first = home / "first", moved = home / "moved";
    MakeProject(first, CompiledProject);
    std::filesystem::create_directory(first / "code");
    std::ofstream(first / "code/word.cpp") << "std::string Say() { return \"word\"; }\n";
    ASSERT_TRUE(Succeeds(first)) << ReadLog(first);

    std::filesystem::rename(first, moved);
    std::system("ccache --zero-stats >/dev/null");
    ASSERT_TRUE(Succeeds(moved)) << ReadLog(moved);
    std::system(("ccache --print-stats >" + (home / "counts").native()).c_str());
    std::map<std::string, int> counts;
    std::ifstream input(home / "counts");
    for (auto [name, count] = std::pair<std::string, int>(); input >> name >> count;) counts[name] = count;
    EXPECT_EQ(counts["direct_cache_hit"], 2);  // the file and its precompiled header
    EXPECT_EQ(counts["cache_miss"], 0);
}

TEST(Build, SaysWhoseFolderItCannotWrite) {
    using std::filesystem::perms;
    const TemporaryFolder home;
    MakeProject(home.Path());
    std::ofstream(home / "log");
    std::filesystem::permissions(home.Path(), perms(0555));
    const std::string ordinaryUser = "setpriv --reuid=65534 --clear-groups ";
    EXPECT_FALSE(Succeeds(home.Path(), geteuid() == 0 ? ordinaryUser : ""));
    EXPECT_TRUE(HasSaid(home.Path(), "belongs to")) << ReadLog(home.Path());
    std::filesystem::permissions(home.Path(), perms(0755));
}

TEST(Build, LeavesNothingOfRootInAUsersFolder) {
    if (geteuid() != 0) return;
    constexpr uid_t KnownUser = 65534, UserOfTheHost = 54321;
    const TemporaryFolder home;
    MakeProject(home.Path());
    ASSERT_EQ(chown(home.Path().c_str(), KnownUser, 0), 0);
    EXPECT_FALSE(Succeeds(home.Path()));
    EXPECT_TRUE(HasSaid(home.Path(), "belongs to nobody")) << ReadLog(home.Path());
    EXPECT_FALSE(exists(home / "build"));

    ASSERT_EQ(chown(home.Path().c_str(), UserOfTheHost, 0), 0);
    EXPECT_EQ(Build(home.Path(), "word"), "word");
}

TEST(Build, WaitsForAnotherInItsFolder) {
    const TemporaryFolder home;
    MakeProject(home.Path());
    std::filesystem::create_directory(home / "build");
    const int lock = open((home / "build/lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    ASSERT_EQ(flock(lock, LOCK_EX), 0);

    std::jthread second([&] { EXPECT_EQ(Build(home.Path(), "late"), "late"); });
    EXPECT_TRUE(Eventually([&] { return HasSaid(home.Path(), "waits"); }));
    EXPECT_EQ(ReadBuilt(home.Path()), "");
    close(lock);
}

TEST(Build, NeedsNoCacheOfTheUser) {
    const TemporaryFolder home;
    const EnvironmentGuard cache("XDG_CACHE_HOME", "/proc");  // takes no folders
    MakeProject(home.Path());
    EXPECT_EQ(Build(home.Path(), "word"), "word");
    EXPECT_TRUE(HasSaid(home.Path(), "/build/cache"));
}

TEST(Build, SaysWhichNamesOfFoldersItCannotTake) {
    const TemporaryFolder home;
    for (const char sign : std::string("#\";\\|<>$")) {
        const path folder = home / (std::string("a") + sign + "b");
        MakeProject(folder);
        EXPECT_FALSE(Succeeds(folder));
        EXPECT_TRUE(HasSaid(folder, "rename the folder")) << ReadLog(folder);
    }
}
