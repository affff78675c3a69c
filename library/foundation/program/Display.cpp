/*
 * Measures the window and derives from it the canvas, the scales and the place of the cutout.
 * Sizes start from `GetScreenSize`, which remembers what the main thread measured last, so other
 * threads needn't ask the window. `GetCanvasSize` limits the shape, `GetScaleFor` fits an area
 * into the result, and `GetLayoutScale` chooses between that fit and a fixed override.
 */
#include "library/foundation/program/Display.h"

#include <algorithm>
#include <cmath>

#include "engine/program/Application.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"

namespace vorel {

IntPair Display::GetScreenSize() {
    // Both sides are stored as one value, so another thread can't pair a new width with an old
    // height.
    static std::atomic<engine::Size> known = engine::Window::Options().size;
    engine::Application* const application = engine::Application::Get();
    if (application && MainThreadInvoker::IsMainThread()) known = application->GetWindow().GetSize();
    const engine::Size size = known;
    return {size.width, size.height};
}

bool Display::IsFullScreen() {
    engine::Application* const application = engine::Application::Get();
    return application && application->GetWindow().IsFullScreen();
}

bool Display::HasFocus() {
    engine::Application* const application = engine::Application::Get();
    return !application || application->GetWindow().HasFocus();
}

IntPair Display::GetCanvasSize() {
    const IntPair screen = GetScreenSize();
    // With the cap on, 3000 x 1000 becomes 2500 x 1000. A screen of 900 x 900 is too narrow and
    // becomes 900 x 675.
    const int32_t widest = screen.y * 250 / 100;
    if (screen.x > widest && capCanvasWidth) return {widest, screen.y};
    if (screen.x < screen.y * 100 / 75) return {screen.x, screen.x * 75 / 100};
    return screen;
}

float Display::GetLayoutScale(bool ignoreOverride) {
    constexpr int32_t BaseSize = 240;
    if (!RunningProgram::HasHost()) return 100;
    const float fixed = scaleOverride;
    return ignoreOverride || std::isnan(fixed) ? GetScaleFor(BaseSize, BaseSize) : renderScale * fixed / 100;
}

float Display::GetScaleFor(int32_t width, int32_t height) {
    const IntPair canvas = GetCanvasSize();
    // On a 960 x 720 canvas, an area of 240 x 240 gets 400 by width, 300 by shape and 300 by
    // height, so the result is 300.
    const float byWidth = static_cast<float>(canvas.x) * 100 / static_cast<float>(width);
    const float byHeight = static_cast<float>(canvas.y) * 100 / static_cast<float>(height);
    const float byShape = byWidth * 180 / 100 * 100 / static_cast<float>(height);
    return std::min({byWidth, byShape, byHeight});
}

bool Display::HasCutout() {
    constexpr int32_t PhonePixels = 2436 * 1125;
    const IntPair screen = GetScreenSize();
    // The product is compared, so the window matches both upright and on its side.
    return GameConfig::DesktopMode && screen.x * screen.y == PhonePixels && !hidesCutout;
}

int32_t Display::GetCutoutSide() {
    if (!HasCutout()) return NoCutout;
    const IntPair screen = GetScreenSize();
    return screen.x > screen.y ? cutoutSide : CutoutTop;
}

Array<int32_t> Display::GetSafeAreaInsets() {
    const int32_t side = GetCutoutSide();
    if (side == NoCutout) return nullptr;
    // On its side, both edges keep 44 pixels free, whichever of them has the cutout.
    return side == CutoutTop ? Array<int32_t>{0, 44, 0, 34} : Array<int32_t>{44, 0, 44, 21};
}

}  // namespace vorel
