#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "engine/Renderer.h"
#include "library/foundation/Vectors.h"

namespace vorel {

/// Builds the triangles of one primitive: first its corners, then how they are joined. Colours are as the
/// caller names them, without opacity multiplied in. The memory is kept for the next primitive.
class VertexBuilder {
public:
    void BeginPrimitive() {
        vertices.clear();
        indices.clear();
    }

    /// `texel`: which place of the picture lies on this corner.
    void AddVertex(FloatVector2 place, engine::Colour color, FloatVector2 texel = {}) {
        vertices.push_back({place.x, place.y, texel.x, texel.y, color});
    }

    // Corners are counted from 0
    void AddIndices(std::initializer_list<uint32_t> corners) { indices.insert(indices.end(), corners); }
    void AddTriangle() { AddIndices({0, 1, 2}); }
    void AddQuad() { AddIndices({0, 1, 2, 0, 2, 3}); }

    std::span<const engine::Vertex> Vertices() const { return vertices; }
    std::span<const uint32_t> Indices() const { return indices; }

private:
    std::vector<engine::Vertex> vertices;
    std::vector<uint32_t> indices;
};

}  // namespace vorel
