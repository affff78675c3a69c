#pragma once

#include <cstdint>

namespace game {

/// The animations of `interface` that are fonts of digits: each glyph is a time of the one track.
namespace DigitFont {
enum : int32_t {
    StatusAmount = 6,
    StatusDate = 22,
    StatusTime = 23,
    Dark = 24,
    Normal = 26,
    DarkTooDear = 27,
    Bonus = 52,
    Small = 77,
    Stock = 78,
    Count = 99,
    OutOfStock = 111,
    TooDear = 112,
    StatusDebt = 121,
    StatusPassengers = 143,
};
}  // namespace DigitFont

}  // namespace game
