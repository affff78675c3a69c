#pragma once

#include <cstdint>

namespace game {

/// The animations of `trains`, which all car types share.
namespace CarPicture {
enum : int32_t {
    Body = 0,          // time: the car's frame
    DoorsOpening = 3,  // + the frame
    DoorsClosing = 6,  // + the frame
    RoofGear = 9,      // track 1; time: the frame
    Lit = 11,          // time: the frame
    LitOpening = 12,   // + the frame
    LitClosing = 15,   // + the frame
};
}  // namespace CarPicture

}  // namespace game
