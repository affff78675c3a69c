#pragma once

#include <cstdint>

namespace game {

/// The animations of `hub`, for the online screens.
namespace HubPicture {
enum : int32_t {
    CardCrest = 0,
    CardFigure = 1,  // time 0 and 1 facing left, 2 right
    Pointer = 2,
    Postcard = 3,
    Glint = 4,
    Scene = 5,
    Courier = 7,
    LeftGreeter = 8,
    RightGreeter = 9,
    LeftCheerer = 10,
    RightCheerer = 11,
    Token = 16,
    Digits = 17,  // time: the digit
    Gained = 18,
};
}  // namespace HubPicture

}  // namespace game
