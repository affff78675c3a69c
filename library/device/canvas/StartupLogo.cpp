/*
 * Shows a logo that fades in and out on a plain background, timed by the clock and not by counted
 * frames. The constructor saves the window's vertical sync and the frame rate before setting its
 * own, and the destructor puts them back. Draw starts the time on its first call and settles when
 * the logo is done.
 */
#include "library/device/canvas/StartupLogo.h"

#include <optional>

#include "engine/program/Application.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {
namespace {

// Milliseconds from the first draw
constexpr int32_t FadeInStart = 300, FadeOutStart = 2000, FadeDuration = 500, End = 3000;

// Times are measured from the start of each fade: 550 gives 250 of 500 milliseconds, the middle of
// the fade in, and 2250 the middle of the fade out. Times outside a fade are passed on too, such
// as -300 at the very start, so EaseValue has to hold its end values there.
int32_t OpacityAt(int32_t elapsed) {
    if (elapsed >= FadeOutStart)
        return IntCurveMath::EaseValue(255, 0, FadeDuration, elapsed - FadeOutStart, 0);
    return IntCurveMath::EaseValue(0, 255, FadeDuration, elapsed - FadeInStart, 0);
}

}  // namespace

StartupLogo::StartupLogo()
    : savedVerticalSync(engine::Application::Get()->GetWindow().GetVerticalSync()),
      savedFrameRate(engine::Application::Get()->GetFrameRate()) {
    engine::Application::Get()->GetWindow().SetVerticalSync(false);
    engine::Application::Get()->SetFrameRate(60);
}

StartupLogo::~StartupLogo() {
    engine::Application* application = engine::Application::Get();
    // The constructor needs the application, but at the end it may already be gone.
    if (!application) return;
    application->GetWindow().SetVerticalSync(savedVerticalSync);
    application->SetFrameRate(savedFrameRate);
}

void StartupLogo::Draw() {
    constexpr AnimationTrack Track(0);
    const int64_t now = SystemUtil::CurrentTimeMillis();
    if (startTime == 0 || now < startTime) startTime = now;  // also when the clock was set back
    const int64_t elapsed = now - startTime;

    const Ref<KeyframeSpriteAnimation> logo = AnchoredImageDrawing::GetPattern(CommonPattern::Logo);
    const std::optional<AnimationPart> picture = logo->SampleTrack(0, Track);
    const DeviceDrawing g = DeviceCanvas::GetInstance()->BeginScreenDraw();
    // Once true it stays true. A missing picture or a screen that can't be drawn to ends the logo
    // early, and the test of the width also guards the division below.
    isDone = isDone || elapsed >= End || !picture || picture->width <= 0 || !g;
    if (isDone) return;

    const IntPair screen = g->GetTargetSize();
    const int32_t width = DeviceCanvas::GetWidth() / 2;
    // Keeps the picture's proportions: 200 by 100 on a device 240 wide becomes 120 by 60.
    const int32_t height = width * picture->height / picture->width;
    g->ClearTarget(ColorArgb(41, 49, 57));
    const int32_t opacity = OpacityAt(static_cast<int32_t>(elapsed));
    const DrawingGuard fade = g->PushOpacity(opacity);
    logo->DrawPartInRect(*g,
                         static_cast<float>((screen.x - width) / 2),
                         static_cast<float>((screen.y - height) / 2),
                         width,
                         height,
                         0,
                         Track,
                         Fit::Stretch,
                         Fit::Stretch);
}

}  // namespace vorel
