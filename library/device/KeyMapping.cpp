/*
 * Translates keyboard codes into the library's virtual key bits, and virtual pad keys into button
 * numbers. Both lookups are fixed tables, with 0 and -1 for no match.
 */
#include <utility>

#include "engine/Input.h"
#include "library/device/DeviceCanvas.h"
#include "library/host/AppHost.h"

namespace vorel {

uint32_t DeviceCanvas::KeyForCode(int32_t keyCode) {
    using engine::Key;
    constexpr std::pair<Key, uint32_t> Keys[] = {
        {Key::KeypadMultiply, VirtualKey::Star},
        {Key::KeypadDivide, VirtualKey::Pound},
        {Key::Left, VirtualKey::Left},
        {Key::Up, VirtualKey::Up},
        {Key::Right, VirtualKey::Right},
        {Key::Down, VirtualKey::Down},
        {Key::KeypadEnter, VirtualKey::Confirm},
        {Key::LeftShift, VirtualKey::Soft1},
        {Key::RightShift, VirtualKey::Soft2},
        {Key::F11, VirtualKey::Soft3},
        {Key::F12, VirtualKey::Soft4},
        {Key::Backspace, VirtualKey::Clear},
    };
    constexpr int32_t Keypad0 = static_cast<int32_t>(Key::Keypad0);
    // Digits are shifted up from Num0, so keypad 3 gives Num0 << 3.
    if (keyCode >= Keypad0 && keyCode < Keypad0 + 10) return VirtualKey::Num0 << (keyCode - Keypad0);

    const Key pressed = static_cast<Key>(keyCode);
    const bool isShift = pressed == Key::LeftShift || pressed == Key::RightShift;
    // The shift keys are in the table, but they must be turned away here while they do not serve
    // as buttons.
    if (isShift && !AppHost::ShiftKeysAsButtons()) return 0;
    for (const auto& [key, virtualKey] : Keys)
        if (key == pressed) return virtualKey;
    return 0;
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
    // All bits of a code must be present, since codes share their higher bits. 0x1004 has 0x1000
    // in common with 0x1001, but matches only at its own entry and gives 2. If a key holds several
    // buttons, the first in the table wins.
    for (const auto& [code, button] : Buttons)
        if ((key & code) == code) return button;
    return -1;
}

}  // namespace vorel
