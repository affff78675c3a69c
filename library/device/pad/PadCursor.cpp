#include <algorithm>
#include <cmath>

#include "engine/Input.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/PointerSample.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"

namespace vorel {

using engine::Key;

namespace {

constexpr int32_t FramesUntilIdle = 100;

/// -1, 0 or 1; the second counts when both are held.
float Direction(Key first, char firstLetter, Key second, char secondLetter) {
    if (KeyPoll::IsHeld(second) || KeyPoll::IsHeld(secondLetter)) return 1;
    return KeyPoll::IsHeld(first) || KeyPoll::IsHeld(firstLetter) ? -1 : 0;
}

}  // namespace

void DeviceCanvas::CycleCursorMode() {
    cursorShown = !cursorShown;
    stick = {};
    ScreenStack* stack = ScreenStack::GetInstance();
    if (cursorShown && stack) stack->OnCursorShown();
}

void DeviceCanvas::SetCursorPosition(float x, float y) {
    constexpr float Border = 8;
    // On a screen too small for both borders the far one counts.
    cursor.x = std::min(std::max(x, Border), static_cast<float>(GetWidth()) - Border);
    cursor.y = std::min(std::max(y, Border), static_cast<float>(GetHeight()) - Border);
}

void DeviceCanvas::ClickCursorAt(float x, float y) {
    SetCursorPosition(x, y);
    clickPulse = ClickFrames;
}

void DeviceCanvas::ResetCursorState() {
    if (cursorPress) DispatchMouse(PointerSample::Cancel, *cursorPress + GetMargin());
    cursorPress.reset();
    cursor = {};
    padSteps = idleFrames = clickPulse = promptBlink = 0;
}

bool DeviceCanvas::SteersCursor() const {
    return cursorShown && HostDialog::GetOpenMode() == 0;
}

std::optional<FloatVector2> DeviceCanvas::GetCursorPosition() const {
    if (!cursorShown) return std::nullopt;
    return cursor;
}

/// Between the screen and what is laid out on it.
FloatVector2 DeviceCanvas::GetMargin() const {
    if (GameConfig::BuildKind != GameConfig::DesktopBuildKind) return {};
    const IntPair screen = Display::GetScreenSize();
    return IntPair{(screen.x - GetWidth()) / 2, (screen.y - GetHeight()) / 2}.ToFloatVector2();
}

void DeviceCanvas::UpdateCursor() {
    if (!cursorShown) {
        const float x = PadAxis(16), y = PadAxis(17);
        stick = {x, y, std::hypot(x, y)};
    }
    const bool steered = SteersCursor() && MoveCursor();
    bool moved = PressCursor() || steered;

    const bool switched = isNewPoll && HostDialog::GetOpenMode() == 0 && KeyPoll::WentDown('p');
    if (switched || PadButtonClicked(10)) {
        CycleCursorMode();
        idleFrames = FramesUntilIdle;
        moved = true;
    }

    if (clickPulse > 0) --clickPulse;
    if (moved && idleFrames >= FramesUntilIdle) clickPulse = ClickFrames;
    idleFrames = moved ? 0 : std::min(idleFrames + 1, FramesUntilIdle + 1);
}

bool DeviceCanvas::MoveCursor() {
    constexpr float KeySpeed = 0.5f;  // of a stick pushed all the way
    const float screenHeight = static_cast<float>(Display::GetScreenSize().y);
    const auto move = [this](float dx, float dy) { SetCursorPosition(cursor.x + dx, cursor.y + dy); };

    float x = PadAxis(16), y = PadAxis(17);
    if (x == 0) x = KeySpeed * Direction(Key::Left, 'a', Key::Right, 'd');
    if (y == 0) y = KeySpeed * Direction(Key::Up, 'w', Key::Down, 's');
    if (std::hypot(x, y) >= stickThreshold) {
        const float speed = std::trunc(screenHeight / 240 * 16);
        move(x * speed, y * speed);
        padSteps = 0;
        return true;
    }

    const int32_t dx = ReadPadButton(12) ? -1 : ReadPadButton(14);
    const int32_t dy = ReadPadButton(13) ? -1 : ReadPadButton(15);
    if (dx == 0 && dy == 0) {
        padSteps = 0;
        return false;
    }
    const float step = std::trunc(screenHeight / 240 * (padSteps < 2 ? 4 : 8));
    ++padSteps;
    move(static_cast<float>(dx) * step, static_cast<float>(dy) * step);
    return true;
}

bool DeviceCanvas::PressCursor() {
    const bool held =
        SteersCursor() && (ReadPadButton(GetConfirmPadButton()) || ReadPadButton(3) ||
                           KeyPoll::WentDown(Key::Return) || KeyPoll::WentDown(Key::KeypadEnter));
    if (!held && !cursorPress) return false;

    const bool isFirst = !cursorPress;
    if (held && !isFirst && cursor.x == cursorPress->x && cursor.y == cursorPress->y) return true;
    cursorPress = cursor;
    if (!held) cursorPress.reset();

    const int32_t heldKind = isFirst ? PointerSample::Press : PointerSample::Drag;
    DispatchMouse(held ? heldKind : GetReleaseKind(), cursor + GetMargin());
    return held;
}

}  // namespace vorel
