#pragma once

#include "library/foundation/maths/GridDirection.h"

namespace game {

/// Of a side, a facing or a rotation.
constexpr int Opposite(int direction) {
    return (direction + 2) % vorel::GridDirection::Count;
}

}  // namespace game
