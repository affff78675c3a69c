/*
 * Produces repeatable numbers from a 64-bit state that SetSeed sets and each draw advances.
 */
#include "library/foundation/maths/RandomSource.h"

#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/values/Error.h"

namespace vorel {

RandomSource::RandomSource() : RandomSource(SystemUtil::CurrentTimeMillis()) {}

void RandomSource::SetSeed(int64_t seed) {
    // The flag is read only here, so a source seeded earlier continues its own sequence.
    state = FixedSeed ? 0 : static_cast<uint32_t>(seed);
}

int32_t RandomSource::NextInt() {
    // SplitMix64: steps of an odd constant, each stirred until every bit depends on every other.
    while (true) {
        state += 0x9E3779B97F4A7C15;
        uint64_t mixed = state;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
        mixed ^= mixed >> 31;
        // The upper 31 bits give 0 to 2147483647; the largest is drawn again, which keeps results
        // below INT32_MAX.
        const auto value = static_cast<int32_t>(mixed >> 33);
        if (value != INT32_MAX) return value;
    }
}

int32_t RandomSource::NextIntBelow(int32_t limit) {
    if (limit == 0) throw IndexError("random number below 0");
    return NextInt() % limit;
}

}  // namespace vorel
