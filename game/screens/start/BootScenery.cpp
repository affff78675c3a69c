/*
 * Moves and draws the boot scene in steps of 50 ms, whatever the frame rate. RunDueSteps turns the
 * time gone by into steps, StepAnimation moves the layers, and Draw paints where they then are.
 * The phase decides what is seen: nothing in Blank, the gauge while loading, and in Splash a scene
 * that slows, sinks and fades to white. Outside Blank the code needs splashPack, which
 * BeginLoading fills.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/BootPicture.h"
#include "game/drawing/Palette.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/screens/start/BootScreen.h"
#include "game/screens/views/MainView.h"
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

constexpr int64_t StepMs = 50, MostStepsAtOnce = 20;
constexpr int32_t SceneSize = 240, CarLength = 120;
constexpr int32_t SkyTop = -110;  // its hills end behind the viaduct
constexpr int32_t FullSpeed = 6, TrainSpeed = 7;

constexpr vorel::ColorArgb Zenith(98, 178, 228);  // the sky's upper edge

constexpr Text TipPrefix = u"Loading";
constexpr Text Tips[] = {u"", u".", u"..", u"..."};
constexpr int32_t StepsOfTip = 8;

/// Side by side up to the view's last pixel, which can lie beyond its last whole unit.
void DrawRepeated(Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image, int32_t gone, int32_t y,
                  int32_t width) {
    // The image must be wider than 0. With a length of 100 and 250 gone, copies start at -50, 50,
    // 150 and on; a negative `gone` would leave a gap on the left.
    const int32_t length = image->GetDisplayWidth();
    for (int32_t x = -(gone % length); x <= width; x += length)
        g.DrawImage(image, static_cast<float>(x), static_cast<float>(y));
}

}  // namespace

void BootScreen::RunDueSteps() {
    const int64_t due = (vorel::SystemUtil::CurrentTimeMillis() - lastStepTime) / StepMs;
    // The rest of the time is kept: after 130 ms two steps run, this goes on by 100, and 30 ms
    // stay for the next frame.
    lastStepTime += due * StepMs;
    // After a long pause the surplus is dropped: 10 s make 200 steps due, of which 20 run.
    for (int64_t i = 0; i < std::min(due, MostStepsAtOnce); ++i) StepAnimation();
}

void BootScreen::StepAnimation() {
    steps = NextCount(steps);
    phaseSteps = std::min(phaseSteps + 1, 100);
    const int32_t speed =
        phase == Phase::Splash ? IntCurveMath::EaseValue(FullSpeed, 1, 80, phaseSteps, 100) : FullSpeed;
    splashPack->GetAnimation(BootPicture::Biplane)->Tick();

    scenery.scroll += speed;
    scenery.biplane += speed;
    scenery.skyline -= speed;
    scenery.tree -= speed;
    scenery.windmill -= speed;
    // The train is placed in the view, so just the difference counts: 7 - 6 moves it 1 to the
    // right. As the land slows in the splash, the train pulls ahead.
    scenery.train += TrainSpeed - speed;
    // At 0 the first car's right end is at the view's left edge, so the train comes in anew. A
    // view 240 wide turns it back after 745, when the last car's right end is past 505.
    if (scenery.train > mainView.GetLogicalWidth() + 505) scenery.train = 0;
}

void BootScreen::Draw(Graphics2D& g) {
    if (phase == Phase::Blank) return;
    ScreenBase::Draw(g);
    if (!IsTopScreen()) return;

    const vorel::IntPair view = GetViewSize();
    const bool isFading = phase == Phase::Splash;
    FillView(g, Zenith);
    {
        // Centred in height: a view 320 high puts the scene at 40. In the splash it sinks by one
        // unit a step, so after 10 steps it is at 50.
        const int32_t top = (view.y - SceneSize) / 2 + (isFading ? phaseSteps : 0);
        const DrawingGuard origin = g.PushOrigin(0, static_cast<float>(top));
        DrawScenery(g, {view.x, view.y - top});
        if (!isFading) DrawProgress(g, view.x);
    }
    const vorel::FloatVector2 foot = vorel::IntPair{view.x / 2, view.y - 23}.ToFloatVector2();
    splashPack->DrawAnimationAtTimeAnchored(g, foot.x, foot.y, BootPicture::Words, 1, Anchor::HCenter);

    if (isFading) FillView(g, Palette::White, IntCurveMath::EaseValue(0, 255, SplashSteps, phaseSteps, -100));
    MainView::DrawFullScreenWidget(RegionType::Confirm);
}

/// `size` is that of the view below the scene's upper edge.
void BootScreen::DrawScenery(Graphics2D& g, vorel::IntPair size) const {
    const int32_t width = size.x;
    // Positions are meant for a view 240 wide, and a wider one moves them right by the surplus. At
    // 400 the tree's 412 becomes 572, still beyond the right edge.
    const auto drawLayer = [&](int32_t picture, int32_t x, float y) {
        splashPack->DrawAnimation(g, static_cast<float>(x + width - SceneSize), y, picture);
    };
    DrawRepeated(g, splashPack->GetImage(BootPicture::SkyImage), steps, SkyTop, width);
    drawLayer(BootPicture::Biplane, scenery.biplane, 56);
    drawLayer(BootPicture::Skyline, scenery.skyline, 131);
    DrawStrip(g, {0, 0, width, SceneSize}, 16);
    g.FillRectColored(0, SceneSize, width + 1, std::max(size.y - SceneSize, 0), Palette::Bottle);
    for (int32_t car = 2; car >= 0; --car) {
        const auto right = static_cast<float>(scenery.train - car * CarLength);
        splashPack->DrawAnimationAtTimeAnchored(
            g, right, 99, BootPicture::Car, car == 0, Anchor::Right | Anchor::Bottom);
    }
    // Drawn after the cars to cover their lower part: the band ends at 99, where they end too. It
    // shares the scroll of the strip behind them, so both move as one.
    DrawStrip(g, {0, 86, width, 13}, 0);  // the railing
    drawLayer(BootPicture::Tree, scenery.tree, 192);
    drawLayer(BootPicture::Windmill, scenery.windmill, 147);
}

/// Fills a band of the view with the strip image, from this row of it on.
void BootScreen::DrawStrip(Graphics2D& g, const IntRect& band, int32_t row) const {
    // The image starts `row` units above the band and the clip cuts that part off, so the railing
    // shows rows 0 to 12 of it.
    const DrawingGuard clip = g.ClipRect(0, band.y, band.width + 1, band.height);
    DrawRepeated(g, splashPack->GetImage(BootPicture::StripImage), scenery.scroll, band.y - row, band.width);
}

void BootScreen::DrawProgress(Graphics2D& g, int32_t width) const {
    const auto middle = static_cast<float>(width / 2);
    splashPack->DrawAnimationAtTimeAnchored(g, middle, 3, BootPicture::Words, 0, Anchor::HCenter);
    DrawGaugeSprite(g, *splashPack, BootPicture::Gauge, (width - 94) / 2, 171, loader->GetPercent());
    if (context.profile[ProfileInt::LightingWasOn] != 0) return;

    const DrawingGuard font = g.PushFontSize(10);
    g.SetColor(Palette::White);
    // Apart, so that the word stands still.
    const auto right = middle + static_cast<float>(g.StringWidth(TipPrefix) / 2);
    g.DrawStringOutlined(TipPrefix, middle, 189, Palette::Ink, Anchor::HCenter);
    const Text& tip = Tips[static_cast<size_t>(steps / StepsOfTip) % std::size(Tips)];
    g.DrawStringOutlined(tip, right + 1, 189, Palette::Ink, Anchor::Left);
}

// The paint is a posted task and reads splashPack, which must still be loaded when it runs. The
// reference is to the member, which Release sets to null, so a caller that needs the picture
// longer must take a Ref of its own.
const vorel::Ref<vorel::ImageTexture>& BootScreen::CreateSplashTexture() {
    constexpr IntRect Whole = {0, 0, 282, 480};
    splashTexture = vorel::ImageTexture::Create(Whole.width, Whole.height);
    const auto paint = [&](Graphics2D& g, vorel::RenderLayer&) {
        FillWithAnimationImage(g, *splashPack->GetAnimation(BootPicture::Sky), Whole);
        return true;
    };
    vorel::RenderLayer::PostImageTask(paint, splashTexture);
    return splashTexture;
}

}  // namespace game
