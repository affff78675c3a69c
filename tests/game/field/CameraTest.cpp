#include <gtest/gtest.h>

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/field/Camera.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "library/device/pointer/InputEvents.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::IntPair;

struct EmptyView : vorel::InputEvents {
    int32_t width = 480;

    void DrawContent(vorel::Graphics2D&) override {}
    void HandleEvent(const vorel::InputEvent&) override {}
    int32_t GetLogicalWidth() const override { return width; }
    int32_t GetLogicalHeight() const override { return 280; }
};

std::pair<int, int> AsPair(IntPair point) {
    return {point.x, point.y};
}

class CameraTest : public testing::Test {
protected:
    CameraTest() {
        context.FirstMap().SetFreeScroll(true);
        camera.Reset();
        camera.CenterOn({0, 0});
    }

    /// Answers where the cursor is then.
    std::pair<int, int> Steer(const Steering& steering, int frames) {
        for (int frame = 0; frame < frames; ++frame) camera.Scroll(steering, EditMode::Play);
        return AsPair(camera.GetCursor());
    }

    TestGame game;
    GameContext& context = game.StartOn(0);
    EmptyView view;
    Camera camera{context, view};
};

TEST_F(CameraTest, GathersSpeedWhileAKeyIsHeld) {
    EXPECT_EQ(Steer({.right = true}, 25), std::pair(162, 0));
    Steer({}, 1);
    EXPECT_EQ(Steer({.up = true, .right = true}, 1), std::pair(166, -2)) << "slow again, along the cells";
    EXPECT_EQ(AsPair(camera.GetViewCenter()), AsPair(camera.GetCursor()));
}

TEST_F(CameraTest, GlidesToAStopAfterAFling) {
    camera.Fling({10, -10});
    EXPECT_EQ(Steer({}, 6), std::pair(22, -22));
    EXPECT_EQ(Steer({}, 20), std::pair(22, -22));
}

TEST_F(CameraTest, ZoomsAboutTheMiddleAndWithinItsLimits) {
    camera.CenterOn({300, 200});
    for (const auto& [wanted, given] : {std::pair(500, 200), {10, 30}, {100, 100}}) {
        camera.SetZoom(wanted);
        EXPECT_EQ(camera.GetZoom(), given);
        const IntPair middle = camera.ViewToMap({240, 140});
        EXPECT_NEAR(middle.x, 300, 1);
        EXPECT_NEAR(middle.y, 200, 1);
    }
}

TEST_F(CameraTest, KeepsWhatIsBeingPlacedInSightOfAnyWindow) {
    const IntPair placed = camera.GetCursor() + IntPair{150, 0};
    camera.SetCursor(placed);
    for (const int width : {480, 240, 800}) {
        view.width = width;
        camera.FitView();
        EXPECT_TRUE(camera.IsInSight(placed)) << width;
        EXPECT_EQ(AsPair(camera.GetCursor()), AsPair(placed));
    }
    const IntPair place = camera.MapToView(placed);
    camera.ZoomAtCursor(200);
    EXPECT_EQ(AsPair(camera.GetCursor()), AsPair(placed));
    EXPECT_NEAR(camera.MapToView(placed).x, place.x, 2);
    EXPECT_NEAR(camera.MapToView(placed).y, place.y, 2);
}

TEST_F(CameraTest, LosesTheStationToNoCorner) {
    context.FirstMap().SetFreeScroll(false);
    const auto isPlatformInSight = [&] {
        const StationZone& platform = *context.FirstMap().zones.GetStationZones().at(0);
        const std::vector<MapCell*> cells =
            context.FirstMap().CellsInRect(platform.GetFloor(), platform.GetBounds());
        return std::ranges::any_of(cells, [&](const MapCell* cell) {
            const IntPair place = camera.MapToView({cell->GetScreenX(), cell->GetScreenY()});
            return place.x > 0 && place.y > 0 && place.x < view.GetLogicalWidth() &&
                   place.y < view.GetLogicalHeight();
        });
    };
    for (const Steering& way : {Steering{.up = true, .left = true},
                                Steering{.up = true, .right = true},
                                Steering{.down = true, .right = true},
                                Steering{.down = true, .left = true}}) {
        for (int frame = 0; frame < 1000; ++frame) {
            camera.Scroll(way, EditMode::Play);
            camera.KeepStationInSight(EditMode::Play);
        }
        EXPECT_TRUE(isPlatformInSight());
    }
}

TEST_F(CameraTest, StaysOnTheMap) {
    context.FirstMap().SetFreeScroll(false);
    const ScreenRect bounds = context.FirstMap().GetScrollBounds();
    const int right = bounds.left + bounds.width, bottom = bounds.top + bounds.height;

    EXPECT_EQ(Steer({.down = true, .right = true}, 2000), std::pair(right - 6, bottom - 6));
    EXPECT_EQ(AsPair(camera.GetScroll() + camera.GetViewSizeInMap()), std::pair(right, bottom));
    EXPECT_EQ(Steer({.up = true, .left = true}, 2000), std::pair(bounds.left, bounds.top));
    EXPECT_EQ(AsPair(camera.GetScroll()), std::pair(bounds.left, bounds.top));
}

}  // namespace
}  // namespace game
