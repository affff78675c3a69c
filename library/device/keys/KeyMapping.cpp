/*
 * Translates codes between the three ways of naming a key: engine key codes, bits of the device's
 * key word and button numbers of the pad. The keyboard side depends on the player's current layout
 * settings, so the same key can give another bit after these change. Both lookups walk a table
 * from the top and answer -1 where nothing fits.
 */
#include <bit>

#include "engine/window/Input.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyBindings.h"

namespace vorel {
namespace {

using engine::Key;
using engine::Letter;

/// Which of the player's choices for the first two commands a key needs.
enum class Layout { Any, Letters, Shift, ShiftAndControl };

// Without the Shift setting the letters are in use, and the Control setting alone changes nothing:
// the Control keys need both.
bool IsChosen(Layout layout) {
    if (layout == Layout::Any) return true;
    if (!KeyBindings::ShiftKeysAsButtons()) return layout == Layout::Letters;
    return layout == Layout::Shift ||
           (layout == Layout::ShiftAndControl && KeyBindings::ControlKeysAsButtons());
}

// Z has two rows, but their layouts exclude each other, so one of them at most is in use at a
// time.
constexpr struct {
    Key key;
    uint32_t virtualKey;
    Layout layout = Layout::Any;
} Keys[] = {
    {Key::Asterisk, VirtualKey::Star},
    {Key::KeypadMultiply, VirtualKey::Star},
    {Key::Hash, VirtualKey::Pound},
    {Key::KeypadDivide, VirtualKey::Pound},
    {Key::Left, VirtualKey::Left},
    {Key::Up, VirtualKey::Up},
    {Key::Right, VirtualKey::Right},
    {Key::Down, VirtualKey::Down},
    {Key::Return, VirtualKey::Confirm},
    {Key::Space, VirtualKey::Confirm},
    {Key::KeypadEnter, VirtualKey::Confirm},
    {Letter('z'), VirtualKey::Confirm, Layout::Shift},
    {Letter('z'), VirtualKey::Soft1, Layout::Letters},
    {Key::LeftShift, VirtualKey::Soft1, Layout::Shift},
    {Key::LeftControl, VirtualKey::Soft1, Layout::ShiftAndControl},
    {Letter('x'), VirtualKey::Soft2, Layout::Letters},
    {Key::RightShift, VirtualKey::Soft2, Layout::Shift},
    {Key::RightControl, VirtualKey::Soft2, Layout::ShiftAndControl},
    {Letter('q'), VirtualKey::Soft3},
    {Key::F11, VirtualKey::Soft3},
    {Letter('e'), VirtualKey::Soft4},
    {Key::F12, VirtualKey::Soft4},
    {Key::Backspace, VirtualKey::Clear},
};

}  // namespace

// Gives the number of the bit, not the bit itself: Return stands for 0x100000 and gives 20. The
// keypad digits need no rows, since `Num0` to `Num9` are bits 0 to 9 in order.
int32_t DeviceKeys::KeyCodeToBit(int32_t keyCode) {
    constexpr int32_t Keypad0 = static_cast<int32_t>(Key::Keypad0);
    if (keyCode >= Keypad0 && keyCode < Keypad0 + 10) return keyCode - Keypad0;
    for (const auto& [key, virtualKey, layout] : Keys)
        if (static_cast<int32_t>(key) == keyCode && IsChosen(layout)) return std::countr_zero(virtualKey);
    return -1;
}

int32_t PadButtons::PadIndexForKey(uint32_t key) {
    constexpr struct {
        uint32_t code;
        int32_t button;
    } Buttons[] = {
        {0x1001, PadButton::A},
        {0x1002, PadButton::B},
        {0x1004, PadButton::X},
        {0x1008, PadButton::Y},
        {0x1010, PadButton::LeftBumper},
        {0x1020, PadButton::RightBumper},
        {0x1040, PadButton::LeftTrigger},
        {0x1080, PadButton::RightTrigger},
        {0x1100, PadButton::Menu},
        {0x1200, PadButton::View},
        {0x10000, PadButton::Left},
        {0x20000, PadButton::Up},
        {0x40000, PadButton::Right},
        {0x80000, PadButton::Down},
        {0x2001, PadButton::LeftStickLeft},
        {0x2004, PadButton::LeftStickUp},
        {0x2002, PadButton::LeftStickRight},
        {0x2008, PadButton::LeftStickDown},
        {0x2010, PadButton::RightStickLeft},
        {0x2040, PadButton::RightStickUp},
        {0x2020, PadButton::RightStickRight},
        {0x2080, PadButton::RightStickDown},
    };
    // Plain arrow keys share their bits with the pad's direction codes. Without this test
    // `VirtualKey::Left` would be taken for the pad's left button.
    if (!(key & (VirtualKey::PadButton | VirtualKey::PadStick))) return -1;
    // All bits of a row must be in the key. Where several codes are joined, the topmost row that
    // fits wins.
    for (const auto& [code, button] : Buttons)
        if ((key & code) == code) return button;
    return -1;
}

}  // namespace vorel
