/*
 * Runs real shell scripts in the place of the companion program and checks how their output, their
 * end and a failed start come back to the caller. A test writes its script into a temporary
 * folder, to which the environment points as the shipped content, and starts it through
 * ExternalToolRunner, through WebPageView or directly as a ChildProcess. What happens later, such
 * as a callback or the end of a process, is awaited with Eventually.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "engine/program/Application.h"
#include "engine/program/ChildProcess.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/ExternalToolRunner.h"
#include "library/device/dialogs/WebPageView.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

class ExternalToolRunnerTest : public testing::Test {
protected:
    // This body runs before the members are destroyed, so threads still at work end while the
    // application and the folder exist.
    ~ExternalToolRunnerTest() override {
        ExternalToolRunner::SetCurrentProcess(nullptr);
        AwaitThreads();
    }

    void Ship(const std::string& script) {
        // The unnamed stream is closed at the end of the statement, so the script is written out
        // before it is made executable and run.
        std::ofstream(folder / "companion") << "#!/bin/sh\n" << script << "\n";
        std::filesystem::permissions(folder / "companion", std::filesystem::perms::owner_all);
    }

    const MainThreadGuard mainThread;
    engine::Application application{{.visible = false}};
    const DeviceCanvas device;
    ScreenStack stack;
    const TemporaryFolder folder;
    // Stands behind the folder because it needs its path, and is therefore undone before the
    // folder goes.
    const EnvironmentGuard shipped{"CONCOURSE_CONTENT", folder.Path().c_str()};
};

TEST_F(ExternalToolRunnerTest, HandsArgumentsOverAsTheyAreAndReadsTheAnswer) {
    EXPECT_TRUE(ExternalToolRunner::Run({u"open"}).IsNull()) << "there is none";

    // Run puts the window's position in front and drops the null, so the script counts three
    // arguments and finds the last text as $3. In its answer a quoted part is percent-decoded with
    // the plus kept, a bare null becomes a null text, and the shell characters come back
    // unexpanded.
    Ship(R"(echo "\"$1\" \"$#\" \"a%20b+%c3%a9\" null $3")");
    const Array<Text> texts = ExternalToolRunner::Run({u"two words\" '", nullptr, u"$(id);*"});
    const std::vector<Text> expected = {u"3", u"a b+é", nullptr, u"$(id);*"};
    EXPECT_EQ(std::vector(texts.begin() + 1, texts.end()), expected);
    const engine::Box window = application.GetWindow().GetPlacement().area;
    EXPECT_EQ(texts[0].ToUtf8(), std::to_string(window.left) + "," + std::to_string(window.top + 80));
    EXPECT_FALSE(ExternalToolRunner::GetCurrentProcess());

    // The companion is still there, so the null answer comes from the mode alone. The setting is
    // static and has to be switched back for the runs below.
    GameConfig::DesktopMode = false;
    EXPECT_TRUE(ExternalToolRunner::Run({u"open"}).IsNull());
    GameConfig::DesktopMode = true;
    Ship("echo cancel");
    EXPECT_TRUE(ExternalToolRunner::Run({u"open"}).IsNull());
    Ship("exec yes");
    EXPECT_THROW(ExternalToolRunner::Run({u"open"}), IoError) << "it never stops printing";
    std::filesystem::permissions(folder / "companion", std::filesystem::perms::owner_read);
    EXPECT_THROW(ExternalToolRunner::Run({u"open"}), IoError) << "it can't be started";
}

TEST_F(ExternalToolRunnerTest, TellsWhenAProgramThatRunsOnHasEnded) {
    // With exec the shell is replaced by sleep, so killing the process hits the sleep itself and
    // leaves no child of a shell running.
    Ship("exec sleep 60");
    // The text behind NoWait has to be a number: x is refused, the 0 below is taken.
    EXPECT_THROW(ExternalToolRunner::Run({ExternalToolRunner::NoWait, u"x"}), FormatError);
    bool hasEnded = false;
    ExternalToolRunner::RunWithCallback([&] { hasEnded = true; }, {ExternalToolRunner::NoWait, u"0"});
    const Ref<engine::ChildProcess> process = ExternalToolRunner::GetCurrentProcess();
    // Runs what is queued for the main thread, so a callback sent too early would show in the next
    // check.
    MainThreadInvoker::Drain();
    EXPECT_FALSE(process->HasExited() || hasEnded);
    process->Kill();
    EXPECT_TRUE(Eventually([&] { return hasEnded; }));
}

TEST_F(ExternalToolRunnerTest, LeavesNoProgramBehindWhenItsStarterIsGone) {
    Ship("exec sleep 60");
    std::unique_ptr<engine::ChildProcess> process;
    // The process object outlives the thread that started it, and nobody calls Kill, so the
    // process can end in time only because its starter is gone.
    std::thread([&] {
        process = std::make_unique<engine::ChildProcess>(folder / "companion", std::vector<std::string>());
    }).join();
    EXPECT_TRUE(Eventually([&] { return process->HasExited(); }));
}

TEST_F(ExternalToolRunnerTest, ShowsAPageWhileTheScreensWait) {
    // Each record is a digit and a text closed by a null byte. The first and the third reach the
    // listeners, the middle one tells nothing. The script then stays until a file with its own
    // name and .end exists, which lets the test decide when the page ends.
    Ship(R"(printf '%s\0' "0$5" 1late "2$4"; while [ ! -e "$0.end" ]; do sleep 0.01; done)");
    std::vector<Text> told;
    const auto note = [&](const Text& text) { told.push_back(text); };
    WebPageView page(note);
    page.onLoaded = page.onMessage = note;
    page.Open(u"http://server/page");
    EXPECT_TRUE(stack.IsSuspended());
    ASSERT_TRUE(Eventually([&] { return told.size() == 2; }));
    EXPECT_EQ(told, (std::vector<Text>{u"http://server/page", u"255,254,253"}));
    EXPECT_EQ(page.GetLoadState(), WebPageView::LoadState::Loaded);

    const Ref<engine::ChildProcess> first = ExternalToolRunner::GetCurrentProcess();
    // A second page replaces the first process, but the screens must not wake up in between.
    page.Open(u"http://server/next");
    EXPECT_TRUE(first->HasExited() && stack.IsSuspended());
    std::ofstream(folder / "companion.end");
    EXPECT_TRUE(Eventually([&] { return !stack.IsSuspended(); }));

    page.Open(u"file:///etc/passwd");
    EXPECT_EQ(page.GetLoadState(), WebPageView::LoadState::Failed);
    EXPECT_FALSE(stack.IsSuspended());
}

}  // namespace
}  // namespace vorel
