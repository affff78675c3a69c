/*
 * Checks when a floor with tiles hides what is drawn on a floor below it. One test asks about
 * chosen tiles around a hall with a hole, the other about random boxes whose pixels it projects
 * back onto the hall's floor.
 */
#include <gtest/gtest.h>

#include <random>

#include "game/field/painting/FloorCover.h"
#include "game/map/GridMap.h"

namespace game {
namespace {

constexpr int Side = 24, Lower = 1, Upper = 3;

/// Where a raised tile of the lower floor is seen.
vorel::IntRect TileBox(int x, int y) {
    return {IsoScreenX(x, y) - 1, IsoScreenY(x, y) - Lower * GridMap::StandardFloorHeight - 13, 62, 44};
}

/// A hall with a stairwell.
bool HasTile(int x, int y) {
    // The hall spans cells 8 to 21 on both axes, without the one cell of the stairwell.
    return x >= 8 && x < 22 && y >= 8 && y < 22 && !(x == 18 && y == 17);
}

FloorCover MakeCover() {
    FloorCover cover;
    // The first argument is a count of floors, so index Upper needs Upper + 1.
    cover.Reset(Upper + 1, Side, Side);
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x)
            if (HasTile(x, y)) cover.Cover(Upper, x, y);
    return cover;
}

TEST(FloorCover, HidesWhatLiesWellBeneathAHall) {
    const FloorCover cover = MakeCover();
    EXPECT_TRUE(cover.Hides(Lower, TileBox(5, 5)));
    EXPECT_FALSE(cover.Hides(Lower, TileBox(2, 5))) << "at the hall's edge";
    EXPECT_FALSE(cover.Hides(Lower, TileBox(12, 11))) << "under the stairwell";
    EXPECT_FALSE(cover.Hides(Upper, TileBox(5, 5))) << "a floor doesn't hide its own";
}

TEST(FloorCover, NeverHidesAPixelThatCanBeSeen) {
    const FloorCover cover = MakeCover();
    // The fixed seed repeats the same boxes in each run.
    std::mt19937 dice(1);
    const auto roll = [&](int least, int most) { return std::uniform_int_distribution(least, most)(dice); };

    int hidden = 0;
    for (int round = 0; round < 2000; ++round) {
        const vorel::IntRect box = {roll(-500, 500), roll(-100, 450), roll(1, 120), roll(1, 110)};
        // Hiding too little is allowed here; only a claim to hide is checked.
        if (!cover.Hides(Lower, box)) continue;
        ++hidden;
        for (int y = box.y; y < box.Bottom(); y += 2)
            for (int x = box.x; x < box.Right(); x += 2) {
                // Adding the floor's height undoes the lift with which it is drawn, giving the
                // cell of Upper seen at this pixel.
                const vorel::IntPair cell = ScreenToCell(x, y + Upper * GridMap::StandardFloorHeight);
                ASSERT_TRUE(HasTile(cell.x, cell.y)) << x << ", " << y;
            }
    }
    // Keeps the test from passing with a cover that hides next to nothing.
    EXPECT_GT(hidden, 100);
}

}  // namespace
}  // namespace game
