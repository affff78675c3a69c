#pragma once

#include <cstdint>
#include <unordered_map>

#include "library/foundation/maths/Vectors.h"

namespace game {

class GameContext;

/// Watches a running station for what must never happen, and raises an error that tells it: a passenger who
/// stands still for a month, or a count that differs from what is on the map.
class Audit {
public:
    explicit Audit(GameContext& context) : context(context) {}

    /// After each step.
    void Watch();
    /// For another station.
    void Reset() { rests.clear(); }

    /// So far: the passengers who found no way and vanished.
    int CountGivenUp() const { return givenUp; }

private:
    /// Where a passenger was last seen to arrive.
    struct Rest {
        vorel::IntPair point;
        int64_t sinceStep;
    };

    void CountThoseWhoGiveUp();
    void CheckMovement();

    GameContext& context;
    int64_t step = 0;
    int givenUp = 0;
    std::unordered_map<int32_t, Rest> rests;  // by passenger
};

}  // namespace game
