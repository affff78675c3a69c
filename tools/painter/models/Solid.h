#pragma once

#include <array>
#include <vector>

#include "tools/painter/Vector.h"

namespace painter {

struct Mesh {
    std::vector<Vector> points;
    std::vector<std::array<unsigned, 4>> quads;
};

/// The one form behind box, tube, ball and rod: a block with round corners and edges that may narrow towards
/// its top. Or a ring. Rays meet its mesh; normals, cuts and paint ask its exact surface.
struct Solid {
    Vector size;
    float corner = 0;  // radius seen from above; at least `round`
    float round = 0;   // radius of the upper and the lower edge
    float taperX = 1, taperY = 1;
    bool isRing = false;  // size.x across the middle of its wire, size.z thick
    Frame toWorld, toLocal;
    Bounds bounds;

    void Place(const Frame& frame);
    bool Holds(Vector point) const { return bounds.Holds(point) && Distance(point) < 0; }
    Vector Normal(Vector point) const;
    Mesh MakeMesh() const;

private:
    float Distance(Vector point) const;  // below 0 inside; true to scale only if nothing is stretched
    Vector Taper(float height) const;
};

}  // namespace painter
