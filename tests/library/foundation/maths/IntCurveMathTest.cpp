#include <gtest/gtest.h>

#include <limits>
#include <vector>

#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

TEST(IntCurveMath, EasesFrameByFrame) {
    const struct {
        const char* name;
        int32_t from, to, duration, firstTime, bend;
        std::vector<int32_t> expected;
    } cases[] = {
        {"from before the start to beyond the end", 0, 255, 3, -1, -100, {0, 0, 14, 99, 255, 255}},
        {"arrives gently", 0, 100, 10, 0, 100, {0, 19, 38, 55, 70, 81, 90, 95, 98, 99, 100}},
        {"leaves gently", 0, 100, 10, 0, -100, {0, 0, 1, 4, 9, 18, 29, 44, 61, 80, 100}},
        {"straight line up, fraction cut off", 0, 100, 3, 1, 0, {33, 66, 100}},
        {"straight line down, fraction cut off", 100, 0, 3, 1, 0, {66, 33, 0}},
        {"through 0, cut off toward it", -50, 50, 9, 4, 80, {19}},
        {"bent beyond the end", 0, 100, 10, 5, 1000, {100}},
        {"bent beyond the end, downward", 100, 0, 10, 5, 1000, {0}},
        {"bent beyond every number", 0, 2'000'000'000, 10, 5, 2'000'000'000, {2'000'000'000}},
        {"no way to go", 7, 7, 10, 5, 80, {7}},
        {"no time to take", 0, 255, 0, 0, -100, {255}},
        {"single precision", 0, 1'000'000'000, 3, 1, 0, {333'333'344}},
        {"single precision, bent", 0, 1'000'000'000, 7, 5, 80, {913'377'472}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<int32_t> values;
        for (int32_t time = c.firstTime; values.size() < c.expected.size(); ++time)
            values.push_back(IntCurveMath::EaseValue(c.from, c.to, c.duration, time, c.bend));
        EXPECT_EQ(values, c.expected);
    }
}

TEST(IntCurveMath, EasesLargeAmountsAndFractions) {
    EXPECT_EQ(IntCurveMath::EaseValueLong(0, 1'000'000'000'000'000, 7, 3, -100), 118'242'261'598'208);
    EXPECT_EQ(IntCurveMath::EaseValueLong(0, 100, 10, 1, 100), 19);
    EXPECT_EQ(IntCurveMath::EaseValueLong(5, 9, 10, 10, 100), 9);

    EXPECT_FLOAT_EQ(IntCurveMath::EaseValueFloat(1, 12, 12, 6, -80), 3.6988728f);
    EXPECT_EQ(IntCurveMath::EaseValueFloat(1, 2, 4, 1, 0), 1.25f);
    EXPECT_EQ(IntCurveMath::EaseValueFloat(2, 1, 4, 2, 1000), 1);
    EXPECT_EQ(IntCurveMath::EaseValueFloat(1, 2, 0, 0, 0), 2);
    EXPECT_EQ(IntCurveMath::EaseValueFloat(1, 2, 4, -0.5f, 0), 1);
}

TEST(IntCurveMath, FollowsTheCurve) {
    const auto at = [](int32_t t) { return IntCurveMath::QuadraticBezier(0, 7, 4096, 4096, 8192, 0, t); };
    EXPECT_EQ(at(0), (std::array{0, 7}));
    EXPECT_EQ(at(2048), (std::array{4096, 2049}));
    EXPECT_EQ(at(4096), (std::array{8192, 0}));
    EXPECT_EQ(at(8192), (std::array{16384, -16377})) << "beyond the end";

    const auto middle = IntCurveMath::QuadraticBezierFloat(0, 0, 1, 3, 2, 0, 2048);
    EXPECT_EQ(middle, (std::array{1.0f, 1.5f}));
}

TEST(IntCurveMath, DeceleratesStepByStep) {
    const int32_t expected[] = {0, 18, 34, 49, 61, 72, 81, 89, 94, 98, 98, 98};
    for (int32_t index = 0; index < 12; ++index)
        EXPECT_EQ(IntCurveMath::DecelerateByStep(0, 100, 10, index), expected[index]) << index;
    EXPECT_EQ(IntCurveMath::DecelerateByStep(100, 0, 10, 9), 1);
    EXPECT_EQ(IntCurveMath::DecelerateByStep(3, 100, 10, -1), 3);
    EXPECT_EQ(IntCurveMath::DecelerateByStep(0, 1000, 65536, 65535), 987) << "more than 32 bits of units";
    EXPECT_THROW(IntCurveMath::DecelerateByStep(0, 100, 0, 0), Error);
}

}  // namespace
}  // namespace vorel
