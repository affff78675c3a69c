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
        tasks.clear();
    }
    thread.Interrupt();
    thread.Join();
}

void HostTimer::ScheduleAfter(Action action, int64_t delay) {
    ScheduleAt(std::move(action), SystemUtil::CurrentTimeMillis() + delay);
}

void HostTimer::ScheduleAt(Action action, int64_t dueTime) {
    const std::lock_guard lock(mutex);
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
    const std::lock_guard lock(mutex);
    const int64_t now = SystemUtil::CurrentTimeMillis();
    const auto waiting = std::stable_partition(
        tasks.begin(), tasks.end(), [&](const Task& task) { return task.dueTime <= now; });
    for (auto due = tasks.begin(); due != waiting; ++due)
        MainThreadInvoker::Run(std::move(due->action), Wait::No);
    tasks.erase(tasks.begin(), waiting);
    if (tasks.empty()) {
        isRunning = false;
        return std::nullopt;
    }
    return std::ranges::min(tasks, {}, &Task::dueTime).dueTime - now;
}

}  // namespace vorel
