#pragma once

#include <cstdint>
#include <span>

#include "library/foundation/maths/RandomSource.h"

namespace game {

/// The game's dice. They start from the clock; the same seed gives the same game.
class Random {
public:
    void SetSeed(int64_t seed);

    // Each of these draws exactly one number from the generator of the rules.

    int32_t NextRandom() { return shared.NextInt(); }  // never negative
    /// 0 to `count` - 1. Raises an error when there is nothing to choose from.
    int32_t RandomInt(int32_t count);
    /// Both ends included.
    int32_t RandomRange(int32_t least, int32_t most) { return least + RandomInt(most - least + 1); }
    bool RandomPercentChance(int32_t percent) { return NextRandom() % 100 < percent; }

    // A second generator, which leaves the order of the first alone.

    int32_t RandomBelow(int32_t count);

    // Nothing asks for these now

    /// Between a table's pair of least and most, both included.
    int32_t RandomFromRange(std::span<const int32_t> range);

private:
    vorel::RandomSource shared;
    vorel::RandomSource spare;
};

}  // namespace game
