#pragma once

#include <chrono>
#include <cstdint>

namespace vorel {

/// A moment between the years 1 and 9999, in whole milliseconds.
class EpochDate {
public:
    using DateTime = std::chrono::sys_time<std::chrono::milliseconds>;

    EpochDate();  // now
    explicit EpochDate(int64_t milliseconds) { SetTime(milliseconds); }
    explicit EpochDate(DateTime dateTime) { SetDateTime(dateTime); }

    // Since the start of 1970, UTC. A moment outside the years raises an `IndexError` and leaves the start of
    // 1970.
    int64_t GetTime() const { return dateTime.time_since_epoch().count(); }
    void SetTime(int64_t milliseconds) { SetDateTime(DateTime(std::chrono::milliseconds(milliseconds))); }
    DateTime GetDateTime() const { return dateTime; }
    void SetDateTime(DateTime newDateTime);

    // Nothing asks for these now

    /// Whether the times of day are equal; the days may differ.
    bool Equals(const EpochDate& other) const;

private:
    DateTime dateTime;
};

}  // namespace vorel
