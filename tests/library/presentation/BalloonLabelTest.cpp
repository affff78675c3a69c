#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <vector>

#include "engine/RecordingRenderer.h"
#include "engine/Resources.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/graphics/ImagePack.h"
#include "library/graphics/ImageTexture.h"
#include "library/presentation/BalloonLabel.h"
#include "tests/CommonPack.h"

namespace vorel {
namespace {

class BalloonLabelTest : public testing::Test {
protected:
    struct Drawn {
        float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;  // of the balloon
        engine::Box clip;
        engine::Label text;  // the last one: those before it are its shadow
    };
    /// Nothing when nothing was drawn.
    std::optional<Drawn> Draw(const std::function<void()>& draw, size_t skippedCalls = 0) {
        renderer.BeginFrame({640, 480});
        g.ResetState();
        draw();
        std::optional<Drawn> drawn;
        for (const auto& call : renderer.Calls().subspan(skippedCalls)) {
            if (!drawn) drawn.emplace();
            if (call.action == engine::RecordingRenderer::Action::DrawLabel) drawn->text = call.label;
            for (const engine::Vertex& corner : call.vertices) {
                drawn->left = std::min(drawn->left, corner.x);
                drawn->top = std::min(drawn->top, corner.y);
                drawn->right = std::max(drawn->right, corner.x);
                drawn->bottom = std::max(drawn->bottom, corner.y);
                drawn->clip = call.paint.clip;
            }
        }
        return drawn;
    }
    std::optional<Drawn> DrawAt(float x, float y) {
        return Draw([&] { label.Draw(g, x, y); });
    }

    const CommonPack pack;
    engine::RecordingRenderer renderer{{640, 480}};
    Graphics2D g{renderer};
    BalloonLabel label{u"Next train", ColorArgb(12, 69, 251)};
};

TEST_F(BalloonLabelTest, StandsAboveThePlaceAndInsideTheScreen) {
    constexpr float Seam = 0.2f;  // by which neighbouring pieces overlap
    const Drawn middle = DrawAt(300, 200).value();
    const float half = (middle.right - middle.left) / 2;
    EXPECT_NEAR(middle.left + half, 300, Seam);
    EXPECT_NEAR(middle.top, 200 - 2 - 16, Seam);

    EXPECT_NEAR(DrawAt(half - 5, 200)->left, 0, Seam);
    EXPECT_NEAR(DrawAt(640 - half + 5, 200)->right, 640, Seam);
    EXPECT_LT(DrawAt(2, 200)->left, -Seam) << "the tail holds it";
    label.scale = 2;
    EXPECT_NEAR(DrawAt(2 * half - 6, 200)->left, 0, 2) << "it moves by whole units";
}

TEST_F(BalloonLabelTest, MakesLongTextsSmaller) {
    const int32_t size = DrawAt(300, 200)->text.size;
    label.maxWidth = 30;
    const Drawn fitted = DrawAt(300, 200).value();
    EXPECT_LT(fitted.text.size, size);
    EXPECT_LE(fitted.right - fitted.left, 30 + 12);
    label.maxWidth = 1;
    EXPECT_EQ(DrawAt(300, 200)->text.size, 5) << "it must stay readable";
}

TEST_F(BalloonLabelTest, KeepsOffItsObstacles) {
    const Drawn whole = DrawAt(300, 200).value();
    const auto left = static_cast<int32_t>(std::lround(whole.left));
    const auto right = static_cast<int32_t>(std::lround(whole.right));
    const struct {
        const char* name;
        FloatRect obstacle;
        std::optional<IntPair> seen;  // across; none: hidden
    } cases[] = {
        {"beside it", {100, 100, 50, 200}, IntPair{left, right}},
        {"over its left side", {100, 100, 185, 200}, IntPair{285, right}},
        {"over its right side", {310, 100, 180, 200}, IntPair{left, 310}},
        {"in its middle", {295, 190, 5, 2}, std::nullopt},
        {"over a corner", {200, 100, 90, 90}, std::nullopt},
        {"over all of it", {200, 100, 200, 200}, std::nullopt},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        label.obstacles = {c.obstacle};
        const auto drawn = DrawAt(300, 200);
        ASSERT_EQ(drawn.has_value(), c.seen.has_value());
        if (!drawn) continue;
        EXPECT_EQ(drawn->clip.left, c.seen->x);
        EXPECT_EQ(drawn->clip.right, c.seen->y);
    }
}

TEST_F(BalloonLabelTest, LooksTheSameWhenItRidesOnAPicture) {
    label.obstacles = {{0, 0, 150, 400}};
    const auto draw = [&] {
        g.SetZoom(200);
        const DrawingGuard cut = g.ClipRect(0, 0, 320, 190);
        label.Draw(g, 160, 200);
    };
    const Drawn direct = Draw(draw).value();

    const auto image = ImageTexture::Create(640, 480);
    image->SetDisplaySize(320, 240);
    g.textCarrier = image.get();
    EXPECT_FALSE(Draw(draw));
    g.textCarrier = nullptr;
    const auto show = [&] { g.DrawRegionScaled(image, {0, 0, 640, 480}, {0, 0, 320, 240}); };
    const Drawn shown = Draw(show, 1).value();

    const auto describe = [](const Drawn& drawn) {
        return std::vector{drawn.left, drawn.top, drawn.right, drawn.bottom, drawn.text.x, drawn.text.y};
    };
    EXPECT_EQ(describe(shown), describe(direct));
    EXPECT_EQ(shown.text.size, direct.text.size);
    EXPECT_EQ(shown.clip, direct.clip);
    EXPECT_EQ(shown.clip.left, 300);
    EXPECT_EQ(shown.clip.bottom, 380);
}

}  // namespace
}  // namespace vorel
