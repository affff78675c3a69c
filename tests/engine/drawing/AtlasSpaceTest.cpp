/*
 * Takes and gives back boxes of random sizes for 3000 steps, with a list of those in use to check
 * each new box against the bounds of a page and against the others. At the end it gives the rest
 * back and takes whole pages, which must need no page more.
 */
#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "engine/drawing/AtlasSpace.h"

using engine::AtlasSpace;
using engine::Size;

namespace {

struct Taken {
    AtlasSpace::Place place;
    Size size;
};

// Boxes that only touch don't overlap: one at left 0 with width 10 ends where one at left 10
// begins.
bool Overlap(const Taken& a, const Taken& b) {
    return a.place.page == b.place.page && a.place.left < b.place.left + b.size.width &&
           b.place.left < a.place.left + a.size.width && a.place.top < b.place.top + b.size.height &&
           b.place.top < a.place.top + a.size.height;
}

}  // namespace

TEST(AtlasSpace, SharesOutRoomAndTakesItBack) {
    std::mt19937 random(1);
    AtlasSpace space;
    std::vector<Taken> taken;
    for (int step = 0; step < 3000; ++step) {
        if (!taken.empty() && random() % 5 < 2) {
            // Moves a random box to the end for pop_back, so boxes go back in another order than
            // they were taken.
            std::swap(taken[random() % taken.size()], taken.back());
            space.GiveBack(taken.back().place, taken.back().size);
            taken.pop_back();
            continue;
        }
        const int largest = step % 100 == 0 ? AtlasSpace::PageSize : 120;
        const Size size = {int(1 + random() % largest), int(1 + random() % largest)};
        const Taken added = {space.Take(size), size};
        ASSERT_GE(added.place.left, 0);
        ASSERT_GE(added.place.top, 0);
        ASSERT_LE(added.place.left + size.width, AtlasSpace::PageSize);
        ASSERT_LE(added.place.top + size.height, AtlasSpace::PageSize);
        for (const Taken& other : taken) ASSERT_FALSE(Overlap(added, other));
        taken.push_back(added);
    }

    for (const Taken& each : taken) space.GiveBack(each.place, each.size);
    const int pages = space.PageCount();
    // This fits only if the free pieces of every page have joined up again.
    for (int page = 0; page < pages; ++page) space.Take({AtlasSpace::PageSize, AtlasSpace::PageSize});
    EXPECT_EQ(space.PageCount(), pages) << "room was lost";
}
