#pragma once

#include <cstdint>

namespace engine {

/// The program's time. Tests stop it with a `ManualClock` and step it by hand.
class Clock {
public:
    /// Time that never goes back, from an arbitrary start.
    static int64_t SteadyNanoseconds();
    static int64_t SteadyMilliseconds() { return SteadyNanoseconds() / 1'000'000; }
    /// UTC, since the start of 1970, the fraction cut off.
    static int64_t EpochMilliseconds();

    /// Lets the calling thread sleep. Under a `ManualClock` the time passes at once.
    static void Wait(int64_t nanoseconds);

private:
    friend class Thread;
    /// What a wait of the calling thread takes of real time. A `ManualClock` advances here.
    static int64_t BeginWait(int64_t nanoseconds);
};

/// As long as it lives, time stands still but for `Advance` and for what the program itself waits.
class ManualClock {
public:
    explicit ManualClock(int64_t epochMilliseconds);
    ~ManualClock();
    ManualClock(const ManualClock&) = delete;
    ManualClock& operator=(const ManualClock&) = delete;

    void Advance(int64_t milliseconds);
};

}  // namespace engine
