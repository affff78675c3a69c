#pragma once

#include <cstdint>

namespace game {

/// The animations of `boot`.
namespace BootPicture {
enum : int32_t {
    Pattern = 0,
    Gauge = 2,  // track 0 trough, 1 fill
    Signal = 3,
    Words = 4,  // time 0 the logo, 1 an ornament
    Car = 5,
    Skyline = 7,
    Tree = 8,
    SignalBox = 9,
};

/// An image, not an animation: the railing, the bridge and the ground.
constexpr int32_t StripImage = 1;

inline constexpr int32_t All[] = {Pattern, Gauge, Signal, Words, Car, Skyline, Tree, SignalBox};
}  // namespace BootPicture

}  // namespace game
