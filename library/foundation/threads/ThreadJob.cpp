/*
 * Runs a piece of work on its own thread and records its outcome in a job shared with the caller.
 * `Start` hands the thread a second reference to the job, and `Run` fills in the result or the
 * error before it sets the state. Cancelling only sets a flag and interrupts sleep.
 */
#include "library/foundation/threads/ThreadJob.h"

#include <utility>

#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/services/requests/ServerRequest.h"

namespace vorel {

Ref<ThreadJob> ThreadJob::Start(Work work) {
    const auto job = MakeRef<ThreadJob>(Private());
    // The job holds its thread, so the thread lets go of the job when it ends.
    job->thread = ThreadWrapper([shared = job, work = std::move(work)]() mutable {
        const Ref<ThreadJob> running = std::exchange(shared, nullptr);
        running->Run(std::exchange(work, nullptr));
    });
    job->thread.Start();
    return job;
}

void ThreadJob::Run(const Work& work) {
    try {
        result = work(*this);
        state = State::Done;
    } catch (const std::exception&) {
        error = std::current_exception();
        errorCode = ServerRequest::GetLastErrorCode();
        errorText = ServerRequest::GetLastErrorText();
        state = State::Failed;
    } catch (...) {
        state = State::Failed;
        throw;
    }
}

void ThreadJob::Cancel() {
    isCancelled = true;
    if (!IsFinished()) thread.Interrupt();
}

void ThreadJob::CancelAndWait() {
    Cancel();
    MainThreadInvoker::WaitUntil([this] { return !thread.IsRunning(); }, 1, 0);
    // Comes after the wait, as joining first would block a main thread that the work may still
    // need.
    thread.Join();
}

}  // namespace vorel
