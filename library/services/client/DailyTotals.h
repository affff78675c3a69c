#pragma once

#include <atomic>
#include <cstdint>
#include <span>

#include "library/foundation/lists/Array.h"

namespace vorel {

class WebResourceClient;

/// A sum at a moment, in milliseconds since the start of 1970.
struct TimedAmount {
    int64_t time = 0;
    int64_t amount = 0;
};

/// Tells the server what was earned and spent, day by day.
class DailyTotals {
public:
    explicit DailyTotals(WebResourceClient& client) : client(client) {}

    // The time of the last amount that was sent, which the client keeps with its state
    int64_t GetLastTime() const { return lastTime; }
    void SetLastTime(int64_t time) { lastTime = time; }

    // Nothing asks for these now

    enum class Delivery { Now, Deferred };
    /// False: there was nothing new, or nobody to tell.
    bool SendDailyTotals(std::span<const TimedAmount> amounts, Delivery delivery);
    bool SendRecordBlob(const Bytes& bytes, Delivery delivery);

private:
    WebResourceClient& client;
    std::atomic<int64_t> lastTime = 0;
};

}  // namespace vorel
