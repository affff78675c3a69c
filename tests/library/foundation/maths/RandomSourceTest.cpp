/*
 * Pins the generator to recorded numbers, so that a change to its arithmetic or to its treatment
 * of seeds shows up here. It also checks the switch that makes sources ignore their seed, and the
 * range of limited numbers.
 */
#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

// Takes the source by value, so the draws start from the state that was handed in.
std::vector<int32_t> FirstNumbers(RandomSource source) {
    std::vector<int32_t> numbers(4);
    for (int32_t& number : numbers) number = source.NextInt();
    return numbers;
}

// Recorded runs repeat only while these stay what they are.
TEST(RandomSource, GivesTheSameNumbersForever) {
    const struct {
        int64_t seed;
        std::vector<int32_t> expected;
    } cases[] = {
        {0, {1896895516, 926699317, 56766092, 2084953172}},
        {1, {1216681718, 1601554128, 2085212535, 954254152}},
        {-1, {970497489, 814752130, 1998939391, 159020891}},
        {0x700000001, {1216681718, 1601554128, 2085212535, 954254152}},  // only the low 32 bits count
    };
    for (const auto& c : cases) EXPECT_EQ(FirstNumbers(RandomSource(c.seed)), c.expected) << c.seed;
}

TEST(RandomSource, IgnoresSeedsOnceTheyAreFixed) {
    RandomSource::FixedSeed = true;
    const std::vector<int32_t> seeded = FirstNumbers(RandomSource(5)), timed = FirstNumbers(RandomSource());
    // The switch is static and would go on to affect sources in later tests.
    RandomSource::FixedSeed = false;
    EXPECT_EQ(seeded, FirstNumbers(RandomSource(0)));
    EXPECT_EQ(timed, seeded);
}

TEST(RandomSource, StaysBelowTheLimit) {
    RandomSource source(3);
    int32_t counts[6] = {};
    // The number is used as an index unchecked, so a result outside 0 to 5 would write beyond
    // counts.
    for (int i = 0; i < 6000; ++i) ++counts[source.NextIntBelow(6)];
    // 6000 draws over 6 values give 1000 each on average. The fixed seed makes the outcome the
    // same on each run.
    for (const int32_t count : counts) EXPECT_NEAR(count, 1000, 150);
    for (int i = 0; i < 100; ++i) EXPECT_GE(source.NextIntBelow(-6), 0);
    EXPECT_THROW(source.NextIntBelow(0), IndexError);
}

}  // namespace
}  // namespace vorel
