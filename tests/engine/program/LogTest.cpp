/*
 * Checks what the log keeps of a crash, and that a program without a log file still runs. Each
 * crash happens in a child process that gtest starts, while the parent reads the files left
 * behind. The state folder is shared by all cases, so the log of one case becomes the last log of
 * the next.
 */
#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <string>
#include <thread>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace engine {
namespace {

// A missing file reads as empty text, so the first case can compare a last log that does not exist
// yet with the empty `last`.
std::string ReadText(const std::filesystem::path& file) {
    const auto bytes = Files::Read(file);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "";
}

// The log file is opened in processes of their own: it would stay open for all later tests.
TEST(Log, ACrashLeavesItsTraceInTheLogFile) {
    const struct {
        const char* name;
        void (*crash)();
        const char* trace;
    } cases[] = {
        {"abort", [] { std::abort(); }, "The program crashed: Aborted"},
        {"bad address",
         [] { *reinterpret_cast<volatile int*>(64) = 1; },
         "The program crashed: Segmentation fault"},
        {"signal from outside", [] { raise(SIGSEGV); }, "The program crashed: Segmentation fault"},
        {"uncaught", [] { std::thread([] { throw Error("no such train"); }).join(); }, "no such train"},
    };
    const TemporaryFolder folder;
    const EnvironmentGuard state("XDG_STATE_HOME", folder.Path().c_str());
    std::string last;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The child's stderr must match the trace as well, so a crash is told both there and in
        // the file.
        EXPECT_DEATH(
            {
                OpenLogFile();
                Log(c.name);
                c.crash();
            },
            c.trace);
        const std::string text = ReadText(Folders::State() / "concourse.log");
        EXPECT_NE(text.find(std::string("Z ") + c.name + '\n'), std::string::npos) << text;
        EXPECT_NE(text.find(c.trace), std::string::npos) << text;
        EXPECT_NE(text.find("tests("), std::string::npos) << "no backtrace in: " << text;
        // Opening the log has moved the previous one aside whole instead of adding to it.
        EXPECT_EQ(ReadText(Folders::State() / "concourse.last.log"), last);
        last = text;
    }
}

TEST(Log, TheProgramGoesOnWithoutAFile) {
    const EnvironmentGuard state("XDG_STATE_HOME", "/proc");
    // No folder can be made in /proc, so the path comes back empty and the child exits with 0.
    EXPECT_EXIT(
        std::exit(OpenLogFile().empty() ? 0 : 1), testing::ExitedWithCode(0), "There is no log file: ");
}

}  // namespace
}  // namespace engine
