/*
 * Flags logged primitives for removal and joins logs; nothing is moved here, so the places held by
 * other logs stay valid.
 */
#include "library/graphics/GeometryLog.h"

#include "library/graphics/MeshBatch.h"

namespace vorel {

bool GeometryLog::RemoveAll() {
    if (!batch) return false;
    for (const uint32_t primitive : primitives) batch->primitives[primitive].isRemoved = true;
    // Or-ed in, so that an empty log doesn't cancel removals already pending.
    batch->removalsPending |= !primitives.empty();
    primitives.clear();
    return true;
}

Ref<GeometryLog> GeometryLog::Combine(const Ref<GeometryLog>& first, const Ref<GeometryLog>& second) {
    if (!first || !first->batch) return second;
    if (second && second->batch)
        first->primitives.insert(
            first->primitives.end(), second->primitives.begin(), second->primitives.end());
    return first;
}

}  // namespace vorel
