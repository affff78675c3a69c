#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/graphics/animation/AnimationPart.h"

namespace vorel {

/// Neighbouring tracks of an animation that are drawn at one depth.
struct AnimationDepthGroup {
    int32_t GetLastTrack() const { return firstTrack + trackCount - 1; }
    /// The box when the animation is mirrored, then moved.
    IntRect GetBounds(Mirroring mirroring, int32_t dx, int32_t dy) const;
    /// Takes the one or two lines of an edge. Their heights are multiplied by the scale.
    void SetEdgePoints(const AnimationPart& edge, int32_t scale);

    int32_t depth = 0;
    int32_t anchorX = 0, anchorY = 0;  // the foot: where it stands on the ground
    int32_t scale = 1;                 // the depth is multiplied by it
    int32_t firstTrack = 0, trackCount = 0;
    bool usesDefaultDepth = false;
    IntRect box = IntRect::Null;           // around what can be seen
    std::vector<int32_t> edgePoints = {};  // from x, from y, to x, to y of each line
};

}  // namespace vorel
