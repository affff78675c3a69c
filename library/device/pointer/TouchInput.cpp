/*
 * Turns the fingers that the engine reports into pointer samples for the device. The touches are
 * sorted by phase and then sent in a fixed order: press, added, drag, cancel, removed, release. A
 * suspension cancels what is down and keeps `HandleTouches` silent until `EndSuspension` is called
 * with no finger left. Touch markers are kept here as well, and they age by being drawn.
 */
#include "library/device/pointer/TouchInput.h"

#include "engine/window/Input.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/PointerSample.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"

namespace vorel {
namespace {

using Touches = std::vector<PointerTouch>;

PointerTouch ToPointerTouch(const engine::Touch& touch) {
    // A finger that lies still trembles by parts of a pixel.
    const bool moved = touch.dx * touch.dx + touch.dy * touch.dy >= 1;
    // A move by (0.6, 0.6) has the square 0.72, below 1, so at 0.02 seconds it shrinks to (0.012,
    // 0.012); (1, 0) passes whole.
    const float factor = moved ? 1 : touch.seconds;
    return {.id = touch.finger,
            .x = touch.x,
            .y = touch.y,
            .dx = touch.dx * factor,
            .dy = touch.dy * factor,
            .seconds = touch.seconds};
}

}  // namespace

int32_t TouchInput::GetTouchCount() const {
    return static_cast<int32_t>(KeyPoll::GetInput().GetTouches().size());
}

void TouchInput::HandleTouches() {
    constexpr int32_t FirstFrame = 11;  // of the host; before it the screens still settle
    constexpr size_t TouchesToCancel = 3;
    if (touchSuspended || (RunningProgram::HasHost() && RunningProgram::GetFrameCount() < FirstFrame)) return;

    const std::vector<engine::Touch>& touches = KeyPoll::GetInput().GetTouches();
    if (GameConfig::DevelopmentMode && touches.size() >= TouchesToCancel) {
        SuspendTouches();
        return;
    }

    Touches began, moved, ended, cancelled;
    for (const engine::Touch& touch : touches) {
        using Phase = engine::Touch::Phase;
        if (touch.phase == Phase::Began) began.push_back(ToPointerTouch(touch));
        if (touch.phase == Phase::Moved) moved.push_back(ToPointerTouch(touch));
        if (touch.phase == Phase::Ended) ended.push_back(ToPointerTouch(touch));
        if (touch.phase == Phase::Cancelled) cancelled.push_back(ToPointerTouch(touch));
    }

    // Only one finger at a time presses and releases, and none while another one drags.
    const auto dispatch = [this](int32_t kind, const Touches& changed) {
        if (!changed.empty()) device.DispatchPointerSample({.kind = kind, .touches = changed});
    };
    // `others` is a copy, because `ended[0]` is still needed for the release below. Without a drag
    // the first finger is dropped, since it has a press or release of its own. The finger bits
    // begin at 256 and leave the low byte as the kind: finger 1 added gives 5 | 512 = 517.
    const auto dispatchOthers = [&](int32_t kind, Touches others) {
        if (moved.empty() && !others.empty()) others.erase(others.begin());
        for (const PointerTouch& touch : others) kind |= PointerSample::FingerBit(touch.id);
        dispatch(kind, others);
    };
    if (!began.empty() && moved.empty()) {
        AddTouchMarker(began[0].x, began[0].y);
        dispatch(PointerSample::Press, {began[0]});
    }
    dispatchOthers(PointerSample::TouchesAdded, began);
    dispatch(PointerSample::Drag, moved);
    dispatch(PointerSample::Cancel, cancelled);
    dispatchOthers(PointerSample::TouchesRemoved, ended);
    if (!ended.empty() && moved.empty()) dispatch(PointerSample::Release, {ended[0]});
}

void TouchInput::SuspendTouches() {
    touchSuspended = true;
    CancelTouches();
}

void TouchInput::EndSuspension() {
    // Called while a finger is still down, this changes nothing, so it has to be called again
    // later.
    if (!HasTouches()) touchSuspended = false;
}

void TouchInput::CancelTouches() {
    PointerSample sample;
    sample.kind = PointerSample::Cancel;
    // Takes every touch into one sample, whatever its phase.
    for (const engine::Touch& touch : KeyPoll::GetInput().GetTouches())
        sample.touches.push_back(ToPointerTouch(touch));
    if (!sample.touches.empty()) device.DispatchPointerSample(sample);
}

void TouchInput::AddTouchMarker(float x, float y) {
    if (GameConfig::TouchMarkerFrames > 0) touchMarkers.push_back({x, y, 0});
}

void TouchInput::DrawTouchMarkers(Graphics2D& g) {
    const int32_t lifetime = GameConfig::TouchMarkerFrames / 2;
    // The markers age here, one step per call. With 20 configured frames the lifetime is 10: a
    // marker is drawn at ages 1 to 9 and removed at 10.
    std::erase_if(touchMarkers, [&](TouchMarker& marker) { return ++marker.age >= lifetime; });
    for (const TouchMarker& marker : touchMarkers)
        AnchoredImageDrawing::DrawTouchPulse(g, marker.x, marker.y, marker.age, lifetime);
}

}  // namespace vorel
