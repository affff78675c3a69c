#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <thread>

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

void MakeProject(const path& folder) {
    std::filesystem::create_directories(folder / "tools");
    for (const char* file :
         {"CMakePresets.json", "tools/build", "tools/install-packages", "tools/packages.txt"})
        std::filesystem::copy(GetSourceFolder() / file, folder / file);
    std::ofstream(folder / "CMakeLists.txt") << Project;
}

/// What it says is left in a log.
bool Succeeds(const path& folder) {
    const std::string quoted = "'" + folder.native() + "'";
    return std::system((quoted + "/tools/build release >" + quoted + "/log 2>&1").c_str()) == 0;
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
