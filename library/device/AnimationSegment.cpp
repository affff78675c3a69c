/*
 * Places a segment's bounds for a mirrored or moved animation and unpacks its boxes from a part's
 * numbers.
 */
#include "library/device/AnimationSegment.h"

#include <string>

#include "library/foundation/Error.h"

namespace vorel {

IntRect AnimationSegment::GetBounds(bool mirroredX, bool mirroredY, int32_t dx, int32_t dy) const {
    IntRect shown = bounds;
    // Halving and doubling drops the odd unit: x 3 and width 5 give -3 - 4 = -7, not -8.
    if (mirroredX) shown.x = -shown.x - shown.width / 2 * 2;
    if (mirroredY) shown.y = -shown.y - shown.height / 2 * 2;
    shown.x += dx;
    shown.y += dy;
    return shown;
}

void AnimationSegment::SetBoxes(std::span<const int32_t> part, int32_t factor) {
    if (part.size() < 8)
        throw IndexError("animation segment: a part of " + std::to_string(part.size()) + " numbers");
    boxes.clear();
    const int32_t x = part[6], y = part[7];
    // Only a box with both sizes at 0 is skipped; one zero keeps it.
    for (const size_t size : {2, 4}) {
        const int32_t width = part[size], height = part[size + 1];
        if (width == 0 && height == 0) continue;
        boxes.insert(boxes.end(), {x, y * factor, x + width, (y + height) * factor});
    }
}

}  // namespace vorel
