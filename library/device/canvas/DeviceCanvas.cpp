/*
 * Keeps the pointer to the one device, works out the layout size from the display, and passes
 * pointer samples, vibration and the overlay on to the parts that handle them.
 */
#include "library/device/canvas/DeviceCanvas.h"

#include <numeric>

#include "library/device/dialogs/GamepadTextEntry.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/DisplayMetrics.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {
namespace {

DeviceCanvas* instance = nullptr;

}  // namespace

DeviceCanvas::DeviceCanvas() : startedInDevelopment(GameConfig::DevelopmentMode) {
    // The members are built before this body runs, so `GetInstance` doesn't yet return this device
    // in their constructors. The metrics are refreshed before the size is read to centre the
    // cursor.
    instance = this;
    DisplayMetrics::Refresh();
    cursor.SetCursorPosition(static_cast<float>(GetWidth() / 2), static_cast<float>(GetHeight() / 2));
}

DeviceCanvas::~DeviceCanvas() {
    GamepadTextEntry::Abandon();
    instance = nullptr;
}

DeviceCanvas* DeviceCanvas::GetInstance() {
    return instance;
}

bool DeviceCanvas::HasPointerActivity() const {
    return KeyPoll::IsAnyKeyDown() || KeyPoll::IsPadButtonDown() || touches.HasTouches();
}

FloatVector2 DeviceCanvas::GetMargin() const {
    if (GameConfig::BuildKind != GameConfig::DesktopBuildKind) return {};
    const IntPair screen = Display::GetScreenSize(), canvas = Display::GetCanvasSize();
    // Half of what the canvas leaves free on each axis: a screen of 1920 by 1080 with a canvas of
    // 1600 by 900 gives 160 and 90. An odd pixel is dropped.
    return IntPair{(screen.x - canvas.x) / 2, (screen.y - canvas.y) / 2}.ToFloatVector2();
}

int32_t DeviceCanvas::GetWidth() {
    return Display::GetCanvasSize().x;
}

int32_t DeviceCanvas::GetHeight() const {
    if (!heightScale) return Display::GetCanvasSize().y;
    // The small addition keeps a float just below a whole number from losing a pixel. A ratio of
    // 16 to 9 is stored as 56.25, so a width of 1280 gives 720.
    return TruncateToInt(static_cast<float>(GetWidth()) * *heightScale / 100 + 0.01f);
}

void DeviceCanvas::SetHeightScale(int32_t width, int32_t height) {
    // `width` must not be zero.
    heightScale = static_cast<float>(height) * 100 / static_cast<float>(width);
}

bool DeviceCanvas::IsFullScreen() const {
    return Display::IsFullScreen();
}

void DeviceCanvas::VibrateFor(int64_t milliseconds) {
    if (!GameConfig::DesktopMode) MainThreadInvoker::Run([=] { PadInput::VibrateFor(milliseconds); });
}
void DeviceCanvas::VibratePattern(std::span<const int64_t> pattern) {
    // Pauses count towards the length too: 100, 50 and 200 become one pulse of 350 milliseconds.
    VibrateFor(std::reduce(pattern.begin(), pattern.end()));
}

void DeviceCanvas::DispatchPointerSample(const PointerSample& sample) {
    // Without an input layer the sample is dropped, not kept for later.
    if (inputLayer) inputLayer->ReceivePointerSample(sample);
}

void DeviceCanvas::DrawOverlay(Graphics2D& g) {
    RunAndLogErrors(u"the device's overlay", [&] {
        if (cursor.IsCursorPointer()) cursor.DrawCursor(g);
        prompts.DrawButtonPrompts(g);
    });
}

void DeviceCanvas::ResetPromptState() {
    prompts.ForgetPrompts();
    pad.ResetStick();
    styleIndex = FirstStyle;
}

}  // namespace vorel
