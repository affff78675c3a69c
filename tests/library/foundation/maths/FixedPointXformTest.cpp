#include <gtest/gtest.h>

#include "library/foundation/maths/FixedPointXform.h"

using namespace vorel;

TEST(FixedPointXform, TurnsScalesAndMoves) {
    const FixedPointXform scaled = {.x = 10, .y = 20, .scaleX = 2, .scaleY = 2, .pivotX = 3, .pivotY = 4};
    EXPECT_EQ(scaled.TransformOrigin().x, 16);
    EXPECT_EQ(scaled.TransformOrigin().y, 28);

    const std::array<int32_t, 6> turned = FixedPointXform{.angle = 90, .offsetX = 5, .factorX = 2}.Compute();
    EXPECT_EQ(turned, (std::array<int32_t, 6>{0, -4096, 0, 8192, 0, 5 * 4096}));
}
