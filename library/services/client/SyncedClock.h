#pragma once

#include <cstdint>

namespace vorel {

/// The time of the game's server, in milliseconds since the start of 1970. Once started it goes on by itself:
/// setting the machine's clock moves it by a second at most, and never back. When the machine has slept, the
/// server is asked again. Until the start it is the machine's time. Any thread.
class SyncedClock {
public:
    static int64_t GetTimeMillis();

    static constexpr int64_t LatestMillis = 253'402'300'799'000;  // in the year 9999, the last of all dates
    /// Starts the clock, or sets the one that runs. It moves on every `intervalMs`. Raises an error, and
    /// changes nothing, for a time that no date can have.
    static void Start(int64_t timeMillis, int32_t intervalMs);
    static void Stop();

    /// Asks the server for the time again, on a worker, until it answers. Does nothing unless the clock runs.
    static void StartResync();
};

}  // namespace vorel
