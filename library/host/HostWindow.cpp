/*
 * Ties the application to its window: placement, title, icon, size, full screen, focus and the
 * request to close. The placement travels through the engine's preferences as one string, which
 * `NumbersOf` writes and `ReadPlacement` reads; finding none there is also how a first start is
 * known. `WatchScreenSize` compares the present size with `screenSize` and refreshes what depends
 * on it, both in the regular update and right after a new render scale. The reactions to focus and
 * closing work through the pause flag, the input lock and the screen stack.
 */
#include <algorithm>
#include <optional>
#include <string>

#include "engine/drawing/Renderer.h"
#include "engine/files/Preferences.h"
#include "engine/files/Resources.h"
#include "engine/pictures/ImageFile.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/canvas/StartupLogo.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/keys/KeyBindings.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/DisplayMetrics.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/host/AppHost.h"
#include "library/services/client/ClientIdentity.h"
#include "library/sound/SoundChannelManager.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

using engine::Window;

// Read before the application's settings are known, so it can't be one of `PrefsStore`.
constexpr const char* PlacementKey = "window.placement";

// Width, height, full screen, maximised, left, top; `ReadPlacement` counts on this order. A
// maximised window of 1280 by 720 at 100, 50 gives "1280,720,0,1,100,50".
std::string NumbersOf(const Window::Placement& placement) {
    const engine::Box& area = placement.area;
    std::string text = std::to_string(area.Width());
    for (const int number :
         {area.Height(), int{placement.isFullScreen}, int{placement.isMaximised}, area.left, area.top})
        text += ',' + std::to_string(number);
    return text;
}

std::optional<Window::Placement> ReadPlacement() {
    const std::string stored = engine::Preferences::Shared().GetString(PlacementKey);
    const Array<Text> numbers = TextTools::Split(Text::FromUtf8(stored), u",", {});
    // Anything but six parts, such as a string never stored, means no placement, and so does a
    // part that is no number.
    if (numbers.Length() != 6) return std::nullopt;
    try {
        const auto at = [&](int32_t index) { return BoxedInt::Parse(numbers[index]); };
        const int32_t left = at(4), top = at(5);
        // The box wants edges where the string has a size: left 100 and width 1280 make a right
        // edge of 1380.
        return Window::Placement{{left, top, left + at(0), top + at(1)}, at(2) != 0, at(3) != 0};
    } catch (const FormatError&) {
        return std::nullopt;
    }
}

Window& GetWindow() {
    return engine::Application::Get()->GetWindow();
}

}  // namespace

Window::Options AppHost::GetWindowOptions() {
    return {.placement = ReadPlacement()};
}

void AppHost::StorePlacement() {
    engine::Preferences::Shared().SetString(PlacementKey, NumbersOf(GetWindow().GetPlacement()));
}

void AppHost::DressWindow() {
    Window& window = GetWindow();
    ApplyTranslatedTitle();
    if (const auto icon = engine::Resources::Load("icon.png")) window.SetIcon(engine::DecodeImage(*icon));
    // Also true when the stored text can't be read, so the window then opens maximised as well.
    const bool isFirstStart = !ReadPlacement();
    if (isFirstStart) window.SetState(Window::State::Maximised);
}

Text AppHost::GetWindowTitle() {
    return engine::Application::Get() ? Text::FromUtf8(GetWindow().GetTitle()) : nullptr;
}

void AppHost::SetWindowTitle(const Text& title) {
    if (engine::Application::Get()) GetWindow().SetTitle(title.ToUtf8());
}

void AppHost::ApplyTranslatedTitle() {
    // Kept from the first call on, so that a later one, after a change of language, translates the
    // original title and not an earlier translation.
    if (untranslatedTitle.IsNull()) untranslatedTitle = GetWindowTitle();
    if (!untranslatedTitle.IsNull()) SetWindowTitle(TextResources::Translate(untranslatedTitle));
}

/// The window's size changes by itself and by the player's hand; what was laid out for the last one is stale.
void AppHost::WatchScreenSize() {
    const IntPair size = Display::GetScreenSize();
    if (size == screenSize) return;
    constexpr int32_t StartupFrames = 20;
    // Only a change of height in the first 20 frames counts, and not the step from a height of 0,
    // which is no size the window ever had.
    if (screenSize.y != 0 && size.y != screenSize.y && RunningProgram::GetFrameCount() < StartupFrames)
        startupResized = true;
    screenSize = size;
    DisplayMetrics::Refresh();
    if (ScreenStack* stack = GetScreenStack()) stack->RequestRepaint();
}

