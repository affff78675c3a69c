/*
 * Queries a grid of cells with rectangles and compares the items that come back, each of which
 * tells its own bounds. Update files an item under its present bounds, and both Remove and the
 * item's destruction take it out again.
 */
#include <gtest/gtest.h>

#include <memory>

#include "library/device/pointer/SpatialGrid.h"

namespace vorel {
namespace {

struct Item : SpatialGridItem {
    explicit Item(IntRect bounds) : bounds(bounds) {}
    std::optional<IntRect> GetBounds() const override { return bounds; }
    std::optional<IntRect> bounds;
};

using Found = std::vector<SpatialGridItem*>;

TEST(SpatialGrid, FindsWhatSharesACell) {
    SpatialGrid grid(16, 16);
    // With cells of 16, acrossTheOrigin covers x -1 to 1 and so lies in a cell on both sides of
    // zero. Right edges are exclusive, or oneCell would turn up in the query from x 16.
    Item oneCell({0, 0, 16, 16}), acrossTheOrigin({-1, 0, 2, 1}), wide({20, 0, 100, 40});
    for (Item* item : {&oneCell, &acrossTheOrigin, &wide}) grid.Add(*item);

    EXPECT_EQ(grid.Query({0, 0, 1, 1}), (Found{&oneCell, &acrossTheOrigin}));
    EXPECT_EQ(grid.Query({-16, 0, 16, 1}), Found{&acrossTheOrigin});
    EXPECT_EQ(grid.Query({16, 0, 200, 200}), Found{&wide}) << "once, though it fills many cells";
    EXPECT_EQ(grid.Query({1'000'000'000, -1'000'000'000, 1'000'000, 2'000'000'000}), Found());
}

TEST(SpatialGrid, FollowsItsItemsUntilTheyGo) {
    auto grid = std::make_unique<SpatialGrid>(10, 10);
    Item item({0, 0, 25, 5});
    grid->Update(item);
    // The span goes from x 0..25 to 10..35, so cell 0 is left and cell 3 entered.
    item.bounds = {10, 0, 25, 5};
    grid->Update(item);
    EXPECT_EQ(grid->Query({0, 0, 10, 10}), Found());
    EXPECT_EQ(grid->Query({30, 0, 1, 1}), Found{&item});

    {
        Item shortLived({0, 0, 5, 5});
        grid->Add(shortLived);
        EXPECT_EQ(grid->GetCount(), 2);
    }
    EXPECT_EQ(grid->Query({0, 0, 100, 100}), Found{&item});
    grid->Remove(item);
    EXPECT_EQ(grid->Query({0, 0, 100, 100}), Found());
    grid->Add(item);
    grid.reset();  // the item outlives it
}

}  // namespace
}  // namespace vorel
