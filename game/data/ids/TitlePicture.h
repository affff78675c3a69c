#pragma once

#include <cstdint>

namespace game {

/// The animations of `title`.
namespace TitlePicture {
enum : int32_t {
    Scene = 0,
    MenuPlate = 1,
    Heading = 2,
    Light = 3,
    Platform = 4,
    Car = 5,  // time 0 any, 1 the first of a train
};
}  // namespace TitlePicture

}  // namespace game
