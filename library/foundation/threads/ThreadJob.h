#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>

#include "library/foundation/text/Text.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// Work on a thread of its own, and what came of it. The thread shares this record with whoever started it,
/// and writes nowhere else: so a screen can poll it, or close and forget it.
class ThreadJob {
    struct Private {};

public:
    enum class State { Running, Done, Failed };
    /// Returns the job's result, or raises an error. It names weakly whatever may go before it.
    using Work = std::function<int32_t(const ThreadJob& job)>;

    static Ref<ThreadJob> Start(Work work);
    explicit ThreadJob(Private) {}

    State GetState() const { return state; }
    bool IsFinished() const { return state != State::Running; }

    // Once it is finished
    std::exception_ptr GetError() const { return error; }  // null: none, or the program has ended it
    // What the server last told this job's thread
    int32_t GetErrorCode() const { return errorCode; }
    const Text& GetErrorText() const { return errorText; }

    /// Asks the work to give up, and ends its sleep with an `InterruptedError`.
    void Cancel();
    bool IsCancelled() const { return isCancelled; }
    /// On the main thread, what others post there goes on meanwhile.
    void CancelAndWait();

    // Nothing asks for these now

    int32_t GetResult() const { return result; }

private:
    void Run(const Work& work);

    ThreadWrapper thread;
    std::atomic<State> state = State::Running;  // written last: what follows is then the reader's
    std::atomic<bool> isCancelled = false;
    int32_t result = 0;
    std::exception_ptr error;
    int32_t errorCode = 0;
    Text errorText = u"";
};

}  // namespace vorel
