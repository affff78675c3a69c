#pragma once

#include "library/foundation/maths/GridDirection.h"

namespace game {

/// Of a side, a facing or a rotation.
constexpr int Opposite(int direction) {
    return (direction + 2) % vorel::GridDirection::Count;
}

constexpr bool IsAlongX(int direction) {
    return direction == vorel::GridDirection::Right || direction == vorel::GridDirection::Left;
}

/// From the viewer.
constexpr bool FacesAway(int rotation) {
    return rotation == vorel::GridDirection::Up || rotation == vorel::GridDirection::Left;
}

/// The rotation of stairs tells on which side their foot is, and which of their two ends this is.
namespace StairsRotation {
constexpr int OfLowerEnd(int footSide) {
    return 2 * footSide;
}
constexpr int OfUpperEnd(int footSide) {
    return 2 * footSide + 1;
}
constexpr int GetFootSide(int rotation) {
    return rotation / 2;
}
constexpr bool IsUpperEnd(int rotation) {
    return rotation % 2 == 1;
}
}  // namespace StairsRotation

}  // namespace game
