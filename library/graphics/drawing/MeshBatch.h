#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/drawing/Renderer.h"
#include "library/foundation/maths/Matrix3x3.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/drawing/GeometryLog.h"
#include "library/graphics/drawing/MaterialCache.h"

namespace vorel {

/// Collects triangles and labels until they are drawn together: by depth group, lower ones first, then by
/// depth, far to near, and else in the order in which they came.
class MeshBatch {
public:
    static constexpr int32_t MinDepth = -749999, MaxDepth = 750000;
    static constexpr int32_t DepthOffset = -MaxDepth;  // from the middle to the farthest place

    MeshBatch() = default;
    ~MeshBatch();
    MeshBatch(const MeshBatch&) = delete;
    MeshBatch& operator=(const MeshBatch&) = delete;

    /// Begins a frame: empties the batch and starts again with the farthest depth.
    void Reset();
    /// Empties the batch.
    void Clear();

    // What is added from now on
    int32_t depthGroup = 0;
    /// The greater, the nearer. `withOffset` counts from the farthest place, 0, instead of the middle.
    void SetDepth(int32_t depth, bool withOffset = false);

    /// Image and draw tag are what the developers' reports tell of it.
    void Add(const engine::Paint& paint, std::span<const engine::Vertex> vertices,
             std::span<const uint32_t> indices, const ImageTexture* image = nullptr, int32_t drawTag = 0);
    void AddLabel(const engine::Label& label);

    /// Puts everything in order. To be called before drawing, when something was added.
    void Build();
    /// Puts everything in order, and forgets what was removed through logs.
    void BuildWithRemovals();
    bool HasRemovals() const { return removalsPending; }
    /// To be called in each frame that shows what was added in an earlier one.
    void KeepPictures() const;
    /// Whether a picture has gone since it was added; it isn't drawn.
    bool HasStaleEntries() const;

    void Draw(engine::Renderer& renderer, const Matrix3x3& matrix = {});

    struct PlacedBatch {
        MeshBatch* batch;
        Matrix3x3 matrix;         // moves places, not clips and masks
        int32_t depth = 0;        // added to all depths in the batch
        bool isRecorded = false;  // tells `DebugLog` each corner, and how far away it is
    };
    /// Draws several batches as if they were one; at equal depth earlier ones come first.
    static void DrawTogether(engine::Renderer& renderer, std::span<const PlacedBatch> batches);

    // Nothing asks for these now

    /// Empties the batch, and gives back the memory that is kept for the next frame.
    void ReleaseAll();
    int32_t TriangleCount() const { return static_cast<int32_t>(indices.size() / 3); }
    /// In front of everything so far.
    void ResumeFromFront();
    /// Until `EndLog` or `Reset`, a log remembers what is added.
    void BeginLog();
    Ref<GeometryLog> EndLog();

private:
    friend GeometryLog;

    struct Primitive {
        int32_t group, distance;
        Ref<MaterialEntry> material;  // null: a label
        engine::Box source = {}, clip = {};
        Ref<engine::Target> mask = nullptr;
        uint32_t firstVertex = 0, vertexCount = 0, firstIndex = 0, indexCount = 0;
        uint32_t label = 0;
        engine::Quality quality = engine::Quality::Exact;
        bool isRemoved = false;
    };
    struct WaitingLabel {
        engine::Label label;  // its text lies in `letters`
        size_t firstLetter;
    };

    /// Whether `a` is drawn before `b` whatever came first, when `a` is moved nearer by so much.
    static bool IsBehind(const Primitive& a, const Primitive& b, int32_t nearer = 0) {
        return a.group != b.group ? a.group < b.group : a.distance - nearer > b.distance;
    }
    Primitive& AddPrimitive(const Ref<MaterialEntry>& material);
    void Compact();
    const Primitive* GetNext() const { return next < order.size() ? &primitives[order[next]] : nullptr; }
    void DrawNext(engine::Renderer& renderer, const PlacedBatch& placed);

    static constexpr int32_t FarthestDistance = 1498976;
    int32_t distance = FarthestDistance;  // the smaller, the nearer
    int32_t frontDistance = FarthestDistance;

    std::vector<Primitive> primitives;
    std::vector<engine::Vertex> vertices;
    std::vector<uint32_t> indices;  // count from their primitive's first vertex
    std::vector<WaitingLabel> labels;
    std::vector<char16_t> letters;

    std::vector<uint32_t> order;  // numbers of primitives, as they are to be drawn
    size_t next = 0;              // place in `order` while drawing
    std::vector<engine::Vertex> moved;

    Ref<GeometryLog> currentLog;
    std::vector<Ref<GeometryLog>> logs;  // of this frame
    bool removalsPending = false;
};

}  // namespace vorel
