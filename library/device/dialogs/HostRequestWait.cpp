/*
 * Passes a keyed request to the platform's host and lets a worker sleep until the status shows
 * that it is over. Calls to the host run on the main thread, while the waiting loops stay on the
 * worker. The two threads meet in static atomics: Wait puts up a box and takes it down, and
 * DrawOverlay reads which one to paint in this frame. The key has to be set before Start, and
 * Start comes before Wait.
 */
#include "library/device/dialogs/HostRequestWait.h"

#include <algorithm>

#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputEvents.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr int32_t HostPollMs = 10;
constexpr int64_t ReadyPatience = 20'000, Countdown = 4000;  // milliseconds

constexpr ColorArgb WaitColor(255, 255, 255);

int64_t Now() {
    return engine::Clock::SteadyMilliseconds();
}

void Darken(Graphics2D& g, float x, float y, float width, float height) {
    const DrawingGuard blend = g.PushOpacity(128);
    g.FillRectColored(x, y, width, height, ColorArgb(0, 0, 0));
}

}  // namespace

/// Is there for as long as it lives, also when the program's end cuts the wait short.
class HostRequestWait::ShownBox {
public:
    [[nodiscard]] explicit ShownBox(Box shown) { box = shown; }
    // Sets None instead of restoring a former box, so these must not be nested; Wait ends the
    // scope of the first before it makes the second.
    ~ShownBox() { box = Box::None; }
    ShownBox(const ShownBox&) = delete;
    ShownBox& operator=(const ShownBox&) = delete;
};

HostRequestWait& HostRequestWait::SetKey(const Text& text) {
    // A null text gives -1 and is stored as it is, which Start then refuses. In "a@b" the position
    // is 1, so the parts are "a" and, from 2 on, "b".
    const int32_t at = text.IsNull() ? -1 : text.IndexOf(u'@');
    if (at < 0)
        key = text;
    else
        key = TextResources::IsBaseLanguage() ? text.Substring(0, at) : text.Substring(at + 1);
    return *this;
}

void HostRequestWait::Start() const {
    if (key.IsNull()) throw NullError("a request of the platform's host has no key");
    MainThreadInvoker::Run([this] { HostBridge::Get().StartRequest(key); });
}

int32_t HostRequestWait::GetStatus() {
    return MainThreadInvoker::RunWithResult([] { return HostBridge::Get().GetRequestStatus(); });
}
bool HostRequestWait::IsActive() {
    const int32_t status = GetStatus();
    return status == Active || status == InProgress;
}

int32_t HostRequestWait::Wait() {
    if (GetStatus() == NotReady) {
        const ShownBox waiting(Box::Waiting);
        const int64_t start = Now();
        while (GetStatus() == NotReady && Now() - start <= ReadyPatience) ThreadWrapper::Sleep(HostPollMs);
    }
    if (countdownEnabled && GameConfig::BuildKind == 3) {
        // Set before the box is shown, or a frame drawn in between would count from an older
        // start.
        countdownStart = Now();
        const ShownBox countdown(Box::Countdown);
        while (Now() - countdownStart < Countdown) ThreadWrapper::Sleep(HostPollMs);
    }
    // A host that still isn't ready after its 20 seconds ends this loop at once, with NotReady as
    // the result.
    while (true) {
        const int32_t status = GetStatus();
        if (status != InProgress) return status;
        ThreadWrapper::Sleep(HostPollMs);
    }
}

void HostRequestWait::ClearWaiting() {
    Box waiting = Box::Waiting;
    // If a countdown has replaced the waiting box meanwhile, the exchange fails and leaves it up.
    box.compare_exchange_strong(waiting, Box::None);
}

void HostRequestWait::DrawOverlay(Graphics2D& g) {
    const Box shown = box;
    if (shown == Box::None || (shown == Box::Countdown && !countdownEnabled)) return;
    // In percent: at 200, a unit is 200 / 100 = 2 pixels.
    const float scale = Display::GetLayoutScale();
    g.ResetState();
    g.SetZoom(scale);
    if (shown == Box::Countdown)
        DrawCountdown(g, scale / 100);
    else
        DrawWaiting(g, scale / 100);
    g.ResetState();
}

/// In the lower right corner, inside the first view.
void HostRequestWait::DrawCountdown(Graphics2D& g, float scale) {
    constexpr float Height = 17;
    const IntPair screen = g.GetTargetSize();
    int32_t bottom = screen.y;
    const DeviceCanvas* const device = DeviceCanvas::GetInstance();
    const InputLayer* const layer = device ? device->GetInputLayer() : nullptr;
    if (layer && !layer->GetViews().empty()) {
        const InputEvents& view = *layer->GetViews().front();
        bottom = view.GetOriginY() + view.GetHeight();
    }

    const DrawingGuard font = g.PushFontSize(9);
    // Whole seconds, rounded down: 500 ms after the start, 3500 / 1000 gives 3. The limit keeps a
    // late frame from showing a negative number.
    const int64_t seconds = std::max<int64_t>((countdownStart + Countdown - Now()) / 1000, 0);
    const Text text = TextResources::TranslateWithNumber(u"Continuing in {0} s", seconds);
    const float width = g.StringWidthFloat(text) + 20;
    // Puts the right border 10 units past the screen's edge. A text 60 wide makes a box of 80 that
    // starts 70 before the edge, and the text ends 5 before it.
    const float x = static_cast<float>(screen.x) / scale - width + 10;
    const float y = static_cast<float>(bottom) / scale - Height - 5;
    Darken(g, x, y, width, Height);
    g.DrawRectColored(x, y, width, Height, WaitColor);
    g.DrawStringColored(text, x + 5, y + 4, Anchor::LeftTop, WaitColor);
}

/// In the middle of the screen.
void HostRequestWait::DrawWaiting(Graphics2D& g, float scale) {
    constexpr int32_t Height = 10;
    const DrawingGuard font = g.PushFontSize(Height);
    Text text = TextResources::Translate(u"Please wait");
    // None to three dots, changing every 200 ms. They are added before the text is measured, so
    // the box stays centred as it grows.
    for (int64_t dots = Now() / 200 % 4; dots > 0; --dots) text += u".";

    const IntPair screen = g.GetTargetSize();
    const float width = g.StringWidthFloat(text);
    const float x = (static_cast<float>(screen.x) / scale - width) / 2;
    const float y = (static_cast<float>(screen.y) / scale - Height) / 2;
    Darken(g, x - 12, y - 2, width + 24, Height + 4);
    g.DrawRectColored(x - 13, y - 3, width + 26, Height + 6, WaitColor);
    g.DrawStringColored(text, x, y, Anchor::LeftTop, WaitColor);
}

}  // namespace vorel
