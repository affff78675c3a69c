#pragma once

#include <vector>

#include "tools/painter/Studio.h"

namespace painter {

/// The cab at the far end, none, and at the near end.
constexpr int CarFrames = 3;
constexpr Box CarCell{-94, -99, 128, 120};

/// Image 0 holds the bodies and the doors, image 1, if anything shines, the lights. The tracks of its
/// `picture` are the frames, and their parts mark the doors.
Commission CommissionCar(const ModelOrder& order);

/// The animations of the pack `trains`, which the game calls `CarPicture`.
std::vector<Flipbook> MakeCarAnimations();

}  // namespace painter
