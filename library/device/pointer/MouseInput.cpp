/*
 * Turns the desktop mouse, zoom keys and right stick into the pointer samples and key calls that
 * the device understands. `ReadMouse` takes a snapshot into `mouse`, which a replay may replace,
 * and `UpdateMouse` works from that snapshot alone for buttons and position, so it has to run
 * afterwards. The left button becomes press, drag and release; the right one becomes a key, or a
 * second left button over blocking regions. Wheel and zoom keys share one simulated pinch of two
 * fingers, which lasts over several calls and ends after a pause.
 */
#include "library/device/pointer/MouseInput.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyBindings.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/storage/files/InputRecordReplay.h"

namespace vorel {

using engine::Key;

namespace {

constexpr size_t Left = 0, Right = 1;

float SquaredDistance(FloatVector2 a, FloatVector2 b) {
    return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}

}  // namespace

void MouseInput::DispatchMouse(int32_t kind, FloatVector2 point, bool byRightButton) {
    PointerSample sample;
    sample.kind = kind;
    sample.touches = {{.x = point.x, .y = point.y}};
    sample.mouse = true;
    sample.byRightButton = byRightButton;
    device.DispatchPointerSample(sample);
}

int32_t MouseInput::GetReleaseKind() {
    // Whoever turns to another window doesn't mean to click. In a recorded run this makes no difference: it
    // plays the same when nobody looks.
    const bool isMeant = Display::HasFocus() || InputRecordReplay::GetActiveMode() != InputRecordReplay::Off;
    return isMeant ? PointerSample::Release : PointerSample::Cancel;
}

// If the lowest view leaves it open, the wheel zooms only while a single screen is on the stack
// and can be zoomed. Any further screen on top of it turns zooming off.
bool MouseInput::DoesWheelZoom() const {
    const InputLayer* const layer = device.GetInputLayer();
    const WheelUse use = layer ? layer->GetWheelUse() : WheelUse::AsScreensNeed;
    if (use != WheelUse::AsScreensNeed) return use == WheelUse::Zoom;
    const ScreenStack* stack = ScreenStack::GetInstance();
    return stack && stack->GetCount() == 1 && stack->GetAt(0)->IsZoomable();
}

void MouseInput::ReadMouse() {
    wheelZooms = DoesWheelZoom();
    const engine::Input& input = KeyPoll::GetInput();
    const FloatVector2 before = mouse.GetPoint();
    mouse = {.scrollY = input.GetWheel(),
             .mouseX = input.GetPointer().x,
             .mouseY = input.GetPointer().y,
             .wheelAxis = KeyPoll::GetWheel()};
    for (const size_t i : {Left, Right}) {
        // The cast ties `Left` and `Right` to the engine's button values, and the same numbers
        // index the arrays of the frame.
        const auto button = static_cast<engine::Input::Button>(i);
        mouse.buttonHeld[i] = input.IsHeld(button);
        mouse.buttonDown[i] = input.WentDown(button);
        mouse.buttonUp[i] = input.WentUp(button);
    }

    ScreenStack* stack = ScreenStack::GetInstance();
    // The exchange uses the request up, so it resumes exactly one read. It comes before the
    // recording, because that is skipped while the stack is suspended: the resuming frame is the
    // first to count again.
    mouse.resumeFlag = std::exchange(resumeRequested, false);
    if (mouse.resumeFlag && stack) stack->SetSuspended(false);
    if (!stack || !stack->IsSuspended()) UpdateRecording();
    if (mouse.resumeFlag) TakePictures();
    // Compared only after a replay may have replaced the frame, so recorded movement counts too. A
    // resting mouse leaves `hoverPoint` as it is.
    if (SquaredDistance(before, mouse.GetPoint()) > 0) hoverPoint = mouse.GetPoint();
}

void MouseInput::UpdateRecording() {
    const InputRecordReplay::Mode mode = InputRecordReplay::GetActiveMode();
    if (mode == InputRecordReplay::Off || !GameConfig::DesktopMode) return;

    if (std::optional<RecordedFrame> frame = InputRecordReplay::PopReplayFrame()) {
        // The recorded frame replaces the live one as a whole. If the recording has no resume flag
        // of its own, the live one has to be carried over first, or it would be lost here.
        if (!InputRecordReplay::ReplaysResumeFlag()) frame->resumeFlag = mouse.resumeFlag;
        mouse = *frame;
    } else if (InputRecordReplay::IsReplayOver()) {
        RunningProgram::BeginExit();
    }
    if (mode == InputRecordReplay::Recording) InputRecordReplay::CaptureFrame(mouse);
}

void MouseInput::TakePictures() {
    ScreenStack* stack = ScreenStack::GetInstance();
    const InputLayer* const layer = device.GetInputLayer();
    if (!stack || !layer || layer->GetViews().empty()) return;
    // A window of that size needs no other.
    const bool isPlainSize = Display::GetScreenSize() == IntPair{1280, 720};
    stack->RequestScreenshots(layer->GetViews().front(),
                              isPlainSize ? Array<Text>{u"1280:720"} : Array<Text>());
}

void MouseInput::UpdateMouse() {
    InputLayer* const layer = device.GetInputLayer();
    const FloatVector2 pointer = mouse.GetPoint();
    const bool left = mouse.IsPressed(Left), right = mouse.IsPressed(Right);
    // A real button takes over from a simulated pinch. The pinch ends without a closing sample;
    // instead the views forget their hits before the new press arrives.
    if (pinch.active && (left || right)) {
        pinch.active = false;
        if (layer) layer->ClearHits();
    }

    const bool overBlocking = right && layer && layer->IsOverBlockingRegion(pointer.x, pointer.y);
    // A finger on the screen makes both buttons count as up, which releases a press that is under
    // way. `overBlocking` is found anew each time, so dragging the right button off the blocking
    // region also ends its left press.
    UpdateLeftButton(!device.touches.HasTouches() && (left || overBlocking), overBlocking);
    UpdateRightButton(!device.touches.HasTouches() && right, overBlocking);
    if (!right && !leftPress) UpdateWheelPinch();
    EndPinchAfterPause();
}

// `leftPress` holds the place that was last sent, not where the press began. Small moves therefore
// add up: steps of 0.4 pixels send nothing at 0.4 and 0.8, and a drag at 1.2. It is empty exactly
// while no press is under way.
void MouseInput::UpdateLeftButton(bool held, bool byRightButton) {
    const FloatVector2 pointer = mouse.GetPoint();
    if (held && !leftPress) {
        leftPress = pointer;
        device.touches.AddTouchMarker(pointer.x, pointer.y);
        DispatchMouse(PointerSample::Press, pointer, byRightButton);
    } else if (held && SquaredDistance(pointer, *leftPress) >= 1) {
        leftPress = pointer;
        DispatchMouse(PointerSample::Drag, pointer, byRightButton);
    } else if (!held && leftPress) {
        leftPress.reset();
        DispatchMouse(GetReleaseKind(), pointer);
    }
}

void MouseInput::UpdateRightButton(bool held, bool overBlocking) {
    // Goes on only when the button changes, so each press and each release is handled once.
    if (held == rightPress.has_value()) return;
    constexpr int32_t Back = static_cast<int32_t>(Key::Backspace);
    const bool alwaysBack = GameConfig::DesktopMode && KeyBindings::ShiftKeysAsButtons();
    const uint32_t menuKey = alwaysBack ? VirtualKey::None : device.labels.FindLabelKey(LabelRole::Menu);

    if (held) {
        rightPress = mouse.GetPoint();
        // Remembered for the release, which must follow the case chosen at the press even if the
        // pointer has left the region since.
        rightOverBlocking = overBlocking;
        if (overBlocking) return;  // there it is another left button
        if (menuKey != VirtualKey::None) return PressMenuWithMouse(menuKey);
        device.keys.OnKeyDown(Back);
        device.prompts.FadeLabelPrompt(LabelRole::Back);
        return;
    }

    // Needs the place of the press, so it comes before the reset. Over a blocking region the menu
    // opens only on release and only if the mouse moved a pixel at most; otherwise it was a drag.
    const bool clicked = SquaredDistance(mouse.GetPoint(), *rightPress) <= 1;
    rightPress.reset();
    if (!rightOverBlocking)
        device.keys.OnKeyUp(Back);
    else if (clicked && menuKey != VirtualKey::None)
        PressMenuWithMouse(menuKey);
}

void MouseInput::PressMenuWithMouse(uint32_t menuKey) {
    device.keys.InjectKey(menuKey);
    device.prompts.FadeLabelPrompt(LabelRole::Menu);
}

bool MouseInput::IsDesktopPointerHeld() const {
    const bool control = KeyPoll::IsHeld(Key::LeftControl) || KeyPoll::IsHeld(Key::RightControl);
    return GameConfig::DesktopMode && (rightPress || (control && KeyBindings::ShiftKeysAsButtons()));
}

// The keys override the stick, and minus wins if both are held. An open host dialog switches off
// the keys but not the stick, whose values below 0.5 are ignored.
void MouseInput::UpdateZoomKeys() {
    float zoom = device.pad.PadAxis(StickAxis::RightY);
    if (HostDialog::GetOpenMode() == HostDialog::Closed) {
        if (KeyPoll::IsHeld(Key::Plus) || KeyPoll::IsHeld(Key::KeypadPlus)) zoom = -1;
        if (KeyPoll::IsHeld(Key::Minus) || KeyPoll::IsHeld(Key::KeypadMinus)) zoom = 1;
    }
    if (std::abs(zoom) < 0.5f) return;

    const FloatVector2 screen = Display::GetScreenSize().ToFloatVector2();
    const FloatVector2 centre = {screen.x / 2, screen.y / 2};
    const float spread = screen.x * 500 / 1920;
    const float change = screen.x * -20 * zoom / 1920;
    // The fingers start far apart when they are to close and nearer when they are to spread. On a
    // screen 1920 wide, minus starts them at 460 and 1460 and closes by 20 a call; plus starts
    // them at 960 and 1460. While a pinch is running, only the change counts.
    StepPinch(change, {centre.x - (change < 0 ? spread : 0), centre.y}, {centre.x + spread, centre.y});
}

void MouseInput::UpdateWheelPinch() {
    constexpr float PixelsPerTurn = 200, TurnsPerNotch = 0.2f;
    // Keys take the small turns of a touch pad by whole steps, but a map grows smoothly
    const bool isWhole = mouse.scrollY == std::trunc(mouse.scrollY);
    // A scroll of 0.5 gives 0.1 turns and so 20 pixels. Whole values, 0 among them, use the wheel
    // axis instead.
    const float turns = isWhole ? mouse.wheelAxis : mouse.scrollY * TurnsPerNotch;
    if (!wheelZooms || !device.IsNewPoll() || turns == 0) return;
    // A pinch begins with a press, which a button would take: so it begins at the upper edge, where games
    // have none. It counts only where both fingers come down on the region.
    const int32_t canvas = Display::GetCanvasWidth();
    const int32_t x = (Display::GetScreenSize().x - canvas) / 2 + canvas * 2 / 5;
    // Keeps the second finger on the canvas. One 640 wide has the first at 256 and a spread of
    // 383, so the second comes down at 639, its last pixel; from 836 on the full 500 fit.
    const int32_t spread = std::min(500, canvas * 3 / 5 - 1);
    const FloatVector2 first = {static_cast<float>(x), 1}, second = {static_cast<float>(x + spread), 1};
    StepPinch(turns * PixelsPerTurn, first, second);
}

void MouseInput::StepPinch(float change, FloatVector2 first, FloatVector2 second) {
    // Starts as a touch screen would report it: first one finger alone, then both. The first
    // step's change follows in the same call.
    if (!pinch.active) {
        pinch = {true, first, second};
        DispatchMouse(PointerSample::Press, first);
        DispatchPinch(PointerSample::TouchesAdded | PointerSample::FingerBit(0));
    }
    // Only the second finger moves, and only sideways. It stops at the first one, so the distance
    // never turns negative.
    pinch.second.x = std::max(pinch.second.x + change, pinch.first.x);
    pinch.lastStep = engine::Clock::SteadyNanoseconds();
    DispatchPinch(PointerSample::Drag);
}

// Wheel and keys send no release, so half a second without a step stands for lifting a finger.
// `UpdateMouse` calls this each time, whichever input began the pinch.
void MouseInput::EndPinchAfterPause() {
    constexpr int64_t Pause = 500'000'000;
    if (!pinch.active || engine::Clock::SteadyNanoseconds() - pinch.lastStep < Pause) return;
    pinch.active = false;
    DispatchPinch(PointerSample::TouchesRemoved | PointerSample::FingerBit(0));
}

// Both fingers go into every sample under fixed ids; only `kind` tells whether one was added,
// moved or removed.
void MouseInput::DispatchPinch(int32_t kind) {
    PointerSample sample;
    sample.kind = kind;
    sample.touches = {{.id = 0, .x = pinch.first.x, .y = pinch.first.y},
                      {.id = 1, .x = pinch.second.x, .y = pinch.second.y}};
    sample.mouse = true;
    device.DispatchPointerSample(sample);
}

}  // namespace vorel
