#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/Ref.h"

namespace vorel {

class MeshBatch;

/// Remembers which primitives went into a batch, so that they can be taken out again.
class GeometryLog {
public:
    explicit GeometryLog(MeshBatch& batch) : batch(&batch) {}

    /// They vanish with the next `MeshBatch::BuildWithRemovals`. False when the batch was emptied since.
    bool RemoveAll();
    /// Of two logs of one batch, either may be null. Appends the second to the first and returns that.
    static Ref<GeometryLog> Combine(const Ref<GeometryLog>& first, const Ref<GeometryLog>& second);

private:
    friend MeshBatch;

    MeshBatch* batch;                  // null: emptied since
    std::vector<uint32_t> primitives;  // by their place in the batch
};

}  // namespace vorel
