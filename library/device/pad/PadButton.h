#pragma once

#include <cstdint>

namespace vorel {

/// For `PadButtons::PadButtonClicked` and its kin. X and Y are also the keys of these letters.
namespace PadButton {
enum : int32_t {
    A = 0,
    B = 1,
    X = 2,
    Y = 3,
    LeftBumper = 6,
    RightBumper = 7,
    LeftTrigger = 8,
    RightTrigger = 9,
    Menu = 10,
    View = 11,
    Left = 12,
    Up = 13,
    Right = 14,
    Down = 15,

    // The sticks
    LeftStickLeft = 16,
    LeftStickUp = 17,
    LeftStickRight = 18,
    LeftStickDown = 19,
    RightStickLeft = 20,
    RightStickUp = 21,
    RightStickRight = 22,
    RightStickDown = 23,
};
}  // namespace PadButton

/// For `PadButtons::PadAxis`; positive to the right and down.
namespace StickAxis {
enum : int32_t {
    LeftX = PadButton::LeftStickLeft,
    LeftY = PadButton::LeftStickUp,
    RightX = PadButton::RightStickLeft,
    RightY = PadButton::RightStickUp,
};
}  // namespace StickAxis

}  // namespace vorel
