/*
 * Runs threads whose sleep can be ended from outside. Handles share a `State`; one mutex guards
 * the phases and flags of all states, while each has its own condition to wake its sleeper and
 * those who join it. `Start` lists the state and `Run` does the work. A thread-local bond then
 * marks the end, and `Reap` joins the system's thread and takes the state off the list.
 * Interruption and the program's end take effect in `Sleep`, as exceptions.
 */
#include "engine/program/Thread.h"

#include <pthread.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <string>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

#include "engine/program/Clock.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"

namespace engine {

struct Thread::State {
    enum class Phase { New, Running, Ended };

    /// What the threads share. Never destroyed: some may still run when the program's statics go.
    struct Shared {
        std::mutex mutex;  // guards this and the fields of every state
        bool ending = false;
        std::vector<std::shared_ptr<State>> started;  // until `Reap`
    };

    std::function<void()> work;
    Phase phase = Phase::New;
    // Stays false for a thread that `Current` merely found, so `EndAll` doesn't end that one's
    // sleep.
    bool startedHere = false;
    bool interrupted = false;
    bool isBackground = false;
    pthread_t handle = {};  // while it runs
    std::condition_variable changed;
    // Lets one caller at a time join the thread. It is apart from the shared mutex, which the
    // ending thread itself needs in `~Bond`.
    std::mutex joining;
    std::thread thread;

    static Shared& All() {
        static Shared& shared = *new Shared;
        return shared;
    }

    static std::shared_ptr<State> Current();
    static void Run(const std::shared_ptr<State>& state);
    static void Reap(const std::shared_ptr<State>& state);

    bool MustWake() const { return interrupted || MustEnd(); }
    bool MustEnd() const { return startedHere && All().ending; }

    void Schedule() const {
        const sched_param none = {};
        pthread_setschedparam(handle, isBackground ? SCHED_BATCH : SCHED_OTHER, &none);  // only a wish
    }

