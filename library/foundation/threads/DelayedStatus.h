#pragma once

#include <atomic>
#include <cstdint>
#include <limits>

#include "library/foundation/threads/ThreadWrapper.h"

namespace vorel {

/// A state that takes a moment to refresh. Other threads may watch it meanwhile.
class DelayedStatus {
public:
    /// Blocks the calling thread for 200 milliseconds.
    void Refresh() {
        state = 0;
        level = 2;
        limit = std::numeric_limits<int32_t>::max();
        ThreadWrapper::Sleep(200);
        state = 1;
        level = 1;
    }

    int32_t State() const { return state; }  // 1 once refreshed
    int32_t Level() const { return level; }  // 2 until refreshed, then 1
    int32_t Limit() const { return limit; }  // 0 until the first refresh

private:
    std::atomic<int32_t> state = 0;
    std::atomic<int32_t> level = 2;
    std::atomic<int32_t> limit = 0;
};

}  // namespace vorel
