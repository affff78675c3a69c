/*
 * Passes key presses on to a `KeyHistory` and to the device's `InputLayer`. Codes of the keyboard
 * become bits of the virtual keys first and go to the history that the caller names, or to the
 * device's own; keys pressed by the program go where `FindFocusedKeyHistory` points. Questions are
 * answered from `focusedHistory`, which may be another one. The keys for menu and back also go
 * through `RequestBack`, which presses a fitting command or else turns to the screens.
 */
#include <limits>

#include "engine/window/Input.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/RunningProgram.h"

namespace vorel {

using engine::Key;

KeyHistory* DeviceKeys::SetFocusedKeyHistory(KeyHistory* history) {
    return std::exchange(focusedHistory, history);
}

void DeviceKeys::ForgetKeyHistory(const KeyHistory& history) {
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (!device) return;
    DeviceKeys& keys = device->keys;
    // Both pointers must go, or a later question or `UpdateKeyTaker` would reach into a history
    // that has ended.
    if (keys.focusedHistory == &history) keys.focusedHistory = nullptr;
    if (keys.keyTaker == &history) keys.keyTaker = nullptr;
}

KeyHistory& DeviceKeys::FindFocusedKeyHistory() {
    KeyHistory* taker = &ownHistory;
    int32_t highest = std::numeric_limits<int32_t>::min();
    const ScreenStack* stack = ScreenStack::GetInstance();
    for (int32_t i = 0; stack && i < stack->GetCount(); ++i) {
        const auto [history, order] = stack->GetAt(i)->FindKeyTaker(i == stack->GetCount() - 1);
        // On equal order the later screen wins: with 5, 3 and 5 the third takes the keys. Without
        // any taker they go to the device's own history.
        if (!history || order < highest) continue;
        taker = history;
        highest = order;
    }
    return *taker;
}

void DeviceKeys::UpdateKeyTaker() {
    KeyHistory& taker = FindFocusedKeyHistory();
    // The keys that it holds will be let go elsewhere.
    if (keyTaker && keyTaker != &taker) keyTaker->down = 0;
    keyTaker = &taker;
}

void DeviceKeys::SetIgnoredKeys(uint32_t keys) {
    // Only keys that become ignored now are let go; those ignored before can be held by the
    // program alone. With 01 ignored and 11 asked for, just 10 is cleared.
    FindFocusedKeyHistory().down &= ~(keys & ~ignoredKeys);  // nobody would hear that they are let go
    ignoredKeys = keys;
}

/// 0: none, or an ignored one.
uint32_t DeviceKeys::KeyForCode(int32_t keyCode) const {
    const int32_t bit = KeyCodeToBit(keyCode);
    return bit < 0 ? 0 : (1u << bit) & ~ignoredKeys;
}

void DeviceKeys::OnKeyDown(int32_t keyCode, KeyHistory* history) {
    if (!history) history = &ownHistory;
    // The layer hears of the code even if it is no virtual key or an ignored one.
    if (InputLayer* const layer = device.GetInputLayer()) layer->OnKeyCode(keyCode, true);
    if (const uint32_t key = KeyForCode(keyCode)) {
        history->down |= key;
        history->polledPending = injecting;
        if (InputLayer* const layer = device.GetInputLayer()) layer->OnKey(key);
    }

    const bool isMenu = keyCode == 'm';
    const bool isEscape = keyCode == static_cast<int32_t>(Key::Escape);
    if (isMenu || isEscape || keyCode == static_cast<int32_t>(Key::Backspace))
        RequestBack(isMenu ? LabelRole::Menu : LabelRole::Back, isEscape);
}

void DeviceKeys::OnKeyUp(int32_t keyCode, KeyHistory* history) {
    const uint32_t key = KeyForCode(keyCode);
    if (!key) return;
    (history ? *history : ownHistory).down &= ~key;
    if (InputLayer* const layer = device.GetInputLayer()) layer->OnKeyUp(key);
}

void DeviceKeys::RequestBack(LabelRole role, bool quit) {
    if (RunningProgram::IsExiting() || HostDialog::GetOpenMode() != HostDialog::Closed) return;

    FindFocusedKeyHistory().backPending = true;
    // All four labels count here, not only the two of `FindLabelKey`. With "Back" on the third
    // command alone, that command's key is pressed and the stack is not asked.
    const uint32_t key = device.labels.MatchLabels(role, CommandLabels::CommandLabelCount);
    ScreenStack* stack = ScreenStack::GetInstance();
    if (key != VirtualKey::None)
        InjectKey(key);
    else if (stack && !device.inputLock.IsInputLocked())
        stack->HandleBackKey(quit);
}

void DeviceKeys::PressKeys(uint32_t keys, bool countsAsPress) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    history.pending |= keys;
    history.down |= keys;
    if (countsAsPress)
        history.suppressed &= ~keys;
    else
        history.suppressed |= keys;
    history.polledPending = injecting;
    if (InputLayer* const layer = device.GetInputLayer()) layer->OnKey(keys);
}

void DeviceKeys::ReleaseKeys(uint32_t keys) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    // `pending` stays as it is, so a press that waits for the next frame is not withdrawn.
    history.down &= ~keys;
    history.polledPending = injecting;
    if (InputLayer* const layer = device.GetInputLayer()) layer->OnKeyUp(keys);
}

void DeviceKeys::InjectKey(uint32_t keys) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    history.pending |= keys;
    history.polledPending = injecting;
    TapInLayer(keys);
}

void DeviceKeys::InjectPressed(uint32_t keys) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    // This writes the fields of the present frame, where `InjectKey` writes the pending ones.
    history.pressed |= keys;
    history.polled = injecting;
    TapInLayer(keys);
}

void DeviceKeys::TapInLayer(uint32_t keys) {
    InputLayer* const layer = device.GetInputLayer();
    if (!layer) return;
    // Down and up follow at once, since no later call would let an injected key go.
    layer->OnKey(keys);
    layer->OnKeyUp(keys);
}

}  // namespace vorel
