#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Rect.h"
#include "library/graphics/animation/AnimationPart.h"

/// Writes what `vorel::KeyframeData` reads.
struct AnimationWriter {
    vorel::Bytes ToBytes() const;

    int32_t period = 1;                                     // frames of one cycle
    std::vector<std::vector<vorel::AnimationPart>> tracks;  // keyframes in the order of their times
    std::vector<vorel::IntRect> frameBounds;                // one for each frame; none: around the parts
};
