/*
 * Draws balloon labels, a text on a stretched background, and checks where they land, how they
 * shrink and when they hide. Draw runs a drawing function in a fresh frame and boils the recorded
 * calls down to one Drawn: the bounds of the background, its clip and the last label. An empty
 * result means that the balloon was hidden, or held back by a picture it rides on. Each test gets
 * its own label, and changes to it add up until it is assigned anew.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/files/Resources.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/textboxes/BalloonLabel.h"
#include "tests/CommonPack.h"
#include "tests/library/graphics/animation/TestAnimation.h"

namespace vorel {
namespace {

class BalloonLabelTest : public testing::Test {
protected:
    // The bounds start inside out, so the first corner replaces each of them.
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

    // Declared first, the pack is there before the label is made and until after it is gone.
    const CommonPack pack;
    engine::RecordingRenderer renderer{{640, 480}};
    Graphics2D g{renderer};
    BalloonLabel label{u"Next train", ColorArgb(12, 69, 251)};
};

TEST_F(BalloonLabelTest, StandsAboveThePlace) {
    constexpr float Seam = 0.2f;  // by which neighbouring pieces overlap
    const Drawn drawn = DrawAt(300, 200).value();
    // The balloon is centred one unit left of the place. It ends 2 above it and is 16 high, so its
    // top is at 200 - 2 - 16 = 182.
    EXPECT_NEAR((drawn.left + drawn.right) / 2, 299, Seam);
    EXPECT_NEAR(drawn.top, 200 - 2 - 16, Seam);
    EXPECT_NEAR(drawn.text.y, 200 - 14, 0.5f) << "letters that the language makes smaller keep their middle";

    // Both scales multiply to 3, and so do the distances from the place: the top is at 200 - 3 *
    // 18 = 146.
    label.scale = 2;
    label.userScale = 1.5f;
    EXPECT_NEAR(DrawAt(300, 200)->top, 200 - 3 * 18, 3 * Seam);
}

TEST_F(BalloonLabelTest, MakesRoomBesideTheText) {
    const Drawn plain = DrawAt(300, 200).value();
    std::vector<int32_t> counts;
    // The painter gets positions relative to the place, not to the screen. Each icon's room is one
    // unit wider than the icon: 11 for the 10 and 3 for the 2. In height it spans the 9 of the
    // text, 2 above and 3 below, and the text moves up by those 3.
    const auto paint =
        [&](Graphics2D&, float textTop, const FloatRect& left, const FloatRect& right, int32_t count) {
            counts.push_back(count);
            EXPECT_EQ(textTop, -14 - 3) << "from the place";
            EXPECT_EQ(left, (FloatRect{plain.text.x - 300 - 7, textTop - 2, 11, 9 + 2 + 3}));
            EXPECT_EQ(right.width, 3);
        };
    label.SetIcons(MakeAnimation("box 10 4\n"), 0, MakeAnimation("box 2 4\n"), 0, 2, 3, paint);
    const Drawn wide = DrawAt(300, 200).value();
    EXPECT_NEAR(wide.right - wide.left, plain.right - plain.left + 11 + 3, 0.01f);
    // The balloon grows by 11 + 3 = 14 and stays centred, so its left edge moves 7 outwards. The
    // text then follows the left icon's 11, which leaves it 4 further right.
    EXPECT_EQ(wide.text.x, plain.text.x - 7 + 11);
    DrawAt(300, 200);
    // The count passed to the painter starts at 1 and rises with each drawing; the plain one came
    // before the icons were set.
    EXPECT_EQ(counts, (std::vector{1, 2}));
}

TEST_F(BalloonLabelTest, MakesLongTextsSmaller) {
    const int32_t size = DrawAt(300, 200)->text.size;
    // The limit holds for the text; the balloon's edges may add up to 12.
    label.maxWidth = 30;
    const Drawn fitted = DrawAt(300, 200).value();
    EXPECT_LT(fitted.text.size, size);
    EXPECT_LE(fitted.right - fitted.left, 30 + 12);
    label.maxWidth = 1;
    EXPECT_EQ(DrawAt(300, 200)->text.size, 5) << "it must stay readable";
}

TEST_F(BalloonLabelTest, KeepsOffItsObstacles) {
    // The clip spans 150 to 400 across and 150 to 250 down. An obstacle that leaves one straight
    // side free cuts the clip there: one that ends at x 285 moves its left side to 285. One that
    // meets neither the balloon's rows nor its columns cuts nothing. Over a corner or in the
    // middle no single cut would do, so the balloon hides.
    const struct {
        const char* name;
        IntRect obstacle;
        std::optional<engine::Box> space;  // none: hidden
    } cases[] = {
        {"beside it", {150, 100, 50, 200}, engine::Box{200, 150, 400, 250}},
        {"above it", {290, 100, 5, 70}, engine::Box{150, 170, 400, 250}},
        {"beyond a corner", {160, 160, 10, 10}, engine::Box{150, 150, 400, 250}},
        {"over its left side", {100, 100, 185, 200}, engine::Box{285, 150, 400, 250}},
        {"over its right side", {310, 100, 180, 200}, engine::Box{150, 150, 310, 250}},
        {"over its upper side", {200, 100, 200, 90}, engine::Box{150, 190, 400, 250}},
        {"in its middle", {295, 190, 5, 2}, std::nullopt},
        {"over a corner", {200, 100, 90, 90}, std::nullopt},
        {"over all of it", {200, 100, 200, 200}, std::nullopt},
    };
    const BalloonLabel free = label;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Obstacles add up, so each case starts from the untouched label.
        label = free;
        label.SetClip(150, 150, 250, 100);
        label.AddObstacle(c.obstacle.x, c.obstacle.y, c.obstacle.width, c.obstacle.height);
        const auto drawn = DrawAt(300, 200);
        EXPECT_EQ(drawn ? std::optional(drawn->clip) : std::nullopt, c.space);
    }

    label = free;
    // The balloon begins at about 182 and the obstacle ends at 184, but the clip shows nothing
    // above 185, so they never meet on screen.
    label.SetClip(0, 185, 640, 100);
    label.AddObstacle(295, 170, 5, 14);
    EXPECT_TRUE(DrawAt(300, 200)) << "the obstacle covers only what is clipped";
}

TEST_F(BalloonLabelTest, LooksTheSameWhenItRidesOnAPicture) {
    // At a zoom of 200 these numbers double on the screen: the obstacle's edge at 150 becomes the
    // clip's left side of 300, the 170 its right side of 340, and the 190 of the cut its lower
    // side of 380.
    label.AddObstacle(0, 0, 150, 400);
    label.SetClip(0, 0, 170, 400);
    const auto draw = [&] {
        g.SetZoom(200);
        const DrawingGuard cut = g.ClipRect(0, 0, 320, 190);
        label.Draw(g, 160, 200);
    };
    const Drawn direct = Draw(draw).value();

    const auto image = ImageTexture::Create(640, 480);
    // The picture has two pixels for each unit of its display size, matching the zoom of the
    // direct drawing.
    image->SetDisplaySize(320, 240);
    // While a carrier is set the label isn't drawn but waits for the picture to be shown. The
    // carrier has to be cleared before that, or the picture's own drawing would still have one.
    g.textCarrier = image.get();
    EXPECT_FALSE(Draw(draw));
    g.textCarrier = nullptr;
    const auto show = [&] { g.DrawRegionScaled(image, {0, 0, 640, 480}, {0, 0, 320, 240}); };
    // The first call is the picture itself; what follows is the balloon, which must match the
    // direct drawing exactly.
    const Drawn shown = Draw(show, 1).value();

    const auto describe = [](const Drawn& drawn) {
        return std::vector{drawn.left, drawn.top, drawn.right, drawn.bottom, drawn.text.x, drawn.text.y};
    };
    EXPECT_EQ(describe(shown), describe(direct));
    EXPECT_EQ(shown.text.size, direct.text.size);
    EXPECT_EQ(shown.clip, direct.clip);
    EXPECT_EQ(shown.clip.left, 300);
    EXPECT_EQ(shown.clip.right, 340);
    EXPECT_EQ(shown.clip.bottom, 380);
}

}  // namespace
}  // namespace vorel
