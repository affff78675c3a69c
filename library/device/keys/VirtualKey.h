#pragma once

#include <cstdint>

namespace vorel {

/// The keys of the device, each a bit of a word. What asks for keys takes several joined by |; any of them
/// will do. Stored and compared as numbers, hence no class.
namespace VirtualKey {

constexpr uint32_t Num0 = 0x1, Num1 = 0x2, Num2 = 0x4, Num3 = 0x8, Num4 = 0x10;
constexpr uint32_t Num5 = 0x20, Num6 = 0x40, Num7 = 0x80, Num8 = 0x100, Num9 = 0x200;
constexpr uint32_t Star = 0x400;
constexpr uint32_t Pound = 0x800;
constexpr uint32_t Left = 0x10000;
constexpr uint32_t Up = 0x20000;
constexpr uint32_t Right = 0x40000;
constexpr uint32_t Down = 0x80000;
constexpr uint32_t Confirm = 0x100000;
// One for each command label
constexpr uint32_t Soft1 = 0x200000;
constexpr uint32_t Soft2 = 0x400000;
constexpr uint32_t Soft3 = 0x800000;
constexpr uint32_t Soft4 = 0x1000000;
constexpr uint32_t Clear = 0x80000000;

/// No key: to press it does nothing. Test for it before asking whether it is pressed: as a code it names a
/// button of the pad.
constexpr uint32_t None = 0xFFFFFFFF;

/// Not a key: asks whether the player wanted to go back in the last frame.
constexpr uint32_t BackRequest = 0x8001;

// Buttons of the pad: codes with one of these two bits
constexpr uint32_t PadButton = 0x1000;
constexpr uint32_t PadStick = 0x2000;

}  // namespace VirtualKey
}  // namespace vorel
