/*
 * Draws the library's shared pictures into a recording renderer and compares the corners and
 * texture coordinates that arrive there. Many expectations are made by drawing the plain pattern
 * in the same way, so what is tested is the choice of picture, place and angle, and not the
 * pixels. The picture pack is global: the fixture loads it and takes it away again, and the last
 * test depends on there being none.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/program/Clock.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {
namespace {

class AnchoredImageDrawingTest : public testing::Test {
protected:
    AnchoredImageDrawingTest() { AnchoredImageDrawing::LoadPack(); }
    ~AnchoredImageDrawingTest() override { AnchoredImageDrawing::SetPack(nullptr); }

    using Corners = std::vector<std::pair<float, float>>;
    /// Where everything was drawn, and what of the pictures was taken.
    Corners Draw(const std::function<void()>& draw) {
        // A new frame drops the earlier calls, so that the result holds just what this call drew.
        renderer.BeginFrame({1280, 720});
        draw();
        Corners corners;
        for (const auto& call : renderer.Calls())
            for (const engine::Vertex& vertex : call.vertices) {
                corners.emplace_back(vertex.x, vertex.y);
                corners.emplace_back(vertex.u, vertex.v);
            }
        return corners;
    }

    engine::RecordingRenderer renderer;
    // Draws into the renderer, which must therefore be declared before it.
    Graphics2D g{renderer};
};

TEST_F(AnchoredImageDrawingTest, HasAllThatTheLibraryAsksFor) {
    const Ref<ImagePack> pack = AnchoredImageDrawing::GetPack();
    for (int32_t number = 0; number <= 27; ++number) {
        const int32_t period = pack->GetAnimation(number)->GetPeriod();
        ASSERT_GT(period, 0) << number;
        // A gap at any moment of an animation would make the picture flicker, so each time within
        // the period has to draw something.
        for (int32_t time = 0; time < period; ++time)
            EXPECT_FALSE(Draw([&] { pack->DrawAnimationAtTime(g, 300, 300, number, time); }).empty())
                << number << " at " << time;
    }
    // Textures expire by the frame counter, so moving it on by 1000 makes them look long unused.
    GameConfig::FrameCounter += 1000;
    ImageTexture::SweepExpired();  // lets go of all
    for (int32_t number = 0; number <= 25; ++number) {
        EXPECT_FALSE(pack->GetImage(number)->GetTexture()) << number;
        // The image must bring its texture back on demand after the sweep.
        EXPECT_TRUE(pack->GetImage(number)->PrepareForDraw()) << number;
    }
}

TEST_F(AnchoredImageDrawingTest, ShowsTheIconsThatHelp) {
    // Marks the cases in which nothing may be drawn.
    constexpr int32_t None = -1;
    // With variant 1 the codes 16 to 19 move on by 16 to the arrow keys: 16 shows 32 and 19 shows
    // 35. Code 20 lies beyond them and stays. Unless forced, code 0 is left out while 7 is still
    // drawn.
    const struct {
        const char* name;
        int32_t code, variant;
        bool forced;
        int32_t shown;
    } cases[] = {
        {"no pad buttons without a pad", 0, 0, false, None},
        {"but the one of the second command", 7, 0, false, 7},
        {"asked for", 3, 0, true, 3},
        {"the stick", 16, 0, true, 16},
        {"arrow keys in its place", 16, 1, true, 32},
        {"the last of them", 19, 1, true, 35},
        {"the other stick has none", 20, 1, true, 20},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Corners drawn = Draw(
            [&] { AnchoredImageDrawing::DrawIconForced(g, 100, 50, c.code, c.variant, true, c.forced); });
        const Corners expected = Draw([&] {
            if (c.shown != None)
                AnchoredImageDrawing::GetPattern(CommonPattern::Keys)->DrawAtTime(g, 100, 50, c.shown);
        });
        // The texture coordinates are compared too, so a wrong icon at the right place fails as
        // well.
        EXPECT_EQ(drawn, expected);
    }
}

TEST_F(AnchoredImageDrawingTest, TurnsTheWheelByTheClock) {
    engine::ManualClock clock(1'000'000'000);
    // The wheel turns 30 degrees every 100 milliseconds: 250 gives two steps, or 60, and 300 gives
    // 90, which still holds at 399. More than 10,000 since the last drawing starts it afresh at 0,
    // hence the step of 10,001. After that, 1,200 is one full turn, and exactly 10,000 more does
    // not restart it: 112 steps are nine turns and 120 degrees.
    const struct {
        int64_t milliseconds;
        float degrees;
    } steps[] = {{60'000, 0}, {250, 60}, {50, 90}, {99, 90}, {10'001, 0}, {1'200, 0}, {10'000, 120}};
    for (const auto& step : steps) {
        SCOPED_TRACE(step.milliseconds);
        clock.Advance(step.milliseconds);
        const Corners drawn = Draw([&] { AnchoredImageDrawing::DrawWaitIndicator(g, 100, 50, false); });
        const Corners expected = Draw([&] {
            // The guard has to live until the pattern is drawn, as the rotation ends with it.
            const DrawingGuard turn = g.PushTransform(Matrix3x3::Rotation(step.degrees));
            AnchoredImageDrawing::GetPattern(CommonPattern::Wheel)->DrawAtTime(g, 100, 50, 0);
        });
        EXPECT_EQ(drawn, expected);
    }
}

TEST_F(AnchoredImageDrawingTest, LetsTheTouchPulseGrowAndFade) {
    const Corners first = Draw([&] { AnchoredImageDrawing::DrawTouchPulse(g, 100, 100, 0, 10); });
    const Corners later = Draw([&] { AnchoredImageDrawing::DrawTouchPulse(g, 100, 100, 5, 10); });
    ASSERT_FALSE(first.empty());
    // The first corner's x lies 40 left of the centre at the start and 50 halfway through.
    EXPECT_NEAR(first[0].first, 60, 0.2f);
    EXPECT_NEAR(later[0].first, 50, 0.2f);
    // At its full duration the pulse is over. With a duration of 0, time 0 still draws.
    EXPECT_TRUE(Draw([&] { AnchoredImageDrawing::DrawTouchPulse(g, 100, 100, 10, 10); }).empty());
    EXPECT_TRUE(Draw([&] { AnchoredImageDrawing::DrawTouchPulse(g, 100, 100, 0, 0); }).size() > 0);
}

TEST_F(AnchoredImageDrawingTest, LetsThePlayerTouchALinkABitBesideIt) {
    struct View : InputEvents {
        void DrawContent(Graphics2D& context) override {
            AnchoredImageDrawing::DrawLinkButton(context, 100, 50, Anchor::Center);
            AnchoredImageDrawing::DrawLabelledLinkButton(context, 0, 100, true, Anchor::LeftTop);
        }
        void HandleEvent(const InputEvent& /*event*/) override {}
    };
    const auto view = MakeRef<View>();
    view->SetSize(1280, 720);
    InputLayer layer;
    layer.AddView(view);
    layer.BeginDraw();
    // Drawing is what registers the touch regions, so the layer must draw before they can be
    // counted, one for each button.
    layer.Draw(g);
    ASSERT_EQ(view->GetActiveRegionCount(), 2);
    const InputEventRecord& region = *view->GetActiveRegion(0);
    EXPECT_EQ(region.value, 310);
    // The region is 48 by 40 around the point (100, 50): 100 - 24 = 76 and 50 - 20 = 30.
    EXPECT_EQ((std::vector{region.x, region.y, region.w, region.h}), (std::vector{76, 30, 48, 40}));
}

// Uses no fixture, so no pack is loaded, and drawing must throw instead of quietly showing
// nothing.
TEST(AnchoredImageDrawing, TellsWhenThePicturesAreMissing) {
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    EXPECT_THROW(AnchoredImageDrawing::DrawIndicatorFrame(g, 0, 0, 0, 1), NullError);
    EXPECT_THROW(AnchoredImageDrawing::DrawTouchPulse(g, 0, 0, 0, 1), NullError);
}

}  // namespace
}  // namespace vorel
