/*
 * Checks the sky's light, background and lamp strength over a day, with and without snow. Each
 * sample comes from a new Sky updated once, so the results depend on the time and snow cover
 * alone. The tests compare fixed hours, neighbouring steps and the order of the colour channels.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "game/context/progress/Calendar.h"
#include "game/field/painting/Sky.h"

namespace game {
namespace {

Sky SkyAt(int secondOfDay, SnowCover snow = SnowCover::None) {
    Sky sky;
    sky.UpdateSky(secondOfDay, snow);
    return sky;
}

TEST(Sky, LampsBurnFromDuskToDawn) {
    const struct {
        int hour, minute, lamps;
        bool lightChanges;
    } cases[] = {
        {0, 0, 255, false},
        {5, 59, 255, false},
        {6, 30, 128, true},
        {7, 30, 0, true},
        {8, 0, 0, false},
        {16, 59, 0, true},
        {17, 0, 0, false},
        {19, 30, 128, true},
        {20, 0, 255, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.hour << ":" << c.minute);
        const Sky sky = SkyAt(HoursToSeconds(c.hour) + MinutesToSeconds(c.minute));
        // The tolerance of 1 leaves room for rounding: at 6:30 the lamps are at half of 255, so
        // 127 passes as well as 128.
        EXPECT_NEAR(sky.GetNightAlpha(), c.lamps, 1);
        // The light can change while the lamps are off, as at 16:59.
        EXPECT_EQ(sky.IsLightHour(), c.lightChanges);
    }
}

TEST(Sky, NeverJumpsAndLeavesNoonUntinted) {
    // Sums the differences of the three channels, so a limit of 3 allows one step in each or three
    // in one.
    const auto distance = [](vorel::ColorArgb a, vorel::ColorArgb b) {
        return std::abs(a.R() - b.R()) + std::abs(a.G() - b.G()) + std::abs(a.B() - b.B());
    };
    for (const SnowCover snow : {SnowCover::None, SnowCover::Full}) {
        for (int second = 0; second < SecondsPerDay; second += SecondsPerStep) {
            const Sky now = SkyAt(second, snow);
            // The remainder takes the last step of the day back to midnight, so that the seam
            // between two days is checked too.
            const Sky next = SkyAt((second + SecondsPerStep) % SecondsPerDay, snow);
            ASSERT_LE(distance(now.GetLight(), next.GetLight()), 3) << second;
            ASSERT_LE(distance(now.GetBackground(), next.GetBackground()), 3) << second;
        }
        EXPECT_EQ(SkyAt(HoursToSeconds(12), snow).GetLight(), vorel::ColorArgb(255, 255, 255));
    }
    EXPECT_EQ(SkyAt(0, SnowCover::None).GetLight(), SkyAt(0, SnowCover::Full).GetLight());
}

TEST(Sky, NeverTurnsSnowIntoSand) {
    for (int second = 0; second < SecondsPerDay; second += SecondsPerStep) {
        const vorel::ColorArgb light = SkyAt(second, SnowCover::Full).GetLight();
        // Red may not exceed green, nor green blue, which rules out a warm tint; equal channels,
        // as in the white of noon, pass.
        ASSERT_LE(light.R(), light.G()) << second;
        ASSERT_LE(light.G(), light.B()) << second;
    }
}

TEST(Sky, DarkensByHalfWhatStandsHalfInTheOpen) {
    const Sky night = SkyAt(0);
    EXPECT_EQ(night.GetLight(100), night.GetLight());
    EXPECT_EQ(night.GetLight(0), vorel::ColorArgb(255, 255, 255));
    // The argument works as a percentage between white and the full tint: a night red of 55 would
    // give (255 + 55) / 2 = 155.
    EXPECT_NEAR(night.GetLight(50).R(), (255 + night.GetLight().R()) / 2, 1);
}

}  // namespace
}  // namespace game