void AppHost::SetRenderScale(float percent) {
    // Written this way round, it turns away NaN along with zero and negative numbers.
    if (!(percent > 0)) return;
    MainThreadInvoker::Run([&] {
        // The smallest of the three wins: 90 asked for with a `requestedScale` of 75 gives 75.
        Display::renderScale = std::min({percent, requestedScale, 100.0f});
        if (engine::Application* application = engine::Application::Get())
            application->GetWindow().SetRenderScale(Display::GetRenderScale());
        // The new scale may change the screen size, so the layout follows at once and not in the
        // next update.
        WatchScreenSize();
    });
}

int32_t AppHost::WithoutRenderScale(int32_t pixels) const {
    // 360 pixels at a scale of 75 are 480 without it. The 0.01 lifts a quotient that float
    // arithmetic left just below a whole number, which the truncation would otherwise turn into
    // the number before.
    return TruncateToInt(static_cast<float>(pixels) * 100 / Display::GetRenderScale() + 0.01f);
}

// The percentage that brings the canvas's shorter side to a multiple of 240, about half its
// length, with the multiple rounded up. For 1080: 225 hundredths round up to 3, 3 times 240 is
// 720, and the result is about 66.7. A side of 240 or less gives 100, the upper limit; the lower
// bound of 1 keeps an empty canvas from dividing by zero.
float AppHost::GetPixelPerfectScale() const {
    constexpr int32_t Side = 240;
    const int32_t shorter = std::max(std::min(GetLogicalCanvasWidth(), GetLogicalCanvasHeight()), 1);
    const int32_t hundredths = shorter * 100 / (2 * Side);
    const int32_t multiple = std::max((hundredths + 99) / 100, 1);
    return std::min(static_cast<float>(multiple * Side * 100) / static_cast<float>(shorter), 100.0f);
}

void AppHost::KeepScreenOn(bool on) {
    Window::KeepScreenOn(on && GetWindow().GetState() != Window::State::Minimised);
}

/// Once both keys are let go. If the title bar has the keyboard, on Wayland, it takes it along when it goes:
/// SDL would not hear that they are, and take the next press for a repeat.
void AppHost::ToggleFullScreen() {
    const bool alt = KeyPoll::IsHeld(engine::Key::LeftAlt) || KeyPoll::IsHeld(engine::Key::RightAlt);
    if (alt && KeyPoll::WentDown(engine::Key::Return)) {
        togglesFullScreen = true;
        device->inputLock.LockUntilKeysReleased();  // no screen is to take the key for an answer
    }
    if (!togglesFullScreen || alt || KeyPoll::IsHeld(engine::Key::Return)) return;
    togglesFullScreen = false;
    GetWindow().SetFullScreen(!GetWindow().IsFullScreen());
}

void AppHost::OnStateChange(Window::State state) {
    const bool isAudible = state != Window::State::Minimised;
    // The bool becomes a factor of 1 or 0: a minimised window silences both channels without
    // stopping them.
    for (const int32_t channel : {0, 1}) SoundChannelManager::Instance().SetMultiplier(channel, isAudible);
}

// Two settings act apart from each other: `pausesWithFocus` decides on the pause, while
// `DesktopMode` spares the sound and the screens from the loss of focus.
void AppHost::OnFocus(bool gained) {
    if (!gained && !GameConfig::DesktopMode) SoundChannelManager::Instance().Pause();
    if (RunningProgram::pausesWithFocus) SetPaused(!gained);
    if (gained) {
        ClientIdentity::ResumeUserIdFetch();  // the player may come from the page to sign in on
        OnFocusGained();
    } else if (!GameConfig::DesktopMode) {
        ResetStackTiming();
        OnFocusLost();
    }
}

void AppHost::LockInputOnFocusLoss(bool active) {
    if (active || !device) return;
    device->inputLock.LockUntilKeysReleased();
    device->inputLock.LockInputFor(500);
}

/// The screens have a question for a player who may be busy elsewhere.
void AppHost::ComeForward() {
    BackOutOfDialog();
    // A paused application takes no steps, so the screens would never get to handle the question.
    SetPaused(false);
    if (GetWindow().GetState() == Window::State::Minimised) GetWindow().SetState(Window::State::Normal);
}

/// The screens ask the player first, as for the back key.
void AppHost::OnCloseRequest() {
    ScreenStack* stack = GetScreenStack();
    // With no screen open, the logo still showing or the exit under way there is nobody to ask,
    // and the application quits directly.
    if (stack && stack->GetCount() > 0 && !startupLogo && !IsExiting()) {
        ComeForward();
        // A message on top already is a question, so it gives its own answer to closing; other
        // screens take the request for the back key.
        if (const auto message = std::dynamic_pointer_cast<LibraryMessageWindow>(stack->GetTop()))
            message->AnswerClosing();
        else
            stack->RequestBack();
        return;
    }
    engine::Application::Get()->Quit();
}

}  // namespace vorel
