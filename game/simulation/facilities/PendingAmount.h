#pragma once

#include <cstdint>

#include "library/foundation/maths/IntCurveMath.h"

namespace game {

/// An amount that is shown for a moment and then counted in, bit by bit.
struct PendingAmount {
    static constexpr int32_t PauseSteps = 10;
    static constexpr int32_t CountingSteps = 20;

    /// One step older; answers the share that this step counts in.
    int32_t Advance() {
        const int32_t before = rest;
        rest = vorel::IntCurveMath::EaseValue(total, 0, CountingSteps, age - PauseSteps, 80);
        ++age;
        return before - rest;
    }

    int32_t total = 0;
    int32_t rest = total;
    int32_t age = 0;  // steps
};

}  // namespace game
