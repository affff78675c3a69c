#pragma once

#include <cstdint>

#include "library/device/keys/KeyHistory.h"
#include "library/device/keys/VirtualKey.h"

namespace vorel {

class DeviceCanvas;
enum class LabelRole;

/// The keys of the device, whatever presses them: keyboard, pad, wheel, pointer or program.
class DeviceKeys {
public:
    explicit DeviceKeys(DeviceCanvas& device) : device(device) {}

    // For whoever has the key focus: `VirtualKey`s joined by |, or one button of the pad. All answer false
    // while input is locked.
    bool KeyPressed(uint32_t keys);  // takes the press away; a button of the pad counts when it is let go
    bool KeyHeld(uint32_t keys);
    /// True on the press, and again in each frame once the key was held for so many (-1: the usual delay).
    bool KeyRepeated(uint32_t keys, int32_t delay = -1);
    uint32_t GetKeyStateFlags() { return GetKeyHistory().GetKeyStateFlags(); }
    void SetDoubleTapWindow(int32_t frames) { doubleTapWindow = frames; }

    // Pressed by the program. `VirtualKey::None` does nothing.
    void InjectKey(uint32_t keys);  // for one frame, the next
    /// Until `ReleaseKeys`. Without `countsAsPress` they are held, but nobody sees them pressed.
    void PressKeys(uint32_t keys, bool countsAsPress = true);
    void ReleaseKeys(uint32_t keys);

    // The keyboard, by the key codes of the engine
    /// The number of the bit in the virtual keys, by the player's choice of command keys; -1: none.
    static int32_t KeyCodeToBit(int32_t keyCode);
    // As if the player had done it. Without a history: the device's own.
    void OnKeyDown(int32_t keyCode, KeyHistory* history = nullptr);
    void OnKeyUp(int32_t keyCode, KeyHistory* history = nullptr);
    // What comes in between has the device's own look at keys and pad as its source
    void BeginInjecting() { injecting = true; }
    void EndInjecting() { injecting = false; }

    // Key focus
    KeyHistory& GetKeyHistory() { return focusedHistory ? *focusedHistory : ownHistory; }
    /// Where keys go: to the node that takes them, else to the device's own.
    KeyHistory& FindFocusedKeyHistory();
    /// From now on the questions go to this history; null: to the device's own. Returns the one before.
    KeyHistory* SetFocusedKeyHistory(KeyHistory* history);
    static void ForgetKeyHistory(const KeyHistory& history);  // called by each at its end
    void UpdateKeyTaker();                                    // once a frame, before keys are reported

    // Nothing asks for these now

    // For whoever has the key focus
    bool KeyPressedPeek(uint32_t keys);
    bool KeyDoubleTapped(uint32_t keys, int32_t window = -1);  // frames between the taps; -1: as usual
    uint32_t GetHeldKeys() { return GetKeyHistory().GetHeldKeys(); }
    bool GetLastKeySource() { return GetKeyHistory().GetLastKeySource(); }
    int32_t GetDoubleTapWindow() const { return doubleTapWindow; }

    // Pressed by the program
    void InjectPressed(uint32_t keys);  // at once, until the next frame

    void SetIgnoredKeys(uint32_t keys);  // only the program can press these

private:
    bool IsAnswering(uint32_t keys);
    uint32_t KeyForCode(int32_t keyCode) const;
    void RequestBack(LabelRole role, bool quit);
    void TapInLayer(uint32_t keys);

    DeviceCanvas& device;
    KeyHistory ownHistory;
    KeyHistory* focusedHistory = nullptr;  // null: the device's own
    KeyHistory* keyTaker = nullptr;        // where the keys of the last frame went
    uint32_t ignoredKeys = 0;
    bool injecting = false;
    int32_t doubleTapWindow = 4;
};

}  // namespace vorel
