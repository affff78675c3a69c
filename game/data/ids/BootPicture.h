#pragma once

#include <cstdint>

namespace game {

/// The animations of `boot`.
namespace BootPicture {
enum : int32_t {
    Sky = 0,
    Gauge = 2,  // track 0 trough, 1 fill
    Biplane = 3,
    Words = 4,  // time 0 the logo, 1 an ornament
    Car = 5,    // time 0 any, 1 the first of a train
    Skyline = 7,
    Tree = 8,
    Windmill = 9,
};

/// Images, not animations. The strip has the railing, the viaduct and the land.
constexpr int32_t SkyImage = 0, StripImage = 1;
}  // namespace BootPicture

}  // namespace game
