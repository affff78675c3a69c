#pragma once

#include <vector>

#include "tools/painter/Studio.h"

namespace painter {

/// The cab at the far end, none, and at the near end.
constexpr int CarFrames = 3;
constexpr Box CarCell{-94, -99, 128, 120};

/// The entries of the pack `trains`. Doors and their lights have one for each frame.
namespace CarAnimation {
enum {
    Body = 0,
    DoorsOpening = 3,
    DoorsClosing = 6,
    RoofGear = 9,
    Lit = 11,
    LitOpening = 12,
    LitClosing = 15,
    Count = 18
};
}

/// Image 0 holds the bodies and the doors, image 1, if anything shines, the lights. The tracks of its
/// `picture` are the frames, and their parts mark the doors.
Commission CommissionCar(const ModelOrder& order);

/// The animations of the pack `trains`, by their numbers.
std::vector<Flipbook> MakeCarAnimations();

}  // namespace painter
