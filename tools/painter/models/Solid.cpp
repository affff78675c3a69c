/*
 * Describes a block or a ring twice from the same sizes, as a distance function and as a mesh of
 * quads. Place has to run first, because it stores the frame both ways and the bounds that the
 * rest relies on. Distance carries a point into local space, and Holds and Normal build on its
 * result, while MakeMesh works in local space and carries its points out through toWorld.
 */
#include "tools/painter/models/Solid.h"

namespace painter {

namespace {

float RoundedCorner(float x, float y, float radius) {
    // x and y say how far a point lies beyond two sides, below 0 inside. With radius 0.5, -1 and
    // -3 give 0 - 0.5 - 0.5 = -1, the way to the nearer side.
    return Length({std::max(x + radius, 0.f), std::max(y + radius, 0.f)}) +
           std::min(std::max(x, y) + radius, 0.f) - radius;
}

int StepsPerQuarter(float radius) {
    // Radius 4 gives 5 steps. The lower limit of 1 matters, as MakeMesh divides by the result.
    return std::clamp(int(std::sqrt(radius) * 2.4f + 0.5f), 1, 12);
}

}  // namespace

void Solid::Place(const Frame& frame) {
    toWorld = frame;
    toLocal = frame.Inverse();
    // A ring's size.x ends in the middle of its wire, so half a thickness is added on both sides.
    // A block is widest at its top if a taper exceeds 1.
    const float x = isRing ? size.x + size.z : size.x * std::max(1.f, taperX);
    const float y = isRing ? x : size.y * std::max(1.f, taperY);
    for (int i = 0; i < 8; ++i)
        bounds.Add(frame.Point({i & 1 ? x / 2 : -x / 2, i & 2 ? y / 2 : -y / 2, i & 4 ? size.z : 0}));
}

Vector Solid::Taper(float height) const {
    const float share = height / size.z;
    // Distance divides by these factors, so the floor keeps a block that narrows to 0 from
    // dividing by 0.
    return {std::max(Mix(1.f, taperX, share), 0.02f), std::max(Mix(1.f, taperY, share), 0.02f), 1};
}

float Solid::Distance(Vector point) const {
    const Vector p = toLocal.Point(point);
    if (isRing) return Length({Length({p.x, p.y}) - size.x / 2, p.z - size.z / 2}) - size.z / 2;

    const Vector taper = Taper(p.z);
    // Dividing by the taper straightens the walls first. The result then serves as one side of the
    // rounding between wall and lid.
    const float side =
        RoundedCorner(std::abs(p.x) / taper.x - size.x / 2, std::abs(p.y) / taper.y - size.y / 2, corner);
    return RoundedCorner(side, std::abs(p.z - size.z / 2) - size.z / 2, round);
}

Vector Solid::Normal(Vector point) const {
    constexpr float Step = 0.01f;
    const float here = Distance(point);
    // Unit removes the length of the differences, so they needn't be divided by Step.
    return Unit({Distance(point + Vector{Step, 0, 0}) - here,
                 Distance(point + Vector{0, Step, 0}) - here,
                 Distance(point + Vector{0, 0, Step}) - here});
}

Mesh Solid::MakeMesh() const {
    const float scale = std::max(Length(toWorld.x), Length(toWorld.z));
    const float radius = isRing ? size.x / 2 : corner, edge = isRing ? size.z / 2 : round;
    const int around = StepsPerQuarter(radius * scale), up = StepsPerQuarter(edge * scale);

    // The outline from the side, as distances from the middle of a corner and heights.
    std::vector<Vector> profile;
    // A block takes the lower edge from -90 to 0 degrees and the upper one from 0 to 90. A ring
    // goes on to 270, back to where it began, and so needs no lids.
    for (int quarter = 0; quarter < (isRing ? 4 : 2); ++quarter) {
        for (int i = 0; i <= up; ++i) {
            const float angle = (float(quarter - 1) + float(i) / float(up)) * Pi / 2;
            profile.push_back({(isRing ? radius : radius - edge) + edge * std::cos(angle),
                               0,
                               (quarter == 0 ? edge : size.z - edge) + edge * std::sin(angle)});
        }
    }

    Mesh mesh;
    const unsigned count = 4 * (around + 1);
    mesh.points.resize(profile.size() * count);
    for (unsigned i = 0; i < count; ++i) {
        // Each corner has around + 1 points, both ends included, so the quad from one corner's
        // last point to the next corner's first forms the flat side.
        const int quarter = int(i) / (around + 1);
        const float angle = (float(quarter) + float(i % (around + 1)) / float(around)) * Pi / 2;
        const Vector out{std::cos(angle), std::sin(angle)};
        const Vector middle{(size.x / 2 - radius) * (quarter == 0 || quarter == 3 ? 1.f : -1.f),
                            (size.y / 2 - radius) * (quarter < 2 ? 1.f : -1.f)};
        for (unsigned level = 0; level < profile.size(); ++level) {
            const Vector p = middle + out * profile[level].x + Vector{0, 0, profile[level].z};
            mesh.points[level * count + i] = toWorld.Point(p * Taper(p.z));
            const unsigned here = level * count + i, next = level * count + (i + 1) % count;
            if (level > 0) mesh.quads.push_back({here - count, next - count, next, here});
        }
    }
    if (isRing) return mesh;

    // Strips join the two halves of the outline: with 8 points they are 0 1 6 7, then 1 2 5 6,
    // then 2 3 4 5.
    for (const unsigned lid : {0u, unsigned(mesh.points.size()) - count}) {
        for (unsigned i = 0; i + 1 < count / 2; ++i)
            mesh.quads.push_back({lid + i, lid + i + 1, lid + count - 2 - i, lid + count - 1 - i});
    }
    return mesh;
}

}  // namespace painter
