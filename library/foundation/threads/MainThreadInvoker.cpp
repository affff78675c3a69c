/*
 * Passes work from other threads to the main thread through a locked queue. Run posts an item and
 * may sleep until Drain has run it or Close has dropped it; deferred work has its own list, run by
 * DrainDeferred. One mutex guards both lists, the closed flag and the item states, but it is
 * released while work runs. Open names the main thread and must be called on it; until then
 * IsMainThread holds for every thread and Run calls the work directly.
 */
#include "library/foundation/threads/MainThreadInvoker.h"

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/foundation/program/DebugLog.h"

namespace vorel {
namespace {

struct WorkItem {
    enum class State { Posted, Done, Dropped };

    std::function<void()> work;
    std::exception_ptr error;
    State state = State::Posted;
    // At most the poster waits on it, so notify_one suffices.
    std::condition_variable stateChanged;
};

struct Queue {
    std::mutex mutex;  // guards all of it, and the states of the items
    std::deque<std::shared_ptr<WorkItem>> posted;
    std::deque<std::function<void()>> deferred;
    bool closed = false;
};

Queue& GetQueue() {
    static Queue queue;
    return queue;
}

// The main thread is the one whose number is that of the latest opening. 0: none is named.
std::atomic<uint32_t> mainNumber = 0;
// Counts up from 1 at the first Open, which leaves 0 free for "none". A thread that opened earlier
// stops matching once another opens.
std::atomic<uint32_t> openings = 0;
thread_local uint32_t ownNumber = 0;

std::atomic<bool> waiting = false;

}  // namespace

bool MainThreadInvoker::IsMainThread() {
    // Read once, so that both comparisons see the same value even if Open or Restore runs
    // meanwhile.
    const uint32_t number = mainNumber;
    return number == 0 || number == ownNumber;
}

void MainThreadInvoker::Run(std::function<void()> work, Wait wait) {
    if (IsMainThread()) {
        try {
            work();
        } catch (const std::exception& error) {
            if (wait == Wait::UntilDone) throw;
            LogFailure(error);
        }
        return;
    }

    Queue& queue = GetQueue();
    // Shared by poster and queue, since a poster that doesn't wait returns before the work has
    // run.
    const auto item = std::make_shared<WorkItem>();
    item->work = std::move(work);

    // The lock is held from the closed test to the push. Otherwise Close could run in between and
    // leave a waiting poster with an item that nobody releases.
    std::unique_lock lock(queue.mutex);
    if (queue.closed) {
        if (wait == Wait::No) return;
        throw engine::ThreadExit();
    }
    queue.posted.push_back(item);
    if (wait == Wait::No) return;

    // Gives up the lock while asleep. The state is tested again on waking, so a spurious wake or
    // an early finish does no harm.
    item->stateChanged.wait(lock, [&] { return item->state != WorkItem::State::Posted; });
    if (item->state == WorkItem::State::Dropped) throw engine::ThreadExit();
    if (item->error) std::rethrow_exception(item->error);
}

void MainThreadInvoker::Defer(std::function<void()> work) {
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    if (!queue.closed) queue.deferred.push_back(std::move(work));
}

bool MainThreadInvoker::IsWaiting() {
    return waiting;
}

bool MainThreadInvoker::WaitUntil(const std::function<bool()>& condition, int64_t pollMs, int64_t timeoutMs) {
    constexpr int64_t NanosecondsPerMillisecond = 1'000'000;
    const int64_t end = engine::Clock::SteadyNanoseconds() + timeoutMs * NanosecondsPerMillisecond;
    const bool onMainThread = IsMainThread();
    // Clears the flag on return and on an exception alike, but just for the wait that set it.
    // Drained work may call WaitUntil itself, and the inner wait must not clear the outer one's
    // flag.
    struct Mark {
        bool isSet = false;
        ~Mark() {
            if (isSet) waiting = false;
        }
    } mark;

    // The condition is tested before the time, so one that already holds gives true even after the
    // limit.
    while (!condition()) {
        if (timeoutMs > 0 && engine::Clock::SteadyNanoseconds() >= end) return false;
        if (onMainThread) {
            if (!waiting.exchange(true)) mark.isSet = true;  // else an outer wait has set it
            Drain();
            if (onWaiting) onWaiting();
        }
        if (pollMs > 0) engine::Thread::Sleep(pollMs);
    }
    return true;
}

void MainThreadInvoker::Open() {
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    mainNumber = ownNumber = ++openings;
    queue.closed = false;
}

int MainThreadInvoker::Drain() {
    Queue& queue = GetQueue();
    int succeeded = 0;
    std::unique_lock lock(queue.mutex);
    while (!queue.posted.empty()) {
        const std::shared_ptr<WorkItem> item = std::move(queue.posted.front());
        queue.posted.pop_front();

        // Work may post or defer more, which would deadlock on this mutex if it were still held.
        lock.unlock();
        try {
            item->work();
            ++succeeded;
        } catch (const std::exception& error) {
            LogFailure(error);
            item->error = std::current_exception();
        } catch (...) {
            item->error = std::current_exception();
        }
        item->work = nullptr;  // what it held goes here, not on the poster's thread
        lock.lock();

        // Set under the lock and after the error is stored, because the poster reads the error as
        // soon as it sees this state.
        item->state = WorkItem::State::Done;
        item->stateChanged.notify_one();
    }
    return succeeded;
}

int MainThreadInvoker::DrainDeferred() {
    Queue& queue = GetQueue();
    int succeeded = 0;
    std::unique_lock lock(queue.mutex);
    while (!queue.deferred.empty()) {
        std::function<void()> work = std::move(queue.deferred.front());
        queue.deferred.pop_front();

        lock.unlock();
        try {
            work();
        } catch (const std::exception& error) {
            LogFailure(error);
            // The failed piece has already left the list, so the next call goes on with the one
            // after it.
            throw;
        }
        work = nullptr;
        ++succeeded;
        lock.lock();
    }
    return succeeded;
}

void MainThreadInvoker::Close() {
    Queue& queue = GetQueue();
    std::deque<std::function<void()>> dropped;  // goes without the lock: what it holds may post

    const std::lock_guard lock(queue.mutex);
    queue.closed = true;
    dropped.swap(queue.deferred);
    // An item that Drain is running has already left the list, so it still ends as Done. Waiting
    // posters of the others wake and throw ThreadExit.
    for (const std::shared_ptr<WorkItem>& item : queue.posted) {
        dropped.push_back(std::move(item->work));
        item->state = WorkItem::State::Dropped;
        item->stateChanged.notify_one();
    }
    queue.posted.clear();
}

void MainThreadInvoker::Restore() {
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    mainNumber = 0;
    queue.closed = false;
}

void MainThreadInvoker::LogFailure(const std::exception& error) {
    DebugLog::Write(u"work on the main thread failed: " + Text::FromUtf8(error.what()));
}

}  // namespace vorel
