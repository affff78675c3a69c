/*
 * Checks the bounds of an AnimationSegment when placed and mirrored, and the corner lists it
 * builds from the numbers of a part.
 */
#include <gtest/gtest.h>

#include "library/device/AnimationSegment.h"
#include "library/foundation/Error.h"

namespace vorel {
namespace {

TEST(AnimationSegment, MirrorsItsBoundsAroundTheOrigin) {
    AnimationSegment segment;
    segment.bounds = {-3, -4, 10, 7};
    EXPECT_EQ(segment.GetBounds(false, false, 100, 0).ToString(), (IntRect{97, -4, 10, 7}).ToString());
    EXPECT_EQ(segment.GetBounds(true, true, 0, 0).ToString(), (IntRect{-7, -2, 10, 7}).ToString());
}

TEST(AnimationSegment, TakesOneOrTwoBoxesFromAPart) {
    AnimationSegment segment;
    using Boxes = std::vector<int32_t>;
    segment.SetBoxes(Boxes{0, 0, 5, 6, 7, 8, 10, 20}, -1);
    // The last pair is the corner, (10, 20), and the pairs before it are sizes. With y times -1,
    // the first box runs from (10, -20) to (15, -26). A first size of 0 by 0 gives no box.
    EXPECT_EQ(segment.boxes, (Boxes{10, -20, 15, -26, 10, -20, 17, -28}));
    segment.SetBoxes(Boxes{0, 0, 0, 0, 7, 0, 10, 20}, 2);
    EXPECT_EQ(segment.boxes, (Boxes{10, 40, 17, 40}));
    EXPECT_THROW(segment.SetBoxes(Boxes{0, 0, 5}, 1), IndexError);
}

}  // namespace
}  // namespace vorel
