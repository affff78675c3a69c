#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "tests/SourceFile.h"
#include "tests/TemporaryFolder.h"

namespace {

using std::filesystem::path;

constexpr const char* Project = R"(
cmake_minimum_required(VERSION 3.25)
project(Small LANGUAGES NONE)
add_custom_target(content COMMAND ${CMAKE_COMMAND} -E copy ${PROJECT_SOURCE_DIR}/word ${PROJECT_BINARY_DIR}/word)
)";

std::string ReadBuilt(const path& folder) {
    std::string word;
    std::ifstream(folder / "build/release/word") >> word;
    return word;
}

/// What is built of that word.
std::string Build(const path& folder, const char* word) {
    std::ofstream(folder / "word") << word;
    const std::string command =
        (folder / "tools/build").native() + " release >" + folder.native() + "/log 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << std::ifstream(folder / "log").rdbuf();
    return ReadBuilt(folder);
}

}  // namespace

TEST(Build, FollowsAFolderThatIsMovedOrCopied) {
    const TemporaryFolder home;
    const path first = home / "first", moved = home / "moved", copy = home / "copy";
    std::filesystem::create_directories(first / "tools");
    for (const char* file : {"tools/build", "CMakePresets.json"})
        std::filesystem::copy(GetSourceFolder() / file, first / file);
    std::ofstream(first / "CMakeLists.txt") << Project;
    ASSERT_EQ(Build(first, "one"), "one");

    std::filesystem::rename(first, moved);
    EXPECT_EQ(Build(moved, "two"), "two");

    std::filesystem::copy(moved, copy, std::filesystem::copy_options::recursive);
    EXPECT_EQ(Build(copy, "three"), "three");
    EXPECT_EQ(ReadBuilt(moved), "two");
}
