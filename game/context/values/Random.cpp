/*
 * Draws whole numbers from two separate generators, with one check of the count shared by both.
 */
#include "game/context/values/Random.h"

#include <string>

#include "library/foundation/values/Error.h"

namespace game {

namespace {

int32_t DrawBelow(vorel::RandomSource& source, int32_t count) {
    // Must come before the remainder below, which a count of 0 would make a division by zero.
    if (count <= 0) throw vorel::IndexError("random: a choice among " + std::to_string(count));
    return source.NextInt() % count;
}

}  // namespace

void Random::SetSeed(int64_t seed) {
    shared.SetSeed(seed);
    // Inverting the bits gives the second generator a seed that differs from the first.
    spare.SetSeed(~seed);
}

int32_t Random::RandomInt(int32_t count) {
    return DrawBelow(shared, count);
}

int32_t Random::RandomFromRange(std::span<const int32_t> range) {
    if (range.size() < 2) throw vorel::IndexError("random: a range lacks an end");
    return RandomRange(range[0], range[1]);
}

int32_t Random::RandomBelow(int32_t count) {
    return DrawBelow(spare, count);
}

}  // namespace game
