#pragma once

#include <cstdint>

namespace game {

/// The animations of `scenes`: the illustrations of announcements.
namespace ScenePicture {
enum : int32_t {
    Garlands = 0,  // time 0 the left, 1 the right
    ArrivalScene = 1,
    Curtain = 2,
    Confetti = 3,  // a track for each colour
    Showcase = 4,
    Office = 5,
    Bunting = 6,
    Forecourt = 7,
    Rostrum = 9,
    FestivalSign = 10,
    FestivalGround = 11,
};

inline constexpr int32_t All[] = {Garlands,
                                  ArrivalScene,
                                  Curtain,
                                  Confetti,
                                  Showcase,
                                  Office,
                                  Bunting,
                                  Forecourt,
                                  Rostrum,
                                  FestivalSign,
                                  FestivalGround};
}  // namespace ScenePicture

}  // namespace game
