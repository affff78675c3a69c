#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

namespace vorel {

enum class Wait { No, UntilDone };

/// Brings work to the main thread, which alone may draw, read input and change the game. The host drains what
/// was posted several times a frame, and whoever waits for a worker drains it too.
///
/// Until a main thread is named (in tools and most tests), every thread counts as it.
class MainThreadInvoker {
public:
    static bool IsMainThread();

    /// Runs the work at once on the main thread, else posts it. An error of the work reaches a caller
    /// that waits, else the log. Once the program ends, waiting ends the calling thread as a sleep would.
    static void Run(std::function<void()> work, Wait wait = Wait::UntilDone);

    /// As `Run`, for work whose result is needed. An error is also logged.
    template <typename Work>
    static auto RunWithResult(Work work) {
        if (IsMainThread()) {
            try {
                return work();
            } catch (const std::exception& error) {
                LogFailure(error);
                throw;
            }
        }
        std::optional<std::invoke_result_t<Work&>> result;
        Run([&] { result.emplace(work()); });
        return *std::move(result);
    }

    /// Keeps the work for the next step of the frame, also when called on the main thread.
    static void Defer(std::function<void()> work);

    /// Waits until the condition holds, while work for the main thread goes on. False when the time (ms, 0:
    /// no limit) has passed.
    static bool WaitUntil(const std::function<bool()>& condition, int64_t pollMs, int64_t timeoutMs);

    // For the host, on the main thread

    /// Called again and again while the main thread waits; null: nothing is.
    static inline void (*onWaiting)() = nullptr;

    /// Names the calling thread as the main one and opens the queue.
    static void Open();
    /// Runs what was posted, and what that posts; returns how many pieces of work succeeded.
    static int Drain();
    /// Runs deferred work. Raises its error, and the rest waits for the next frame.
    static int DrainDeferred();
    /// Drops what is posted, releases those who wait, and takes nothing more.
    static void Close();
    /// Names no thread again, as before `Open`: for tests, which end the program many times.
    static void Restore();

    // Nothing asks for these now

    /// Whether the main thread is inside `WaitUntil`.
    static bool IsWaiting();

private:
    static void LogFailure(const std::exception& error);
};

}  // namespace vorel
