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
    FestivalBeds = 12,
    FestivalTrack = 13,  // and the hour at which the train comes in
    FestivalTrain = 14,  // its nose is the origin
    FestivalGuests = 15,
    TheatreCurtain = 16,  // time 0 the left, 1 the right
    TheatreValance = 17,
    TheatreBoards = 18,
    OfficeNight = 19,  // what is seen through the window
};
}  // namespace ScenePicture

}  // namespace game
