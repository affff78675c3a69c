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

inline constexpr int32_t All[] = {Body, DoorsOpening, DoorsClosing, RoofGear, Lit, LitOpening, LitClosing};
}  // namespace CarPicture

}  // namespace game
