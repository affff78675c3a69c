/*
 * Moves and draws the picture of the boot screen. RunDueSteps turns the time that has passed into
 * calls of StepAnimation, which advances the counters in `scenery`, `steps` and `phaseSteps`; the
 * drawing methods only read them, so the frame rate doesn't change the speed. In the Splash phase
 * the land slows down while the scene sinks and fades to white; in the other phases that draw, the
 * progress of `loader` is shown. The pictures come from `splashPack`, which must be there before a
 * step or a drawing.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Records.h"
#include "game/data/ids/BootPicture.h"
#include "game/drawing/Palette.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/screens/BootScreen.h"
#include "game/screens/MainView.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/images/ImagePack.h"

// What the boot screen shows: a train on a bridge, with the land going by.

using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntCurveMath;
using vorel::IntRect;
using vorel::Text;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

// At most one second of motion is made up for in one call: 20 steps of 50 ms.
constexpr int64_t StepMs = 50, MostStepsAtOnce = 20;
// PatternSize has to fit the repeat of the background picture, or it would jump whenever `steps %
// PatternSize` returns to 0.
constexpr int32_t SceneSize = 240, PatternSize = 42, CarLength = 120;
constexpr int32_t FullSpeed = 6, TrainSpeed = 7;

// They take turns at every step, like a wheel that spins.
constexpr Text TipPrefix = u"Loading";
// With a step of 50 ms, the four signs make one turn in 200 ms.
constexpr Text Tips[] = {u"|", u"/", u"-", u"\\"};

}  // namespace

void BootScreen::RunDueSteps() {
    const int64_t due = (vorel::SystemUtil::CurrentTimeMillis() - lastStepTime) / StepMs;
    // Moves on by whole steps only, so the rest counts next time: after 130 ms two steps are due
    // and 30 ms are kept. Steps above the limit are dropped, not put off: after 5000 ms 100 are
    // due, 20 run, and the clock still advances by all 100.
    lastStepTime += due * StepMs;
    for (int64_t i = 0; i < std::min(due, MostStepsAtOnce); ++i) StepAnimation();
}

void BootScreen::StepAnimation() {
    steps = NextCount(steps);
    phaseSteps = std::min(phaseSteps + 1, 100);
    const int32_t speed =
        phase == Phase::Splash ? IntCurveMath::EaseValue(FullSpeed, 1, 80, phaseSteps, 100) : FullSpeed;
    splashPack->GetAnimation(BootPicture::Signal)->Tick();

    scenery.scroll += speed;
    scenery.signal += speed;
    scenery.skyline -= speed;
    scenery.tree -= speed;
    scenery.signalBox -= speed;
    // The train moves by what it is faster than the land: 1 a step at full speed, and up to 6 when
    // the land has slowed to 1, so it pulls away during the splash.
    scenery.train += TrainSpeed - speed;
    // Both ends of the jump are out of view. At 0 the cars end at 0, -120 and -240, left of the
    // edge; at the limit even the last one ends 265 beyond the width.
    if (scenery.train > mainView.GetLogicalWidth() + 505) scenery.train = 0;
}

void BootScreen::Draw(Graphics2D& g) {
    if (phase == Phase::Blank) return;
    ScreenBase::Draw(g);
    if (!IsTopScreen()) return;

    const vorel::IntPair view = GetViewSize();
    const bool isFading = phase == Phase::Splash;
    // Shifted left by up to 41 and made 42 wider, so the right edge stays covered: at a shift of
    // 41 it still reaches 1 past the view.
    FillWithAnimationImage(g,
                           *splashPack->GetAnimation(BootPicture::Pattern),
                           {-(steps % PatternSize), 0, view.x + PatternSize, view.y});
    {
        const int32_t top = (view.y - SceneSize) / 2 + (isFading ? phaseSteps : 0);
        // Lasts to the end of this block, so the words and the fade below are placed in the view
        // and don't sink with the scene.
        const DrawingGuard origin = g.PushOrigin(0, static_cast<float>(top));
        DrawScenery(g, view.x);
        if (!isFading) DrawProgress(g, view.x);
    }
    const vorel::FloatVector2 foot = vorel::IntPair{view.x / 2, view.y - 23}.ToFloatVector2();
    splashPack->DrawAnimationAtTimeAnchored(g, foot.x, foot.y, BootPicture::Words, 1, Anchor::HCenter);

    // Covers what has been drawn so far, so anything that should fade must be drawn before it.
    if (isFading) FillView(g, Palette::White, IntCurveMath::EaseValue(0, 255, SplashSteps, phaseSteps, -100));
    MainView::DrawFullScreenWidget(RegionType::Confirm);
}

// The order of drawing is the depth, from the skyline to the signal box in front. Pictures placed
// by `drawLayer` keep their distance from the right edge: a view of 320 moves them by 80 against
// one of 240.
void BootScreen::DrawScenery(Graphics2D& g, int32_t width) const {
    const auto drawLayer = [&](int32_t picture, int32_t x, float y) {
        splashPack->DrawAnimation(g, static_cast<float>(x + width - SceneSize), y, picture);
    };
    drawLayer(BootPicture::Skyline, scenery.skyline, 131);
    DrawStrip(g, 0, {0, 16, width, 204});
    for (int32_t car = 2; car >= 0; --car) {
        const auto right = static_cast<float>(scenery.train - car * CarLength);
        splashPack->DrawAnimationAnchored(g, right, 99, BootPicture::Car, Anchor::Right | Anchor::Bottom);
    }
    drawLayer(BootPicture::Signal, scenery.signal, 100);
    DrawStrip(g, 86, {0, 0, width, 13});  // the railing
    drawLayer(BootPicture::Tree, scenery.tree, 192);
    drawLayer(BootPicture::SignalBox, scenery.signalBox, 147);
}

/// A band of the strip image, which wraps around at the view's edge.
void BootScreen::DrawStrip(Graphics2D& g, int32_t y, const IntRect& band) const {
    const vorel::Ref<vorel::ImageTexture>& image = splashPack->GetImage(BootPicture::StripImage);
    // Cuts the band at the scroll position and swaps the two pieces. With a width of 240 and a
    // scroll of 250, 10 are gone: 230 from x = 10 are drawn at 0, then the first 10 at 230. The
    // lower limit of 1 avoids a division by zero in a view without width.
    const int32_t gone = scenery.scroll % std::max(band.width, 1), rest = band.width - gone;
    g.DrawRegion(image, 0, static_cast<float>(y), {gone, band.y, rest, band.height});
    g.DrawRegion(image, static_cast<float>(rest), static_cast<float>(y), {0, band.y, gone, band.height});
}

void BootScreen::DrawProgress(Graphics2D& g, int32_t width) const {
    const auto middle = static_cast<float>(width / 2);
    splashPack->DrawAnimationAtTimeAnchored(g, middle, 3, BootPicture::Words, 0, Anchor::HCenter);
    // The gauge counts as 94 wide here, so in a view of 240 it starts at 73.
    DrawGaugeSprite(g, *splashPack, BootPicture::Gauge, (width - 94) / 2, 171, loader->GetPercent());
    if (context.profile[ProfileInt::LightingWasOn] != 0) return;

    const DrawingGuard font = g.PushFontSize(10);
    g.SetColor(Palette::White);
    // Apart, so that the word stands still.
    const auto right = middle + static_cast<float>(g.StringWidth(TipPrefix) / 2);
    g.DrawStringOutlined(TipPrefix, middle, 189, Palette::Ink, Anchor::HCenter);
    g.DrawStringOutlined(
        Tips[static_cast<size_t>(steps) % std::size(Tips)], right + 6, 189, Palette::Ink, Anchor::HCenter);
}

const vorel::Ref<vorel::ImageTexture>& BootScreen::CreateSplashTexture() {
    constexpr IntRect Whole = {0, 0, 282, 480};
    splashTexture = vorel::ImageTexture::Create(Whole.width, Whole.height);
    const auto paint = [&](Graphics2D& g, vorel::RenderLayer&) {
        FillWithAnimationImage(g, *splashPack->GetAnimation(BootPicture::Pattern), Whole);
        return true;
    };
    vorel::RenderLayer::PostImageTask(paint, splashTexture);
    // A reference to the member, not a copy: another call puts a new texture behind it.
    return splashTexture;
}

}  // namespace game
