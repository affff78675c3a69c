/*
 * Stores primitives as ranges in shared arrays of vertices, indices and letters, and draws them
 * later in sorted order. Adding only appends; Build then fills a list of primitive numbers, and
 * drawing walks through that list, so it must be built again after each change. Several batches
 * are drawn by merging their sorted lists, always taking the farthest primitive that is next in
 * one of them. Logs remember primitives by number, which is why compacting has to renumber them
 * too.
 */
#include "library/graphics/drawing/MeshBatch.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/graphics/drawing/ProfileSampler.h"

namespace vorel {

MeshBatch::~MeshBatch() {
    Clear();
}

void MeshBatch::Reset() {
    Clear();
    distance = frontDistance = FarthestDistance;
    depthGroup = 0;
}

// Logs are shared and may outlive the batch, so each is cut loose before it is forgotten. The
// vectors keep their memory for the next filling, and the current depth stays as it is.
void MeshBatch::Clear() {
    primitives.clear();
    vertices.clear();
    indices.clear();
    labels.clear();
    letters.clear();
    order.clear();
    for (const Ref<GeometryLog>& log : logs) log->batch = nullptr;
    logs.clear();
    currentLog = nullptr;
    removalsPending = false;
}

void MeshBatch::ReleaseAll() {
    Clear();
    moved.clear();
    const auto release = [](auto&... lists) { (lists.shrink_to_fit(), ...); };
    release(primitives, vertices, indices, labels, letters, order, moved);
}

void MeshBatch::SetDepth(int32_t depth, bool withOffset) {
    // Notes the distance that is being left, so that `ResumeFromFront` can return to the nearest
    // one. Depth 100 becomes distance 750000 - 100 = 749900, or with offset 750000 - (100 -
    // 750000) = 1499900, which is farther away.
    frontDistance = std::min(frontDistance, distance);
    distance = MaxDepth - (withOffset ? depth + DepthOffset : depth);
}

void MeshBatch::ResumeFromFront() {
    distance = std::min(distance, frontDistance);
}

// The number is logged before the primitive is appended, when the size is still its future place.
// The returned reference holds only until the next primitive is added.
MeshBatch::Primitive& MeshBatch::AddPrimitive(const Ref<MaterialEntry>& material) {
    if (currentLog) currentLog->primitives.push_back(static_cast<uint32_t>(primitives.size()));
    return primitives.emplace_back(
        Primitive{.group = depthGroup, .distance = distance, .material = material});
}

void MeshBatch::Add(const engine::Paint& paint, std::span<const engine::Vertex> newVertices,
                    std::span<const uint32_t> newIndices, const ImageTexture* image, int32_t drawTag) {
    Primitive& primitive = AddPrimitive(MaterialCache::GetInstance().GetForDrawState(paint, image, drawTag));
    primitive.source = paint.source;
    primitive.clip = paint.clip;
    primitive.mask = paint.mask;
    primitive.quality = paint.quality;
    // The ranges must be taken before the arrays grow. With 4 vertices and 6 indices present, a
    // new triangle gets firstVertex 4 and firstIndex 6, while its own indices stay 0, 1, 2.
    primitive.firstVertex = static_cast<uint32_t>(vertices.size());
    primitive.vertexCount = static_cast<uint32_t>(newVertices.size());
    primitive.firstIndex = static_cast<uint32_t>(indices.size());
    primitive.indexCount = static_cast<uint32_t>(newIndices.size());
    vertices.insert(vertices.end(), newVertices.begin(), newVertices.end());
    indices.insert(indices.end(), newIndices.begin(), newIndices.end());
}

void MeshBatch::AddLabel(const engine::Label& label) {
    AddPrimitive(nullptr).label = static_cast<uint32_t>(labels.size());
    // The letters are copied, as the caller's text may not last until drawing. Their place is kept
    // as a number because the array can move when it grows.
    labels.push_back({label, letters.size()});
    letters.insert(letters.end(), label.text.begin(), label.text.end());
}

void MeshBatch::BeginLog() {
    currentLog = MakeRef<GeometryLog>(*this);
    logs.push_back(currentLog);
}

// Gives null if no log is open. The batch keeps its own reference in `logs`, so that the log is
// still renumbered after it has ended.
Ref<GeometryLog> MeshBatch::EndLog() {
    return std::exchange(currentLog, nullptr);
}

void MeshBatch::Build() {
    order.resize(primitives.size());
    std::iota(order.begin(), order.end(), 0);
    if (std::ranges::is_sorted(primitives, [](const auto& a, const auto& b) { return IsBehind(a, b); }))
        return;
    // Not a stable sort, which would allocate in every frame
    std::sort(order.begin(), order.end(), [this](uint32_t a, uint32_t b) {
        // Ties go by number, which leaves no two primitives equal and makes the result the same as
        // that of a stable sort. Distances 5, 9, 5 give the order 1, 0, 2.
        if (IsBehind(primitives[a], primitives[b])) return true;
        return a < b && !IsBehind(primitives[b], primitives[a]);
    });
}

void MeshBatch::BuildWithRemovals() {
    // Has to come before sorting, since it changes the numbers that the order consists of.
    if (std::exchange(removalsPending, false)) Compact();
    Build();
}

void MeshBatch::Compact() {
    constexpr uint32_t Removed = std::numeric_limits<uint32_t>::max();
    std::vector<uint32_t> newPlaces(primitives.size(), Removed);
    uint32_t count = 0, vertexCount = 0, indexCount = 0, labelCount = 0;
    size_t letterCount = 0;
    // Closes the gaps in place. Data only moves towards the front, because ranges lie in the order
    // of their primitives, so nothing still needed is overwritten. If the second of three quads is
    // removed, the third moves its vertices from 8 to 4 and `newPlaces` becomes 0, Removed, 1.
    // Index values stay, as they count from the primitive's first vertex.
    for (size_t i = 0; i < primitives.size(); ++i) {
        if (primitives[i].isRemoved) continue;
        Primitive primitive = std::move(primitives[i]);
        if (primitive.material) {
            std::copy_n(&vertices[primitive.firstVertex], primitive.vertexCount, &vertices[vertexCount]);
            std::copy_n(&indices[primitive.firstIndex], primitive.indexCount, &indices[indexCount]);
            primitive.firstVertex = vertexCount;
            primitive.firstIndex = indexCount;
            vertexCount += primitive.vertexCount;
            indexCount += primitive.indexCount;
        } else {
            WaitingLabel waiting = labels[primitive.label];
            const size_t length = waiting.label.text.size();
            std::copy_n(letters.data() + waiting.firstLetter, length, letters.data() + letterCount);
            waiting.firstLetter = letterCount;
            letterCount += length;
            primitive.label = labelCount;
            labels[labelCount++] = waiting;
        }
        newPlaces[i] = count;
        primitives[count++] = std::move(primitive);
    }
    primitives.erase(primitives.begin() + count, primitives.end());
    vertices.erase(vertices.begin() + vertexCount, vertices.end());
    indices.erase(indices.begin() + indexCount, indices.end());
    labels.erase(labels.begin() + labelCount, labels.end());
    letters.resize(letterCount);

    for (const Ref<GeometryLog>& log : logs) {
        // Without the new numbers, a log would go on to point at other primitives than those it
        // recorded.
        for (uint32_t& place : log->primitives) place = newPlaces[place];
        std::erase(log->primitives, Removed);
    }
}

void MeshBatch::KeepPictures() const {
    MaterialEntry* last = nullptr;
    for (const Primitive& primitive : primitives)
        if (primitive.material && std::exchange(last, primitive.material.get()) != last) last->Keep();
}

bool MeshBatch::HasStaleEntries() const {
    return std::any_of(primitives.begin(), primitives.end(), [](const Primitive& primitive) {
        return primitive.material && primitive.material->IsReleased();
    });
}

void MeshBatch::Draw(engine::Renderer& renderer, const Matrix3x3& matrix) {
    const PlacedBatch only = {this, matrix};
    DrawTogether(renderer, {&only, 1});
}

void MeshBatch::DrawTogether(engine::Renderer& renderer, std::span<const PlacedBatch> batches) {
    const ProfileGuard sample(u"draw batches");
    // The reading place lies in the batch itself, so a batch may stand only once in the span.
    for (const PlacedBatch& placed : batches) placed.batch->next = 0;
    const MaterialEntry* counted = nullptr;  // primitives of one material in a row count as one run
    while (true) {
        const PlacedBatch* first = nullptr;
        const Primitive* farthest = nullptr;
        for (const PlacedBatch& placed : batches) {
            const Primitive* candidate = placed.batch->GetNext();
            if (!candidate) continue;
            // Compares distances after each batch's shift: 500 in a batch moved by 100 counts as
            // 400 and is not behind 450 in an unmoved one. The shift doesn't matter between
            // different depth groups. At a tie the earlier batch keeps its turn.
            if (farthest && !IsBehind(*candidate, *farthest, placed.depth - first->depth)) continue;
            first = &placed;
            farthest = candidate;
        }
        if (!first) return;

        const Primitive* next = farthest;
        // Draws on while the batch's next primitive has the same group and distance, without
        // asking the other batches again; they couldn't come before it.
        while (next && !IsBehind(*farthest, *next)) {
            const MaterialEntry* const material = next->material.get();
            // The exchange stands first so that it happens even when nothing is counted. A label
            // sets null and so ends a run: material, label, same material counts as two runs.
            if (std::exchange(counted, material) != material && material && DebugLog::IsCountingEvents())
                DebugLog::CountRunEvent(material->drawTag, material->GetName(), material->imageName, 1);
            first->batch->DrawNext(renderer, *first);
            next = first->batch->GetNext();
        }
    }
}

void MeshBatch::DrawNext(engine::Renderer& renderer, const PlacedBatch& placed) {
    const Matrix3x3& matrix = placed.matrix;
    // The place advances before anything can return early; otherwise a released primitive would
    // keep `DrawTogether` in its loop forever.
    const Primitive& primitive = primitives[order[next++]];
    if (!primitive.material) {
        const WaitingLabel& waiting = labels[primitive.label];
        engine::Label label = waiting.label;
        label.text = {letters.data() + waiting.firstLetter, waiting.label.text.size()};
        const FloatVector2 place = matrix.TransformPoint(label.x, label.y);
        label.x = place.x;
        label.y = place.y;
        renderer.DrawLabel(label);
        return;
    }
    if (primitive.material->IsReleased()) return;

    std::span<const engine::Vertex> corners(vertices.data() + primitive.firstVertex, primitive.vertexCount);
    if (!matrix.IsIdentity()) {
        // The stored vertices stay unmoved, so that the batch can be drawn again with another
        // matrix. The copy is overwritten by the next primitive that is moved.
        moved.assign(corners.begin(), corners.end());
        for (engine::Vertex& vertex : moved) {
            const FloatVector2 place = matrix.TransformPoint(vertex.x, vertex.y);
            vertex.x = place.x;
            vertex.y = place.y;
        }
        corners = moved;
    }
    if (placed.isRecorded)
        for (const engine::Vertex& corner : corners)
            DebugLog::AddDrawRecord(primitive.material->imageName,
                                    corner.x,
                                    corner.y,
                                    static_cast<float>(primitive.distance - placed.depth));

    engine::Paint paint = primitive.material->GetPaint();
    // These four aren't part of the cache key, so primitives that differ only in them share an
    // entry and bring their own values here.
    paint.source = primitive.source;
    paint.clip = primitive.clip;
    paint.mask = primitive.mask;
    paint.quality = primitive.quality;
    renderer.Draw(paint, corners, std::span(indices.data() + primitive.firstIndex, primitive.indexCount));
}

}  // namespace vorel
