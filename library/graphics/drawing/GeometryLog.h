#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/values/Ref.h"

namespace vorel {

class MeshBatch;

/// Remembers which primitives went into a batch, so that they can be taken out again.
class GeometryLog {
public:
    explicit GeometryLog(MeshBatch& batch) : batch(&batch) {}

    /// They vanish with the next `MeshBatch::BuildWithRemovals`. False when the batch was emptied since.
    bool RemoveAll();
    /// Also remembers what the other has remembered so far, in whatever batch.
    void Append(const GeometryLog& other);
    /// Either may be null. Appends the second to the first and returns that.
    static Ref<GeometryLog> Combine(const Ref<GeometryLog>& first, const Ref<GeometryLog>& second);
    /// Forgets them; they stay in the batch.
    void Clear();

private:
    friend MeshBatch;

    MeshBatch* batch;                        // null: emptied since
    std::vector<uint32_t> primitives;        // by their place in the batch
    std::vector<Ref<GeometryLog>> appended;  // copies, which their batches keep up to date
};

}  // namespace vorel
