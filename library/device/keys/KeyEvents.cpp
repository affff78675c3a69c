#include <limits>

#include "engine/Input.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/RunningProgram.h"

namespace vorel {

using engine::Key;

KeyHistory* DeviceCanvas::SetFocusedKeyHistory(KeyHistory* history) {
    return std::exchange(focusedHistory, history);
}

void DeviceCanvas::ForgetKeyHistory(const KeyHistory& history) {
    DeviceCanvas* device = GetInstance();
    if (!device) return;
    if (device->focusedHistory == &history) device->focusedHistory = nullptr;
    if (device->keyTaker == &history) device->keyTaker = nullptr;
}

KeyHistory& DeviceCanvas::FindFocusedKeyHistory() {
    KeyHistory* taker = &ownHistory;
    int32_t highest = std::numeric_limits<int32_t>::min();
    const ScreenStack* stack = ScreenStack::GetInstance();
    for (int32_t i = 0; stack && i < stack->GetCount(); ++i) {
        const auto [history, order] = stack->GetAt(i)->FindKeyTaker(i == stack->GetCount() - 1);
        if (!history || order < highest) continue;
        taker = history;
        highest = order;
    }
    return *taker;
}

void DeviceCanvas::UpdateKeyTaker() {
    KeyHistory& taker = FindFocusedKeyHistory();
    // The keys that it holds will be let go elsewhere.
    if (keyTaker && keyTaker != &taker) keyTaker->down = 0;
    keyTaker = &taker;
}

void DeviceCanvas::SetIgnoredKeys(uint32_t keys) {
    FindFocusedKeyHistory().down &= ~(keys & ~ignoredKeys);  // nobody would hear that they are let go
    ignoredKeys = keys;
}

/// 0: none, or an ignored one.
uint32_t DeviceCanvas::KeyForCode(int32_t keyCode) const {
    const int32_t bit = KeyCodeToBit(keyCode);
    return bit < 0 ? 0 : (1u << bit) & ~ignoredKeys;
}

void DeviceCanvas::OnKeyDown(int32_t keyCode, KeyHistory* history) {
    if (!history) history = &ownHistory;
    if (inputLayer) inputLayer->OnKeyCode(keyCode, true);
    if (const uint32_t key = KeyForCode(keyCode)) {
        history->down |= key;
        history->polledPending = injecting;
        if (inputLayer) inputLayer->OnKey(key);
    }

    const bool isMenu = keyCode == 'm';
    const bool isEscape = keyCode == static_cast<int32_t>(Key::Escape);
    if (isMenu || isEscape || keyCode == static_cast<int32_t>(Key::Backspace))
        RequestBack(isMenu ? LabelRole::Menu : LabelRole::Back, isEscape);
}

void DeviceCanvas::OnKeyUp(int32_t keyCode, KeyHistory* history) {
    const uint32_t key = KeyForCode(keyCode);
    if (!key) return;
    (history ? *history : ownHistory).down &= ~key;
    if (inputLayer) inputLayer->OnKeyUp(key);
}

void DeviceCanvas::RequestBack(LabelRole role, bool quit) {
    if (RunningProgram::IsExiting() || HostDialog::GetOpenMode() != HostDialog::Closed) return;

    FindFocusedKeyHistory().backPending = true;
    const uint32_t key = MatchLabels(role, CommandLabelCount);
    ScreenStack* stack = ScreenStack::GetInstance();
    if (key != VirtualKey::None)
        InjectKey(key);
    else if (stack && !IsInputLocked())
        stack->HandleBackKey(quit);
}

void DeviceCanvas::PressKeys(uint32_t keys, bool countsAsPress) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    history.pending |= keys;
    history.down |= keys;
    if (countsAsPress)
        history.suppressed &= ~keys;
    else
        history.suppressed |= keys;
    history.polledPending = injecting;
    if (inputLayer) inputLayer->OnKey(keys);
}

void DeviceCanvas::ReleaseKeys(uint32_t keys) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    history.down &= ~keys;
    history.polledPending = injecting;
    if (inputLayer) inputLayer->OnKeyUp(keys);
}

void DeviceCanvas::InjectKey(uint32_t keys) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    history.pending |= keys;
    history.polledPending = injecting;
    TapInLayer(keys);
}

void DeviceCanvas::InjectPressed(uint32_t keys) {
    if (keys == VirtualKey::None) return;
    KeyHistory& history = FindFocusedKeyHistory();
    history.pressed |= keys;
    history.polled = injecting;
    TapInLayer(keys);
}

void DeviceCanvas::TapInLayer(uint32_t keys) {
    if (!inputLayer) return;
    inputLayer->OnKey(keys);
    inputLayer->OnKeyUp(keys);
}

}  // namespace vorel
