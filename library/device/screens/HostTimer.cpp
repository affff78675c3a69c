/*
 * Keeps a list of timed actions and a thread that sleeps until the next is due, then hands it to
 * the main thread. `ScheduleAt` starts the thread when none is running and otherwise interrupts
 * its sleep. The thread ends by itself once the list is empty.
 */
#include "library/device/screens/HostTimer.h"

#include <algorithm>
#include <utility>

#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"

namespace vorel {

HostTimer::~HostTimer() {
    {
        const std::lock_guard lock(mutex);
        isClosed = true;
        tasks.clear();
    }
    // The lock is released by now: the thread needs it in `FireDue` to find the list empty and
    // end.
    thread.Interrupt();
    thread.Join();
}

void HostTimer::ScheduleAfter(Action action, int64_t delay) {
    const int64_t now = SystemUtil::CurrentTimeMillis();
    // The cap keeps the sum from overflowing: a delay of INT64_MAX becomes a due time of
    // INT64_MAX.
    ScheduleAt(std::move(action), now + std::min(delay, INT64_MAX - now));
}

void HostTimer::ScheduleAt(Action action, int64_t dueTime) {
    const std::lock_guard lock(mutex);
    if (isClosed) return;
    tasks.push_back({std::move(action), dueTime});
    if (std::exchange(isRunning, true)) {
        thread.Interrupt();  // it may sleep for longer than that
        return;
    }
    thread = ThreadWrapper([this] { Run(); });
    thread.Start();
}

void HostTimer::Run() {
    constexpr int64_t LongestSleep = 1000;  // milliseconds; the clock may be set meanwhile
    while (const std::optional<int64_t> wait = FireDue()) {
        try {
            ThreadWrapper::Sleep(static_cast<int32_t>(std::min(*wait, LongestSleep)));
        } catch (const InterruptedError&) {  // there is a new task, or none any more
        }
    }
}

std::optional<int64_t> HostTimer::FireDue() {
    // The actions are handed over without the lock, so one that schedules another can't block on
    // it.
    for (Action& action : TakeDue()) MainThreadInvoker::Run(std::move(action), Wait::No);

    const std::lock_guard lock(mutex);
    if (tasks.empty()) {
        // Cleared under the same lock that found the list empty. Otherwise a task added in between
        // would rely on a thread that is about to end.
        isRunning = false;
        return std::nullopt;
    }
    const int64_t next = std::ranges::min(tasks, {}, &Task::dueTime).dueTime;
    // A task may have come due since `TakeDue` looked; it waits 0, not a negative time.
    return std::max<int64_t>(next - SystemUtil::CurrentTimeMillis(), 0);
}

std::vector<HostTimer::Action> HostTimer::TakeDue() {
    const std::lock_guard lock(mutex);
    const int64_t now = SystemUtil::CurrentTimeMillis();
    // Keeps the order of the calls: at time 40, tasks due at 30, 10 and 50 yield the one for 30,
    // then the one for 10.
    const auto waiting = std::stable_partition(
        tasks.begin(), tasks.end(), [&](const Task& task) { return task.dueTime <= now; });
    std::vector<Action> due;
    for (auto task = tasks.begin(); task != waiting; ++task) due.push_back(std::move(task->action));
    tasks.erase(tasks.begin(), waiting);
    return due;
}

}  // namespace vorel