    // The caller holds the shared mutex. The program's end goes before an interruption, and the
    // flag is used up: two interrupts before one sleep raise one error.
    void ThrowIfWoken() {
        if (MustEnd()) throw ThreadExit();
        if (std::exchange(interrupted, false)) throw InterruptedError("The thread was interrupted");
    }

private:
    /// Ties a state to the life of its thread.
    struct Bond {
        std::shared_ptr<State> state;
        ~Bond();
    };
    static thread_local Bond bond;
    // Has no destructor, so it can still be read after the bond was destroyed, when other
    // thread-local objects may ask for `Current`.
    static thread_local bool bondIsGone;
};

thread_local Thread::State::Bond Thread::State::bond;
thread_local bool Thread::State::bondIsGone = false;

// Runs when the thread destroys its thread-local objects, after `Run` has returned. The system's
// thread still exists for a moment, hence the join in `Reap`.
Thread::State::Bond::~Bond() {
    bondIsGone = true;
    if (!state) return;
    const std::lock_guard lock(All().mutex);
    state->phase = Phase::Ended;
    state->changed.notify_all();
}

std::shared_ptr<Thread::State> Thread::State::Current() {
    if (!bondIsGone && bond.state) return bond.state;

    // A thread not started here gets its state at its first question. The bond keeps it, so later
    // handles are equal to the first.
    const auto state = std::make_shared<State>();
    state->phase = Phase::Running;
    state->handle = pthread_self();
    if (!bondIsGone) bond.state = state;  // else the thread is only tidying up: any state will do
    return state;
}

void Thread::State::Run(const std::shared_ptr<State>& state) {
    bond.state = state;
    try {
        // Takes the work out of the state, so that what it captured is freed on this thread now
        // and not with the last handle. Empty work throws `std::bad_function_call`, which is
        // logged below.
        std::exchange(state->work, nullptr)();
    } catch (const ThreadExit&) {
    } catch (const std::exception& error) {
        Log(std::string("A thread was ended by an error: ") + error.what());
    } catch (...) {
        Log("A thread was ended by an exception that is no error");
    }
}

/// Waits out the last moments of a thread that has ended, so that nothing of it is left.
void Thread::State::Reap(const std::shared_ptr<State>& state) {
    {
        const std::lock_guard lock(state->joining);
        if (state->thread.joinable()) state->thread.join();
    }
    // Taken only after the join, so the two locks are never held together. A second caller finds
    // nothing to join and nothing to erase.
    const std::lock_guard lock(All().mutex);
    std::erase(All().started, state);
}

namespace {

template <typename State>
State& Named(const std::shared_ptr<State>& state) {
    if (!state) throw NullError("This handle names no thread");
    return *state;
}

// 31,536,000,000 ms; as nanoseconds that is about 3.2e16, far below the 9.2e18 that an `int64_t`
// holds.
constexpr int64_t LongestSleep = int64_t{1000} * 60 * 60 * 24 * 365;  // milliseconds; the clocks can add it

}  // namespace

Thread::Thread(std::function<void()> work) : state(std::make_shared<State>()) {
    state->work = std::move(work);
}

Thread::Thread(std::shared_ptr<State> state) : state(std::move(state)) {}

Thread Thread::Current() {
    return Thread(State::Current());
}

void Thread::Start() {
    State& own = Named(state);
    // Must come before the lock, since it takes the same mutex itself.
    RunningCount();  // clears away those that have ended

    // Held until the fields below are set. Even work that is over at once waits for it in `~Bond`,
    // so `Running` can't overwrite `Ended`.
    const std::lock_guard lock(State::All().mutex);
    if (own.phase != State::Phase::New) throw Error("The thread was started before");
    // Listed before the thread exists, so that running out of memory here can't leave a running
    // thread unlisted. If the start fails, the phase stays `New` and `Start` may be called again.
    State::All().started.push_back(state);
    try {
        own.thread = std::thread(State::Run, state);
    } catch (const std::system_error& error) {
        State::All().started.pop_back();
        throw Error(std::string("Can't start a thread: ") + error.what());
    }
    own.startedHere = true;
    own.phase = State::Phase::Running;
    own.handle = own.thread.native_handle();
    if (own.isBackground) own.Schedule();
}

void Thread::SetBackground(bool isBackground) {
    State& own = Named(state);
    const std::lock_guard lock(State::All().mutex);
    own.isBackground = isBackground;
    // The handle is valid only while the thread runs; before that, the wish is kept for `Start`.
    if (own.phase == State::Phase::Running) own.Schedule();
}

void Thread::Interrupt() {
    State& own = Named(state);
    const std::lock_guard lock(State::All().mutex);
    own.interrupted = true;
    own.changed.notify_all();
}

bool Thread::IsRunning() const {
    const State& own = Named(state);
    const std::lock_guard lock(State::All().mutex);
    return own.phase == State::Phase::Running;
}

bool Thread::Join(int64_t milliseconds) {
    State& own = Named(state);
    // Waiting for itself would never end.
    if (state == State::Current()) return false;
    {
        std::unique_lock lock(State::All().mutex);
        // `New` counts as well: a thread that was never started is joined at once, with nothing to
        // reap.
        const auto hasEnded = [&] { return own.phase != State::Phase::Running; };
        const std::chrono::milliseconds longest(std::min(milliseconds, LongestSleep));
        if (milliseconds < 0)
            own.changed.wait(lock, hasEnded);
        else if (!own.changed.wait_for(lock, longest, hasEnded))
            return false;
        if (own.phase == State::Phase::New) return true;
    }
    // Outside the block above, because `Reap` locks the shared mutex again.
    State::Reap(state);
    return true;
}

void Thread::Sleep(int64_t milliseconds) {
    if (milliseconds < -1) throw IndexError("Can't sleep for " + std::to_string(milliseconds) + " ms");

    const std::shared_ptr<State> own = State::Current();
    std::unique_lock lock(State::All().mutex);
    // An interrupt that came while the thread was awake is raised here, before any waiting.
    own->ThrowIfWoken();
    const auto mustWake = [&] { return own->MustWake(); };
    if (milliseconds < 0) {
        own->changed.wait(lock, mustWake);
    } else {
        const int64_t real = Clock::BeginWait(std::min(milliseconds, LongestSleep) * 1'000'000);
        if (real > 0) {
            own->changed.wait_for(lock, std::chrono::nanoseconds(real), mustWake);
        } else {
            // With no time to wait, the mutex is free during the yield, so that others can
            // interrupt this thread; the last check sees it.
            lock.unlock();
            std::this_thread::yield();
            lock.lock();
        }
    }
    own->ThrowIfWoken();
}

void Thread::EndAll() {
    const std::lock_guard lock(State::All().mutex);
    State::All().ending = true;
    // Threads that are awake notice `ending` at their next sleep; one that never sleeps runs on
    // until its work is done.
    for (const auto& each : State::All().started) each->changed.notify_all();
}

int Thread::RunningCount() {
    std::vector<std::shared_ptr<State>> ended;
    int running = 0;
    {
        const std::lock_guard lock(State::All().mutex);
        for (const auto& each : State::All().started) {
            if (each->phase == State::Phase::Ended)
                ended.push_back(each);
            else
                ++running;
        }
    }
    // Reaping takes the mutex and changes the list, so it waits until the loop and its lock are
    // over.
    for (const auto& each : ended) State::Reap(each);
    return running;
}

void Thread::Restore() {
    const std::lock_guard lock(State::All().mutex);
    State::All().ending = false;
}

}  // namespace engine
