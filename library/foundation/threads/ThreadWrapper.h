#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "engine/program/Thread.h"

namespace vorel {

/// A thread of the library or the game, or none. Copies name the same thread, and compare equal.
class ThreadWrapper {
public:
    ThreadWrapper() = default;
    /// The work begins with `Start`.
    explicit ThreadWrapper(std::function<void()> work) : thread(std::move(work)) {}

    static ThreadWrapper GetCurrent() {
        ThreadWrapper current;
        current.thread = engine::Thread::Current();
        return current;
    }
    bool IsCurrentThread() const { return *this == GetCurrent(); }

    void Start() {
        if (thread) thread.Start();
    }
    /// Ends the thread's sleep, or its next one, with an `InterruptedError`.
    void Interrupt() {
        if (thread) thread.Interrupt();
    }
    bool IsRunning() const { return thread && thread.IsRunning(); }
    /// Waits for the thread's end. On the main thread use `MainThreadInvoker::WaitUntil`: the thread may need
    /// it.
    void Join() {
        if (thread) thread.Join();
    }

    /// Once the program is about to end, this ends the calling thread.
    static void Sleep(int32_t milliseconds) { engine::Thread::Sleep(milliseconds); }

    explicit operator bool() const { return static_cast<bool>(thread); }
    friend bool operator==(const ThreadWrapper&, const ThreadWrapper&) = default;

    // Nothing asks for these now

    enum class Priority { Normal, Highest, Lowest };  // the system grants no program more than the normal one
    void SetPriority(Priority priority) {
        if (thread) thread.SetBackground(priority == Priority::Lowest);
    }
    static void Yield() { Sleep(0); }

private:
    engine::Thread thread;
};

}  // namespace vorel
