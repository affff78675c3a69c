#pragma once

#include <cstdint>
#include <optional>

#include "library/foundation/maths/Vectors.h"
#include "library/storage/files/InputRecording.h"

namespace vorel {

class DeviceCanvas;

/// The mouse: its left button is a finger, its right one goes back or opens the menu, and its wheel turns
/// pages or zooms.
class MouseInput {
public:
    explicit MouseInput(DeviceCanvas& device) : device(device) {}

    // For the device
    void ReadMouse();
    void UpdateMouse();
    void UpdateZoomKeys();
    void ForgetHoverPoint() { hoverPoint.reset(); }
    float GetWheelAxis() const { return mouse.wheelAxis; }
    bool IsWheelZooming() const { return wheelZooms; }  // then it stands for no keys
    /// How a button that is let go ends what it began.
    static int32_t GetReleaseKind();
    void DispatchMouse(int32_t kind, FloatVector2 point, bool byRightButton = false);

    // Nothing asks for these now

    /// The right button, or Control in its place.
    bool IsDesktopPointerHeld() const;
    /// Where the mouse rests, in pixels of the screen; nothing since the player last used keys, pad or
    /// fingers.
    std::optional<FloatVector2> GetHoverPoint() const { return hoverPoint; }
    /// For developers: with the next update the screens go on, and pictures of them are taken.
    void RequestResume() { resumeRequested = true; }

private:
    /// Two fingers that the wheel or the pad moves apart and together.
    struct Pinch {
        bool active = false;
        FloatVector2 first, second;
        int64_t lastStep = 0;  // in `Clock::SteadyNanoseconds`
    };

    bool DoesWheelZoom() const;
    void UpdateRecording();
    void TakePictures();
    void UpdateLeftButton(bool held, bool byRightButton);
    void UpdateRightButton(bool held, bool overBlocking);
    void PressMenuWithMouse(uint32_t menuKey);
    void UpdateWheelPinch();
    void StepPinch(float change, FloatVector2 first, FloatVector2 second);
    void EndPinchAfterPause();
    void DispatchPinch(int32_t kind);

    DeviceCanvas& device;
    RecordedFrame mouse;  // as it is in this update, or was in a recording
    std::optional<FloatVector2> hoverPoint;
    bool resumeRequested = false;
    bool wheelZooms = false;
    std::optional<FloatVector2> leftPress;   // where the mouse last was while its button is down
    std::optional<FloatVector2> rightPress;  // where it went down
    bool rightOverBlocking = false;
    Pinch pinch;  // by the wheel or the keys for zooming
};

}  // namespace vorel
