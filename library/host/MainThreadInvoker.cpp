/*
 * Carries work from other threads to the main thread, which takes it from a locked queue in
 * `Drain`. A poster that waits sleeps until its item is done or dropped, then gets the work's
 * exception or a `ThreadExit`. Deferred work has a second queue without a lock, so `Defer`,
 * `DrainDeferred` and `Close` belong on the main thread. `Open` makes its caller the main thread;
 * before that, whichever thread asks counts as it.
 */
#include "library/host/MainThreadInvoker.h"

#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>

#include "engine/Thread.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/GameConfig.h"

namespace vorel {
namespace {

// Shared by the queue and the poster, so it lasts until both have let go. `error` is set before
// `state` turns to `Done` under the mutex, so a poster that sees `Done` may read it.
struct WorkItem {
    enum class State { Posted, Done, Dropped };

    std::function<void()> work;
    std::exception_ptr error;
    State state = State::Posted;
};

struct Queue {
    std::mutex mutex;
    std::condition_variable stateChanged;
    std::deque<std::shared_ptr<WorkItem>> posted;
    engine::Thread mainThread;
    bool closed = false;

    std::deque<std::function<void()>> deferred;  // main thread only
};

Queue& GetQueue() {
    static Queue queue;
    return queue;
}

void LogFailure(const std::exception_ptr& error) {
    if (!GameConfig::LoggingEnabled) return;
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        DebugLog::Write(u"work on the main thread failed: " + Text::FromUtf8(exception.what()));
    } catch (...) {
        DebugLog::Write(u"work on the main thread failed");
    }
}

}  // namespace

bool MainThreadInvoker::IsMainThread() {
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    return !queue.mainThread || queue.mainThread == engine::Thread::Current();
}

void MainThreadInvoker::Run(std::function<void()> work, Wait wait) {
    // Run on the spot: the main thread would otherwise wait for a drain that only it can do.
    if (IsMainThread()) {
        try {
            work();
        } catch (...) {
            if (wait == Wait::UntilDone) throw;
        }
        return;
    }

    Queue& queue = GetQueue();
    const auto item = std::make_shared<WorkItem>();
    item->work = std::move(work);

    std::unique_lock lock(queue.mutex);
    // Checked under the same lock as the push, so nothing enters the queue after `Close` has
    // emptied it.
    if (queue.closed) {
        if (wait == Wait::No) return;
        throw engine::ThreadExit();
    }
    queue.posted.push_back(item);
    if (wait == Wait::No) return;

    queue.stateChanged.wait(lock, [&] { return item->state != WorkItem::State::Posted; });
    if (item->state == WorkItem::State::Dropped) throw engine::ThreadExit();
    if (item->error) std::rethrow_exception(item->error);
}

void MainThreadInvoker::Defer(std::function<void()> work) {
    GetQueue().deferred.push_back(std::move(work));
}

void MainThreadInvoker::Open() {
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    queue.mainThread = engine::Thread::Current();
    queue.closed = false;
}

int MainThreadInvoker::Drain() {
    Queue& queue = GetQueue();
    int succeeded = 0;
    std::unique_lock lock(queue.mutex);
    while (!queue.posted.empty()) {
        const std::shared_ptr<WorkItem> item = std::move(queue.posted.front());
        queue.posted.pop_front();

        // Unlocked while the work runs, because the work and other threads may post more; that is
        // taken in this same loop.
        lock.unlock();
        try {
            item->work();
            ++succeeded;
        } catch (...) {
            item->error = std::current_exception();
            LogFailure(item->error);
        }
        item->work = nullptr;  // what it held goes here, not on the poster's thread
        lock.lock();

        item->state = WorkItem::State::Done;
        queue.stateChanged.notify_all();
    }
    return succeeded;
}

int MainThreadInvoker::DrainDeferred() {
    std::deque<std::function<void()>>& deferred = GetQueue().deferred;
    int succeeded = 0;
    while (!deferred.empty()) {
        // Taken off the queue before it runs: it may defer more, which still runs in this loop,
        // and if it throws, it isn't repeated and the rest stays queued.
        const std::function<void()> work = std::move(deferred.front());
        deferred.pop_front();
        work();
        ++succeeded;
    }
    return succeeded;
}

void MainThreadInvoker::Close() {
    Queue& queue = GetQueue();
    queue.deferred.clear();

    // Lives outside the locked block, so what the dropped work held is destroyed after the mutex
    // is released.
    std::deque<std::shared_ptr<WorkItem>> dropped;
    {
        const std::lock_guard lock(queue.mutex);
        queue.closed = true;
        dropped.swap(queue.posted);
        for (const std::shared_ptr<WorkItem>& item : dropped) item->state = WorkItem::State::Dropped;
    }
    queue.stateChanged.notify_all();
}

}  // namespace vorel
