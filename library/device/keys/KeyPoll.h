#pragma once

#include <cstdint>

#include "engine/window/Input.h"

namespace vorel {

/// The keyboard and the wheel as they stand in this frame, by the key codes of the engine. Lower than the
/// device: no lock and no key focus changes what it answers.
class KeyPoll {
public:
    /// Once a frame, before the device and the screens.
    static void Poll();
    static int32_t GetPollCount() { return pollCount; }

    // A key that was let go at once is held for one frame all the same
    static bool IsHeld(int32_t keyCode);
    static bool IsHeld(engine::Key key) { return IsHeld(static_cast<int32_t>(key)); }
    static bool WentDown(int32_t keyCode);
    static bool WentDown(engine::Key key) { return WentDown(static_cast<int32_t>(key)); }
    static bool WentUp(int32_t keyCode);
    static bool WentUp(engine::Key key) { return WentUp(static_cast<int32_t>(key)); }

    static bool IsAnyKeyDown() { return anyKeyDown; }          // or a button of the mouse
    static bool IsSampledKeyDown() { return sampledKeyDown; }  // of the keyboard
    static bool IsPadButtonDown() { return padButtonDown; }

    /// How far the wheel was turned, away from the player positive: 0.2 for a notch, 0.3 with Control.
    static float GetWheel() { return wheel; }
    /// Whether it turned without Control, in this frame or the last.
    static bool IsWheelStepWithoutControl() { return plainWheelPolls > 0; }

    /// All that the player does; nothing where there is no window.
    static const engine::Input& GetInput();

    // Nothing asks for these now

    // Other answers than the player's, until the next poll
    static void SetAnyKeyDown(bool down) { anyKeyDown = down; }
    static void SetSampledKeyDown(bool down) { sampledKeyDown = down; }
    static void SetPadButtonDown(bool down) { padButtonDown = down; }
    static void SetWheelStepWithoutControl(bool on) { plainWheelPolls = on; }

private:
    static inline int32_t pollCount = 0;
    static inline bool anyKeyDown = false;
    static inline bool sampledKeyDown = false;
    static inline bool padButtonDown = false;
    static inline float wheel = 0;
    static inline int32_t plainWheelPolls = 0;
};

}  // namespace vorel
