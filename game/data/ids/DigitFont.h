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
    Date = 133,
    StatusPassengers = 143,
};

inline constexpr int32_t All[] = {StatusAmount,
                                  StatusDate,
                                  StatusTime,
                                  Dark,
                                  Normal,
                                  DarkTooDear,
                                  Bonus,
                                  Small,
                                  Stock,
                                  Count,
                                  OutOfStock,
                                  TooDear,
                                  StatusDebt,
                                  Date,
                                  StatusPassengers};
}  // namespace DigitFont

}  // namespace game
