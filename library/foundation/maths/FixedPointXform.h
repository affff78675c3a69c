#pragma once

#include <array>
#include <cstdint>

#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// Where a sprite stands: scaled, turned by an angle in degrees, and moved. Its own origin lands at (x, y),
/// away from there by the turned and scaled pivot and offset.
struct FixedPointXform {
    int32_t x = 0, y = 0;
    float scaleX = 1, scaleY = 1;
    float angle = 0;
    int32_t pivotX = 0, pivotY = 0;
    int32_t offsetX = 0, offsetY = 0;
    float factorX = 1, factorY = 1;  // scale the sprite, but not its distance from (x, y)

    /// Two rows of three, in which 4096 is 1.
    std::array<int32_t, 6> Compute() const;
    /// Where the sprite's origin lands, in whole pixels.
    IntPair TransformOrigin() const;
};

}  // namespace vorel
