#pragma once

#include <cstdint>

namespace vorel {

/// A source of random numbers. Equal seeds give equal numbers, in every version of the game.
class RandomSource {
public:
    /// Seeded with the time.
    RandomSource();
    explicit RandomSource(int64_t seed) { SetSeed(seed); }

    void SetSeed(int64_t seed);  // only its low 32 bits count

    int32_t NextInt();  // 0 to 2147483646

    /// For runs that repeat exactly: every source seeded from now on gets the seed 0.
    static inline bool FixedSeed = false;

    // Nothing asks for these now

    int32_t NextIntBelow(int32_t limit);
    int64_t NextLong() { return NextInt(); }

private:
    uint64_t state;
};

}  // namespace vorel
