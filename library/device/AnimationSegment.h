#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "library/foundation/Rect.h"

namespace vorel {

/// A run of an animation's tracks that are drawn at one depth.
struct AnimationSegment {
    int32_t depth = 0;
    int32_t anchorX = 0, anchorY = 0;  // the middle of its foot
    int32_t scale = 1;                 // the depth is multiplied by it
    int32_t firstTrack = 0, trackCount = 0;
    bool usesDefaultDepth = false;
    IntRect bounds;              // in the animation's own coordinates
    std::vector<int32_t> boxes;  // none, one or two, each as left, top, right, bottom

    int32_t GetLastTrack() const { return firstTrack + trackCount - 1; }

    /// The bounds as an animation shows them that is mirrored around its own origin, then moved.
    IntRect GetBounds(bool mirroredX, bool mirroredY, int32_t dx, int32_t dy) const;

    /// Takes the boxes from the eight numbers of a part: the sizes of both stand in 2 to 5, the corner that
    /// they share in 6 and 7. A box without a size is left out. Heights are multiplied by the factor.
    void SetBoxes(std::span<const int32_t> part, int32_t factor);
};

}  // namespace vorel
