/*
 * Steers a pointer with the left stick, the keys and the directional pad, and turns buttons into
 * the press, drag and release that a mouse would send. `UpdateCursor` moves first and presses
 * second, so an event carries the place just reached, and it looks at the switch between shown and
 * hidden after both. `cursor` is kept without the device's margin, which is added for events and
 * drawing. `idleFrames` and `clickPulse` carry over from update to update and decide when
 * `DrawCursor` adds the ring.
 */
#include "library/device/pad/PadCursor.h"

#include <algorithm>
#include <cmath>

#include "engine/window/Input.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/PointerSample.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/Display.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

using engine::Key;

namespace {

constexpr int32_t FramesUntilIdle = 100;
constexpr float ScreenUnits = 240;  // that speeds count a screen's height as

/// -1, 0 or 1; the second counts when both are held.
float Direction(Key first, char firstLetter, Key second, char secondLetter) {
    if (KeyPoll::IsHeld(second) || KeyPoll::IsHeld(secondLetter)) return 1;
    return KeyPoll::IsHeld(first) || KeyPoll::IsHeld(firstLetter) ? -1 : 0;
}

}  // namespace

void PadCursor::CycleCursorMode() {
    cursorShown = !cursorShown;
    // `UpdateCursor` refreshes the stick only while the pointer is hidden, so a direction left
    // from before would otherwise stay on.
    device.pad.LetGoOfStick();
    ScreenStack* stack = ScreenStack::GetInstance();
    if (cursorShown && stack) stack->OnCursorShown();
}

// With a width of 240, x stays from 8 to 232.
void PadCursor::SetCursorPosition(float x, float y) {
    constexpr float Border = 8;
    // On a screen too small for both borders the far one counts.
    cursor.x = std::min(std::max(x, Border), static_cast<float>(DeviceCanvas::GetWidth()) - Border);
    cursor.y = std::min(std::max(y, Border), static_cast<float>(device.GetHeight()) - Border);
}

void PadCursor::ClickCursorAt(float x, float y) {
    SetCursorPosition(x, y);
    clickPulse = ClickFrames;
}

void PadCursor::ResetCursorState() {
    // An open press is cancelled where it was last sent, before it is forgotten, so that what took
    // the press also gets its end.
    if (cursorPress) device.mouse.DispatchMouse(PointerSample::Cancel, *cursorPress + device.GetMargin());
    cursorPress.reset();
    cursor = {};
    padSteps = idleFrames = clickPulse = 0;
    device.prompts.RestartBlinking();
}

bool PadCursor::SteersCursor() const {
    return cursorShown && HostDialog::GetOpenMode() == HostDialog::Closed;
}

std::optional<FloatVector2> PadCursor::GetCursorPosition() const {
    if (!cursorShown) return std::nullopt;
    return cursor;
}

void PadCursor::UpdateCursor() {
    if (!cursorShown) device.pad.UpdateStick();
    const bool steered = SteersCursor() && MoveCursor();
    // `PressCursor` stands first because `||` would skip it whenever the pointer has just moved,
    // and a drag needs both.
    bool moved = PressCursor() || steered;

    const bool switched =
        device.IsNewPoll() && HostDialog::GetOpenMode() == HostDialog::Closed && KeyPoll::WentDown('p');
    if (switched || device.pad.PadButtonClicked(PadButton::Menu)) {
        CycleCursorMode();
        // Counting as idle for long enough makes the switch itself start the ring below.
        idleFrames = FramesUntilIdle;
        moved = true;
    }

    // Counted down before a new ring may start, so a new one keeps its full 12 frames.
    if (clickPulse > 0) --clickPulse;
    if (moved && idleFrames >= FramesUntilIdle) clickPulse = ClickFrames;
    // A hundred updates without movement bring this to 100, and the next movement then starts the
    // ring; it rests at 101.
    idleFrames = moved ? 0 : std::min(idleFrames + 1, FramesUntilIdle + 1);
}

