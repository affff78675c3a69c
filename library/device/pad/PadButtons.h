#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "library/device/pad/PadButton.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

class DeviceCanvas;

/// The pad's buttons, by the numbers of `PadButton`; the directions of its sticks are buttons too.
class PadButtons {
public:
    explicit PadButtons(DeviceCanvas& device) : device(device) {}

    static constexpr int32_t PadButtonCount = 24;
    /// The button that a code of `VirtualKey::PadButton` or `PadStick` names, or -1.
    static int32_t PadIndexForKey(uint32_t key);

    // False while input is locked
    bool PadButtonClicked(int32_t button);   // let go in this frame
    bool PadButtonRepeated(int32_t button);  // as `DeviceKeys::KeyRepeated`
    bool PadButtonHeld(int32_t button);
    bool PadButtonHeldFor(int32_t button, int32_t frames);

    // Whatever is locked
    int32_t PadButtonHeldFrames(int32_t button) const;
    bool ReadPadButton(int32_t button) const;                  // now, not as last polled
    float PadAxis(int32_t axis, bool deadZone = false) const;  // about -1 to 1

    int32_t GetPadButtonKeyCode(int32_t button) const;                   // what it types; 0: nothing
    void SetPadRepeatDelay(int32_t frames) { padRepeatDelay = frames; }  // of keys too
    int32_t GetPadRepeatDelay() const { return padRepeatDelay; }
    int32_t GetConfirmPadButton() const { return confirmCancelSwapped ? PadButton::B : PadButton::A; }
    int32_t GetCancelPadButton() const { return confirmCancelSwapped ? PadButton::A : PadButton::B; }

    /// The left stick's direction and length; null when it is not pushed far enough.
    std::optional<FloatVector3> GetStickVector(bool applyThreshold = true) const;
    float GetStickThreshold() const { return stickThreshold; }

    // For the device
    void SamplePadButtons();  // as each poll does after `ClearPadEdges`
    void ClearPadEdges();     // no button is clicked or repeats
    void UpdatePadKeys();     // types what the buttons stand for
    void UpdateStick();
    void LetGoOfStick() { stick = {}; }

    // Nothing asks for these now

    bool PadAxisPositive(int32_t axis, bool deadZone = false);
    void SetPadInputBlocked(bool blocked) { padInputBlocked = blocked; }
    void SetPadButtonKeyCodes(int32_t left, int32_t right) { padKeyCodes = {left, right}; }
    bool IsConfirmCancelSwapped() const { return confirmCancelSwapped; }
    void SetConfirmCancelSwapped(bool swapped) { confirmCancelSwapped = swapped; }
    void SetStickThreshold(float threshold) { stickThreshold = threshold; }
    void ResetPadButtons();  // nor has any been held
    void ResetStick();       // and what counts as pushed

private:
    bool IsPadAnswering();

    static constexpr float UsualStickThreshold = 0.1f;

    DeviceCanvas& device;
    std::array<int32_t, PadButtonCount> padHeldFrames = {};
    std::array<bool, PadButtonCount> padFired = {}, padClicked = {};  // in this frame
    std::array<int32_t, 2> padKeyCodes = {256, 260};                  // of the triggers: digits 0 and 4
    int32_t padRepeatDelay = 10;
    bool padInputBlocked = false;
    bool confirmCancelSwapped = false;
    FloatVector3 stick;  // the left one; z: its length
    float stickThreshold = UsualStickThreshold;
};

}  // namespace vorel
