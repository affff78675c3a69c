#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace engine {

/// Ends a thread from inside its sleep once the program is about to end. It derives from no error on purpose:
/// a `catch (...)` must rethrow it, or hand on what it caught.
struct ThreadExit {};

/// A handle on a thread: copies name the same one, and two handles are equal when they do.
class Thread {
public:
    Thread() = default;  // names no thread
    /// The work begins with `Start`. An error that leaves it is logged and ends only this thread.
    explicit Thread(std::function<void()> work);
    /// The calling thread, also one that was not made here.
    static Thread Current();

    void Start();
    /// Wakes the thread from its sleep, or keeps it from its next one, with an `InterruptedError`.
    void Interrupt();
    bool IsRunning() const;
    /// Whether the system lets other threads go first when this one wakes. Also before `Start`.
    void SetBackground(bool isBackground);
    /// Waits for the thread's end, at most so long (-1: for ever); false when it still runs.
    bool Join(int64_t milliseconds = -1);

    /// 0 lets other threads go first, -1 sleeps for ever, less than that raises an `IndexError`.
    static void Sleep(int64_t milliseconds);

    /// From now on, every sleep of a started thread ends that thread. The first step of an orderly end.
    static void EndAll();
    /// How many started threads still run.
    static int RunningCount();
    /// Allows sleeping again after `EndAll`: for tests, which end the program many times.
    static void Restore();

    explicit operator bool() const { return state != nullptr; }
    friend bool operator==(const Thread&, const Thread&) = default;

private:
    struct State;
    explicit Thread(std::shared_ptr<State> state);

    std::shared_ptr<State> state;
};

}  // namespace engine
