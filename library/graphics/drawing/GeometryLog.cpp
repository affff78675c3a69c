/*
 * Marks remembered primitives as removed in their batch, and merges logs. Copies taken from
 * another log are registered with its batch.
 */
#include "library/graphics/drawing/GeometryLog.h"

#include "library/graphics/drawing/MeshBatch.h"

namespace vorel {

bool GeometryLog::RemoveAll() {
    bool isAnyLeft = false;
    // `|=` always runs the call; `||` would skip the remaining logs after the first success.
    for (const Ref<GeometryLog>& log : appended) isAnyLeft |= log->RemoveAll();
    if (!batch) return isAnyLeft;

    for (const uint32_t primitive : primitives) batch->primitives[primitive].isRemoved = true;
    batch->removalsPending |= !primitives.empty();
    primitives.clear();
    return true;
}

void GeometryLog::Append(const GeometryLog& other) {
    // Appending a log to itself would grow the list while it is being walked.
    if (&other == this) return;
    for (const Ref<GeometryLog>& log : other.appended) Append(*log);
    if (!other.batch) return;

    const auto copy = MakeRef<GeometryLog>(*other.batch);
    copy->primitives = other.primitives;
    other.batch->logs.push_back(copy);
    appended.push_back(copy);
}

Ref<GeometryLog> GeometryLog::Combine(const Ref<GeometryLog>& first, const Ref<GeometryLog>& second) {
    if (!first) return second;
    if (second) first->Append(*second);
    return first;
}

void GeometryLog::Clear() {
    batch = nullptr;
    primitives.clear();
    appended.clear();
}

}  // namespace vorel
