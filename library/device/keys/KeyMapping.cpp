#include <bit>

#include "engine/Input.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyBindings.h"

namespace vorel {
namespace {

using engine::Key;
using engine::Letter;

/// Which of the player's choices for the first two commands a key needs.
enum class Layout { Any, Letters, Shift, ShiftAndControl };

bool IsChosen(Layout layout) {
    if (layout == Layout::Any) return true;
    if (!KeyBindings::ShiftKeysAsButtons()) return layout == Layout::Letters;
    return layout == Layout::Shift ||
           (layout == Layout::ShiftAndControl && KeyBindings::ControlKeysAsButtons());
}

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

int32_t DeviceCanvas::KeyCodeToBit(int32_t keyCode) {
    constexpr int32_t Keypad0 = static_cast<int32_t>(Key::Keypad0);
    if (keyCode >= Keypad0 && keyCode < Keypad0 + 10) return keyCode - Keypad0;
    for (const auto& [key, virtualKey, layout] : Keys)
        if (static_cast<int32_t>(key) == keyCode && IsChosen(layout)) return std::countr_zero(virtualKey);
    return -1;
}

int32_t DeviceCanvas::PadIndexForKey(uint32_t key) {
    constexpr struct {
        uint32_t code;
        int32_t button;
    } Buttons[] = {
        {0x1001, 0},   {0x1002, 1},   {0x1004, 2},  {0x1008, 3},  {0x1010, 6},   {0x1020, 7},
        {0x1040, 8},   {0x1080, 9},   {0x1100, 10}, {0x1200, 11}, {0x10000, 12}, {0x20000, 13},
        {0x40000, 14}, {0x80000, 15}, {0x2001, 16}, {0x2004, 17}, {0x2002, 18},  {0x2008, 19},
        {0x2010, 20},  {0x2040, 21},  {0x2020, 22}, {0x2080, 23},
    };
    if (!(key & (VirtualKey::PadButton | VirtualKey::PadStick))) return -1;
    for (const auto& [code, button] : Buttons)
        if ((key & code) == code) return button;
    return -1;
}

}  // namespace vorel
