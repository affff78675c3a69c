/*
 * Holds the number helpers to their answers at the edges of the integer and floating-point ranges.
 * Truncation saturates and turns a NaN into 0, whereas division throws where int32_t has no
 * answer.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "library/foundation/maths/MathUtil.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {
namespace {

constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();

TEST(MathUtil, KeepsToItsRulesAtTheEdges) {
    EXPECT_EQ(MathUtil::AbsInt(-5), 5);
    // 2147483648 has no int32_t, so the smallest number comes back as it is, still negative.
    EXPECT_EQ(MathUtil::AbsInt(std::numeric_limits<int32_t>::min()), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(MathUtil::ClampInt(-3, 0, 10), 0);
    EXPECT_EQ(MathUtil::ClampInt(15, 0, 10), 10);
    EXPECT_EQ(MathUtil::ClampInt(5, 10, 0), 10) << "bounds in the wrong order";
    // With a NaN on either side the second argument is the answer, so swapping the two changes the
    // result.
    EXPECT_EQ(MathUtil::MaxDouble(NotANumber, 1), 1);
    EXPECT_TRUE(std::isnan(MathUtil::MaxDouble(1, NotANumber)));
    EXPECT_EQ(MathUtil::MinDouble(NotANumber, 1), 1);
    EXPECT_EQ(MathUtil::RadiansToDegrees(std::numbers::pi), 180);
}

TEST(Numbers, TruncateWithinTheRange) {
    constexpr int32_t Smallest = std::numeric_limits<int32_t>::min();
    constexpr int32_t Largest = std::numeric_limits<int32_t>::max();
    const struct {
        double value;
        int32_t expected;
    } cases[] = {
        {2.9, 2},
        {-2.9, -2},
        {2147483647.5, Largest},
        {2147483648.0, Largest},
        {-2147483648.9, Smallest},
        {1e300, Largest},
        {-1e300, Smallest},
        {NotANumber, 0},
    };
    for (const auto& c : cases) EXPECT_EQ(TruncateToInt(c.value), c.expected) << c.value;
    // The literal is 2 to the power of 63, one more than the largest int64_t.
    EXPECT_EQ(TruncateToLong(9223372036854775808.0), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(TruncateToLong(-1e19), std::numeric_limits<int64_t>::min());
}

TEST(Numbers, DivideWithoutStoppingTheProgram) {
    EXPECT_EQ(Divide(-7, 2), -3);
    EXPECT_EQ(Divide(7, -1), -7);
    EXPECT_THROW(Divide(7, 0), Error);
    // The quotient would be 2147483648, one too many for int32_t, so it's refused just like a zero
    // divisor.
    EXPECT_THROW(Divide(std::numeric_limits<int32_t>::min(), -1), Error);
}

}  // namespace
}  // namespace vorel
