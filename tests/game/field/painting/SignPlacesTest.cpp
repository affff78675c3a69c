/*
 * Places signs one after another and checks how far each must rise to clear those already placed,
 * or that it gets no place within its reach. The cases share one SignPlaces, so their order
 * matters.
 */
#include <gtest/gtest.h>

#include "game/field/painting/SignPlaces.h"

namespace game {
namespace {

TEST(SignPlaces, HaveTheLaterSignRiseOrWait) {
    const struct {
        const char* name;
        vorel::IntRect box;
        int reach;
        std::optional<int> rise;
    } cases[] = {
        {"beside the first two", {46, 100, 20, 10}, 0, 0},
        {"just above them", {0, 80, 46, 6}, 0, 0},
        {"in the way of all three", {40, 94, 6, 10}, 30, 24},
        {"and of that one too", {10, 104, 46, 10}, 50, 44},
        {"with nowhere to go", {10, 104, 46, 10}, 30, std::nullopt},
        {"that can't rise", {20, 95, 5, 5}, 0, std::nullopt},
    };
    SignPlaces places;
    ASSERT_EQ(places.Take({0, 100, 46, 14}), 0);
    // Its bottom at 120 must rise to the first sign's top at 100, hence 20; it then fills 86 to
    // 100.
    ASSERT_EQ(places.Take({0, 106, 46, 14}, SignReach), 20);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(places.Take(c.box, c.reach), c.rise);
    }
    places.Clear();
    EXPECT_EQ(places.Take({10, 104, 46, 10}), 0);
}

}  // namespace
}  // namespace game