// Keys stand in for each axis on which the stick reads exactly 0. The directional pad is asked
// only when the two together stay below the threshold. The result tells of input, so pushing
// against the border still counts as moving.
bool PadCursor::MoveCursor() {
    PadButtons& pad = device.pad;
    constexpr float KeySpeed = 0.5f;  // of a stick pushed all the way
    const float screenHeight = static_cast<float>(Display::GetScreenSize().y);
    const auto move = [this](float dx, float dy) { SetCursorPosition(cursor.x + dx, cursor.y + dy); };

    float x = pad.PadAxis(StickAxis::LeftX), y = pad.PadAxis(StickAxis::LeftY);
    if (x == 0) x = KeySpeed * Direction(Key::Left, 'a', Key::Right, 'd');
    if (y == 0) y = KeySpeed * Direction(Key::Up, 'w', Key::Down, 's');
    if (std::hypot(x, y) >= pad.GetStickThreshold()) {
        // A screen 1080 high gives 1080 / 240 * 16 = 72 a frame for a full push, and 36 for a key.
        const float speed = std::trunc(screenHeight / ScreenUnits * 16);
        move(x * speed, y * speed);
        padSteps = 0;
        return true;
    }

    const int32_t dx = pad.ReadPadButton(PadButton::Left) ? -1 : pad.ReadPadButton(PadButton::Right);
    const int32_t dy = pad.ReadPadButton(PadButton::Up) ? -1 : pad.ReadPadButton(PadButton::Down);
    if (dx == 0 && dy == 0) {
        padSteps = 0;
        return false;
    }
    // The first two steps are half as long, for small corrections: on a height of 1080 they are 18
    // each, then 36.
    const float step = std::trunc(screenHeight / ScreenUnits * (padSteps < 2 ? 4 : 8));
    ++padSteps;
    move(static_cast<float>(dx) * step, static_cast<float>(dy) * step);
    return true;
}

// When steering ends in the middle of a press, `held` turns false and the release still goes out,
// at the cursor's present place.
bool PadCursor::PressCursor() {
    PadButtons& pad = device.pad;
    const bool held =
        SteersCursor() && (pad.ReadPadButton(pad.GetConfirmPadButton()) || pad.ReadPadButton(PadButton::Y) ||
                           KeyPoll::WentDown(Key::Return) || KeyPoll::WentDown(Key::KeypadEnter));
    if (!held && !cursorPress) return false;

    const bool isFirst = !cursorPress;
    // Holding still sends nothing new but counts as activity, which keeps `idleFrames` at 0.
    if (held && !isFirst && cursor.x == cursorPress->x && cursor.y == cursorPress->y) return true;
    cursorPress = cursor;
    if (!held) cursorPress.reset();

    const int32_t heldKind = isFirst ? PointerSample::Press : PointerSample::Drag;
    device.mouse.DispatchMouse(held ? heldKind : MouseInput::GetReleaseKind(), cursor + device.GetMargin());
    return held;
}

void PadCursor::DrawCursor(Graphics2D& g) const {
    constexpr AnimationTrack PointerTrack(1);
    constexpr int32_t Bend = -80;
    const FloatVector2 place = cursor + device.GetMargin();
    // Passed on as the picture's time: 0 when up, 1 when pressed.
    const bool pressed =
        device.pad.ReadPadButton(device.pad.GetConfirmPadButton()) || device.pad.ReadPadButton(PadButton::Y);
    const auto draw = [&] {
        AnchoredImageDrawing::GetPattern(CommonPattern::PadNotice)
            ->DrawAtTime(g, place.x, place.y, pressed, PointerTrack);
    };

    draw();
    if (clickPulse <= 0) return;
    const float scale =
        IntCurveMath::EaseValueFloat(1, 12, ClickFrames, static_cast<float>(clickPulse), Bend);
    const DrawingGuard ring = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    const DrawingGuard opacity =
        g.PushOpacity(IntCurveMath::EaseValue(0, 160, ClickFrames, clickPulse, Bend));
    draw();
}

}  // namespace vorel
