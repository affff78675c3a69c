/*
 * Finds a convex polygon of up to eight sides around the texels of an area that aren't fully
 * clear. MeasureEdges learns how far they reach in each direction of EdgeNormals, and the
 * constructor cuts the area's rectangle at those distances. What the cuts remove becomes
 * `clearShare`.
 */
#include "engine/Silhouette.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "engine/Texture.h"

namespace engine {
namespace {

/// Of the edges of a silhouette, pointing outwards.
constexpr std::array<Point, 8> EdgeNormals = {
    {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -2}, {1, -2}, {-1, 2}, {1, 2}}};

using EdgeDistances = std::array<float, EdgeNormals.size()>;

// Zero wouldn't do as a start, since distances to the left and upwards are mostly negative.
constexpr float NothingSeen = std::numeric_limits<float>::lowest();

float DistanceAlong(Point normal, Point point) {
    return normal.x * point.x + normal.y * point.y;
}

/// A filtered texel shows up to the middles of its neighbours.
void TakeInTexel(int x, int y, EdgeDistances& distances) {
    const Point middle = {float(x) + 0.5f, float(y) + 0.5f};
    for (size_t edge = 0; edge < distances.size(); ++edge) {
        const Point normal = EdgeNormals[edge];
        // The furthest that a step of one texel both across and down can go along this normal, in
        // the same unnormalised measure as DistanceAlong. To the right, texel 7 reaches 7.5 + 1 =
        // 8.5.
        const float reach = std::abs(normal.x) + std::abs(normal.y);
        distances[edge] = std::max(distances[edge], DistanceAlong(normal, middle) + reach);
    }
}

EdgeDistances MeasureEdges(const Texture& texture, const Box& area) {
    EdgeDistances distances;
    distances.fill(NothingSeen);
    for (int y = area.top; y < area.bottom; ++y) {
        const uint8_t* alphas = &texture.Pixels()[size_t(y) * texture.GetSize().width * 4 + 3];
        // The outermost seen texels of a row are enough, as a convex outline around both holds
        // those between.
        int first = area.left, last = area.right - 1;
        while (first <= last && alphas[first * 4] == 0) ++first;
        // Also guarantees that the next loop meets a seen texel and stops.
        if (first > last) continue;
        while (alphas[last * 4] == 0) --last;
        TakeInTexel(first, y, distances);
        TakeInTexel(last, y, distances);
    }
    return distances;
}

std::vector<Point> CutAtEdge(const std::vector<Point>& corners, Point normal, float distance) {
    std::vector<Point> kept;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point from = corners[i], to = corners[(i + 1) % corners.size()];
        const float fromBeyond = DistanceAlong(normal, from) - distance;
        const float toBeyond = DistanceAlong(normal, to) - distance;
        if (fromBeyond <= 0) kept.push_back(from);
        // Both ends lie on one side, or one is exactly on the edge and is kept as a corner itself,
        // so no point is doubled.
        if (fromBeyond * toBeyond >= 0) continue;
        // From 3 beyond to 1 within, the side crosses at 3 / 4 of its length.
        const float part = fromBeyond / (fromBeyond - toBeyond);
        kept.push_back({from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part});
    }
    return kept;
}

// Sums trapezoids between each side and the y axis; the sign depends only on the direction of the
// round.
float MeasureSurface(const std::vector<Point>& corners) {
    float twice = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point from = corners[i], to = corners[(i + 1) % corners.size()];
        twice += (to.y - from.y) * (from.x + to.x);
    }
    return std::abs(twice) / 2;
}

}  // namespace

Silhouette::Silhouette(const Texture& texture, const Box& area) : area(area) {
    const EdgeDistances distances = MeasureEdges(texture, area);
    // One seen texel sets all the distances, so the first speaks for the rest. An empty area
    // leaves here too, before the division by its surface.
    if (distances[0] == NothingSeen) return;

    const float left = float(area.left), top = float(area.top);
    const float right = float(area.right), bottom = float(area.bottom);
    corners = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    for (size_t edge = 0; edge < distances.size(); ++edge)
        corners = CutAtEdge(corners, EdgeNormals[edge], distances[edge]);
    clearShare = 1 - MeasureSurface(corners) / float(area.Width() * area.Height());
}

}  // namespace engine
