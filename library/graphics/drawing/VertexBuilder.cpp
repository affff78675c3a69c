/*
 * Computes the vertices and triangles of a primitive, with a strip along slanted edges in which
 * alpha falls to 0 over one pixel. AddConvex knows the outline and moves its corners with
 * MoveCorner. FadeOutRow and FadeOutRim start from vertices that are already there and push edges
 * straight out with GetWayOut, so they come after the shape itself.
 */
#include "library/graphics/drawing/VertexBuilder.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace vorel {

bool IsUpright(FloatVector2 edge) {
    // The smaller extent decides: an edge that drifts by 0.01 pixels over its whole length is
    // upright. So is one without length, which keeps such edges away from the division in
    // GetWayOut.
    return std::min(std::abs(edge.x), std::abs(edge.y)) < 1.0f / 64;
}

FloatVector2 MoveCorner(FloatVector2 before, FloatVector2 corner, FloatVector2 after, float distance) {
    const FloatVector2 to = corner - before, from = after - corner;
    const float toLength = std::hypot(to.x, to.y), fromLength = std::hypot(from.x, from.y);
    const float turn = std::abs(to.x * from.y - to.y * from.x);
    // Where corners coincide or lie in a row there is no turn, and the shares below would be
    // divided by 0.
    if (distance == 0 || !(turn > 0)) return corner;

    // Each edge takes the corner along the other one
    const float alongTo = IsUpright(from) ? 0 : distance * fromLength / turn;
    // Moving the corner by a share s of one edge shifts the other by s * turn / its length. At a
    // right angle between edges 10 long the turn is 100, so a distance of 1 gives shares of 0.1,
    // one pixel along each.
    const float alongFrom = IsUpright(to) ? 0 : distance * toLength / turn;
    const FloatVector2 way = {to.x * alongTo - from.x * alongFrom, to.y * alongTo - from.y * alongFrom};
    // Sharp points would become needles
    const float part = std::min(2 * std::abs(distance) / std::hypot(way.x, way.y), 1.0f);
    // A right angle needs 1.41 times the distance and keeps it; below 60 degrees the limit of 2
    // cuts the point back. Between two upright edges `way` is 0, the division gives infinity, and
    // the corner stays.
    return {corner.x + way.x * part, corner.y + way.y * part};
}

void VertexBuilder::AddQuadFromCorners(const std::array<FloatVector2, 4>& corners, const FloatRect& texels,
                                       engine::Colour color) {
    const std::array<FloatVector2, 4> texelCorners = GetCorners(texels);
    BeginPrimitive();
    for (size_t i = 0; i < corners.size(); ++i) AddVertex(corners[i], color, texelCorners[i]);
    AddQuad();
}

void VertexBuilder::JoinRows(uint32_t row, uint32_t other, uint32_t count) {
    // Written as i + 1 because count - 1 would wrap round for a count of 0. Rows that begin at 0
    // and 4 start with the triangles 0, 1, 5 and 0, 5, 4.
    for (uint32_t i = 0; i + 1 < count; ++i)
        AddIndices({row + i, row + i + 1, other + i + 1, row + i, other + i + 1, other + i});
}

/// One pixel straight away from an edge, to the side where `inside` doesn't lie.
static FloatVector2 GetWayOut(FloatVector2 from, FloatVector2 to, FloatVector2 inside) {
    const FloatVector2 along = to - from, across = inside - from;
    const float side = along.x * across.y - along.y * across.x > 0 ? 1.0f : -1.0f;
    const float pixel = side / std::hypot(along.x, along.y);
    return {along.y * pixel, -along.x * pixel};
}

void VertexBuilder::FadeOutRow(uint32_t row, uint32_t neighbour, uint32_t count) {
    const FloatVector2 from = GetPlace(row), to = GetPlace(row + count - 1);
    if (IsUpright(to - from)) return;

    // The whole row moves by this one step, taken from its first and last vertex, so it has to be
    // straight.
    const FloatVector2 way = GetWayOut(from, to, GetPlace(neighbour + count - 1));
    const auto faded = static_cast<uint32_t>(vertices.size());
    for (uint32_t i = row; i < row + count; ++i) AddFadedVertex(GetPlace(i) + way, vertices[i].colour);
    JoinRows(row, faded, count);
}

void VertexBuilder::FadeOutRim() {
    // By place, since triangles that touch need not share their vertices
    const auto getEnd = [&](uint32_t vertex) {
        return std::bit_cast<uint64_t>(std::array{vertices[vertex].x, vertices[vertex].y});
    };
    // All edges are gathered before the first strip is added, so the strips' own triangles don't
    // count.
    edges.clear();
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        for (size_t side = 0; side < 3; ++side) {
            const uint32_t from = indices[i + side], to = indices[i + (side + 1) % 3];
            // With the smaller end first, triangles that run along an edge in opposite directions
            // get the same key. The list form of minmax returns values; with two arguments it
            // would return references to temporaries.
            const auto [first, last] = std::minmax({getEnd(from), getEnd(to)});
            edges.push_back({{first, last}, from, to, indices[i + (side + 2) % 3]});
        }
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.ends < b.ends; });

    // Sorting has put equal edges side by side, so a look at both neighbours is enough.
    for (size_t i = 0; i < edges.size(); ++i) {
        const auto& [ends, from, to, inside] = edges[i];
        const bool isShared =
            (i > 0 && edges[i - 1].ends == ends) || (i + 1 < edges.size() && edges[i + 1].ends == ends);
        if (isShared || IsUpright(GetPlace(to) - GetPlace(from))) continue;

        const FloatVector2 way = GetWayOut(GetPlace(from), GetPlace(to), GetPlace(inside));
        const auto faded = static_cast<uint32_t>(vertices.size());
        for (const uint32_t end : {from, to}) {
            const engine::Vertex vertex = vertices[end];
            AddFadedVertex(GetPlace(end) + way, vertex.colour, {vertex.u, vertex.v});
        }
        // `faded` belongs to `from` and `faded + 1` to `to`, in the order of the loop above.
        AddIndices({from, to, faded + 1, from, faded + 1, faded});
    }
}

void VertexBuilder::AddConvex(std::span<const FloatVector2> corners, engine::Colour color, float fadeStart) {
    const auto count = static_cast<uint32_t>(corners.size());
    const auto moved = [&](uint32_t i, float distance) {
        return MoveCorner(corners[(i + count - 1) % count], corners[i], corners[(i + 1) % count], distance);
    };
    for (uint32_t i = 0; i < count; ++i) AddVertex(moved(i, fadeStart), color);
    // A fan from corner 0: four corners give 0, 1, 2 and 0, 2, 3. The numbers are absolute, so the
    // primitive must be begun and still empty.
    for (uint32_t i = 2; i < count; ++i) AddIndices({0, i - 1, i});

    const auto isUpright = [&](uint32_t i) { return IsUpright(corners[(i + 1) % count] - corners[i]); };
    uint32_t slanted = 0;
    for (uint32_t i = 0; i < count; ++i) slanted += !isUpright(i);
    if (slanted == 0) return;

    // The second ring follows the first directly, so the faded partner of corner i is i + count.
    for (uint32_t i = 0; i < count; ++i) AddFadedVertex(moved(i, fadeStart + 1), color);
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t next = (i + 1) % count;
        if (!isUpright(i)) AddIndices({i, next, next + count, i, next + count, i + count});
    }
}

}  // namespace vorel
