#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <vector>

#include "library/foundation/threads/ThreadWrapper.h"

namespace vorel {

/// Runs actions on the main thread when their time has come, each once. Its own thread runs only while some
/// are waiting. Any thread.
class HostTimer {
public:
    HostTimer() = default;
    /// What still waits is dropped.
    ~HostTimer();
    HostTimer(const HostTimer&) = delete;
    HostTimer& operator=(const HostTimer&) = delete;

    using Action = std::function<void()>;
    void ScheduleAt(Action action, int64_t dueTime);   // ms since 1970
    void ScheduleAfter(Action action, int64_t delay);  // ms

private:
    struct Task {
        Action action;
        int64_t dueTime;
    };

    void Run();
    /// Hands over what is due. Returns for how long the next task still waits (ms); nothing without one.
    std::optional<int64_t> FireDue();
    std::vector<Action> TakeDue();

    std::mutex mutex;         // guards all of it
    std::vector<Task> tasks;  // in the order of the calls
    ThreadWrapper thread;
    bool isRunning = false;
    bool isClosed = false;  // an action may still run, and schedule another
};

}  // namespace vorel
