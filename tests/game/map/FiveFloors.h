#pragma once

#include "tests/game/map/FreeLand.h"

namespace game {

/// The station of Upper Footnote without its town. Its areas cover the columns 33 to 44, and the rows 8 to
/// 11, 13 to 16 and 18 to 21.
struct FiveFloors : FreeLand {
    static constexpr int Stage = FiveFloorStage;
    static constexpr int Ground = 2;

    FiveFloors() : FreeLand(Stage, Town::LeftOut) {}
};

}  // namespace game
