/*
 * Mirrors animation parts and their boxes around the origin.
 */
#include "library/graphics/animation/AnimationPart.h"

namespace vorel {

IntRect Mirroring::Apply(const IntRect& box) const {
    IntRect result = box;
    // The width is rounded down to an even number: x = 3 with width 5 becomes -7, and mirroring
    // again gives 3.
    if (x) result.x = -box.x - box.width / 2 * 2;
    if (y) result.y = -box.y - box.height / 2 * 2;
    return result;
}

AnimationPart AnimationPart::Mirrored(Mirroring mirroring) const {
    AnimationPart part = *this;
    part.flipX = flipX != mirroring.x;
    part.flipY = flipY != mirroring.y;
    if (kind != Edge) {
        const IntRect box = mirroring.Apply(GetBox());
        part.x = box.x;
        part.y = box.y;
        return part;
    }
    // An edge holds offsets in its source and size, so these change sign along with the position;
    // for other kinds they stay as they are.
    if (mirroring.x) {
        part.x = -x;
        part.sourceX = -sourceX;
        part.width = -width;
    }
    if (mirroring.y) {
        part.y = -y;
        part.sourceY = -sourceY;
        part.height = -height;
    }
    return part;
}

}  // namespace vorel
