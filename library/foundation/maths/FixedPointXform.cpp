/*
 * Builds a sprite's 2 by 3 fixed-point matrix from its scale, angle and position; the third entry
 * of each row is the translation.
 */
#include "library/foundation/maths/FixedPointXform.h"

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

std::array<int32_t, 6> FixedPointXform::Compute() const {
    const float cos = DegreeMath::Cos(angle), sin = DegreeMath::Sin(angle);
    const float xx = scaleX * cos, xy = scaleY * -sin, yx = scaleX * sin, yy = scaleY * cos;
    const auto fixed = [](float value) { return TruncateToInt(value * 4096); };
    // Uses the row without factorX and factorY, so these leave the position alone.
    const auto move = [&](float across, float down, int32_t to) {
        return fixed(across * offsetX + down * offsetY + across * pivotX + down * pivotY + to);
    };
    return {fixed(xx * factorX),
            fixed(xy * factorY),
            move(xx, xy, x),
            fixed(yx * factorX),
            fixed(yy * factorY),
            move(yx, yy, y)};
}

IntPair FixedPointXform::TransformOrigin() const {
    const std::array<int32_t, 6> matrix = Compute();
    // Division cuts towards zero: -6144 gives -1, not -2.
    return {matrix[2] / 4096, matrix[5] / 4096};
}

}  // namespace vorel
