#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

constexpr float NotANumber = std::numeric_limits<float>::quiet_NaN();
constexpr float Infinity = std::numeric_limits<float>::infinity();

TEST(DegreeMath, TakesAndGivesDegrees) {
    EXPECT_EQ(DegreeMath::Sin(90), 1);
    EXPECT_FLOAT_EQ(DegreeMath::Sin(30), 0.5f);
    EXPECT_EQ(DegreeMath::Cos(180), -1);
    EXPECT_FLOAT_EQ(DegreeMath::Tan(45), 1);
    EXPECT_EQ(DegreeMath::Asin(1), 90);
    EXPECT_EQ(DegreeMath::Acos(-1), 180);
    EXPECT_EQ(DegreeMath::Atan(1), 45);
}

TEST(DegreeMath, SurvivesWhatHasNoAngle) {
    EXPECT_EQ(DegreeMath::Tan(Infinity), 0);
    EXPECT_EQ(DegreeMath::Tan(NotANumber), 0);
    EXPECT_TRUE(std::isnan(DegreeMath::Acos(2)));
    EXPECT_TRUE(std::isnan(DegreeMath::Sqrt(-1)));
    EXPECT_THROW(DegreeMath::Asin(1.5f), IndexError);
    EXPECT_THROW(DegreeMath::Asin(NotANumber), IndexError);
}

TEST(DegreeMath, GivesTheDirectionOfALine) {
    const struct {
        float x, y, expected;
    } cases[] = {
        {1, 1, 45}, {0, 1, 90}, {0, -1, 90}, {-1, -1, 45}, {1, -1, 135}, {-1, 0, 180}, {-1, -0.0f, -180}};
    for (const auto& c : cases) EXPECT_EQ(DegreeMath::Atan2(c.x, c.y), c.expected) << c.x << ", " << c.y;
}

TEST(DegreeMath, ConvertsFixedPoint) {
    const struct {
        float value;
        int32_t fixed;
    } cases[] = {
        {1.5f, 6144},
        {-0.5f, -2048},
        {0.0001f, 0},
        {-0.0001f, 0},
        {524287.9375f, 2147483392},
        {-524288, std::numeric_limits<int32_t>::min()},
    };
    for (const auto& c : cases) EXPECT_EQ(DegreeMath::ToFixed4096(c.value), c.fixed) << c.value;
    for (const float value : {524288.0f, -524289.0f, NotANumber, Infinity, -Infinity})
        EXPECT_THROW(DegreeMath::ToFixed4096(value), IndexError) << value;

    EXPECT_EQ(DegreeMath::FromFixed4096(6144), 1.5f);
    EXPECT_EQ(DegreeMath::FromFixed4096(-1), -0.000244140625f);
}

}  // namespace
}  // namespace vorel
