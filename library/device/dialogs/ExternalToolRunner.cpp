/*
 * Starts a separate program at a place near the window and either leaves it running or waits for
 * what it prints. RunWithCallback does this on the main thread: it starts the process, publishes
 * it as the current one, may set a thread to watch for its end, and then reads and decodes the
 * output. The current process is shared between threads behind a mutex.
 */
#include "library/device/dialogs/ExternalToolRunner.h"

#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Application.h"
#include "engine/program/ChildProcess.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

using engine::ChildProcess;

constexpr int32_t PollMs = 10;

// What the program prints
constexpr Text Cancelled = u"cancel";
constexpr Text NoText = u"null";

std::mutex currentMutex;
Ref<ChildProcess> runningTool;

/// Null: there is none to start, or no window to start it at.
Ref<ChildProcess> Start(const Array<Text>& arguments) {
    constexpr int32_t BelowTop = 80;  // of the window, whose title stays in sight
    const engine::Files::Path program = engine::Folders::Shipped() / "companion";
    engine::Application* const application = engine::Application::Get();
    // Without desktop mode, a window or the program's file nothing is started, and callers have to
    // expect null.
    if (!GameConfig::DesktopMode || !application || !engine::Files::IsFile(program)) return nullptr;

    const engine::Box window = application->GetWindow().GetPlacement().area;
    // The place comes first, before the caller's arguments: a window at 100, 50 gives "100,130".
    std::vector<std::string> all = {std::to_string(window.left) + "," +
                                    std::to_string(window.top + BelowTop)};
    for (const Text& argument : arguments)
        if (!argument.IsNull()) all.push_back(argument.ToUtf8());
    return MakeRef<ChildProcess>(program, all);
}

void Watch(const Weak<ChildProcess>& process, std::function<void()> onExit) {
    ThreadWrapper([process, onExit = std::move(onExit)] {
        const auto isRunning = [&] {
            // Held only for the length of the check, so the watching thread doesn't keep the
            // process alive. If its last holder lets go, it counts as ended.
            const Ref<ChildProcess> held = process.lock();
            return held && !held->HasExited();
        };
        while (isRunning()) ThreadWrapper::Sleep(PollMs);
        // Doesn't wait for the callback, so the watching thread can end at once.
        MainThreadInvoker::Run(onExit, Wait::No);
    }).Start();
}

/// All that it prints. The end of this program cancels it.
Text AwaitOutput(ChildProcess& process) {
    constexpr size_t Longest = 1 << 20;  // bytes
    std::string output;
    const auto isOver = [&] {
        const std::optional<std::string> piece = process.Read();
        output += piece.value_or("");
        // An exit alone isn't enough: reading goes on until there is nothing left, so that the
        // last words before the exit aren't lost. Too much output or the end of this program stops
        // it at once.
        return (!piece && process.HasExited()) || output.size() > Longest || RunningProgram::IsExiting();
    };
    MainThreadInvoker::WaitUntil(isOver, PollMs, 0);
    // Reached in all three cases; for the last two the process may still be running.
    process.Kill();
    if (output.size() > Longest) throw IoError("companion: it prints more than can be taken");
    return RunningProgram::IsExiting() ? Cancelled : Text::FromUtf8(output).Trim();
}

/// Texts in quotes, written as in addresses, with spaces between them.
Array<Text> ReadOutput(const Text& output) {
    // Null stands for the whole answer here, unlike a null entry within it, which stands for one
    // missing text.
    if (output == Cancelled) return nullptr;
    const Array<Text> texts = TextTools::SplitText(output, u" ");
    for (Text& text : texts) {
        const Text bare = text.Replace(u"\"", u"");
        // The decoder would read a plus sign as a space, so it is escaped first: 1+2 becomes 1%2B2
        // and decodes to 1+2. The quotes are gone before the comparison, so a quoted null is null
        // too.
        text = bare == NoText ? nullptr : UrlEncoder::Decode(bare.Replace(u"+", u"%2B"));  // no space here
    }
    return texts;
}

}  // namespace

Array<Text> ExternalToolRunner::RunWithCallback(std::function<void()> onExit, const Array<Text>& arguments) {
    return MainThreadInvoker::RunWithResult([&]() -> Array<Text> {
        const bool waits = arguments.Length() == 0 || arguments[0] != NoWait;
        if (!waits) BoxedInt::Parse(arguments[1]);  // refuses what is no number
        const Ref<ChildProcess> process = Start(arguments);
        // Set even when nothing was started, so that an earlier process isn't taken for the
        // current one.
        SetCurrentProcess(process);
        if (!process) return nullptr;
        if (onExit) Watch(process, std::move(onExit));
        // The current process set above keeps holding this one after the function has returned.
        if (!waits) return nullptr;

        // A destructor does this so that the process is forgotten even if the waiting or the
        // decoding throws.
        const struct Forget {
            ~Forget() { SetCurrentProcess(nullptr); }
        } forget;
        return ReadOutput(AwaitOutput(*process));
    });
}

Ref<ChildProcess> ExternalToolRunner::GetCurrentProcess() {
    // The reference is copied under the lock, so the caller's process stays alive even if another
    // thread replaces the current one.
    const std::lock_guard lock(currentMutex);
    return runningTool;
}
void ExternalToolRunner::SetCurrentProcess(Ref<ChildProcess> process) {
    const std::lock_guard lock(currentMutex);
    runningTool.swap(process);  // the one before may end now, outside the lock
}

}  // namespace vorel
