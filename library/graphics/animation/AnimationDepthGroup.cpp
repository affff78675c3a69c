/*
 * Works out where a depth group lies once mirrored and moved, and turns an edge part into the end
 * points of its lines.
 */
#include "library/graphics/animation/AnimationDepthGroup.h"

namespace vorel {

IntRect AnimationDepthGroup::GetBounds(Mirroring mirroring, int32_t dx, int32_t dy) const {
    IntRect bounds = mirroring.Apply(box);
    bounds.x += dx;
    bounds.y += dy;
    return bounds;
}

void AnimationDepthGroup::SetEdgePoints(const AnimationPart& edge, int32_t newScale) {
    edgePoints.clear();
    // An edge keeps one line in its source corner and one in its size; a line of 0, 0 is left out.
    // From (10, 4) by (6, 2) at scale 3 gives 10, 12, 16, 18.
    for (const IntPair line : {IntPair{edge.sourceX, edge.sourceY}, IntPair{edge.width, edge.height}})
        if (line.x != 0 || line.y != 0)
            edgePoints.insert(edgePoints.end(),
                              {edge.x, edge.y * newScale, edge.x + line.x, (edge.y + line.y) * newScale});
}

}  // namespace vorel
