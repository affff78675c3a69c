#pragma once

#if __has_include(<embree4/rtcore.h>)
#include <embree4/rtcore.h>
#else  // Debian 12
#include <embree3/rtcore.h>
#endif

#include <functional>
#include <optional>

#include "tools/painter/models/Model.h"

namespace painter {

/// Where a ray ends.
struct Hit {
    int shape;
    float distance;
};

/// Finds what rays meet in a model, which must outlive it. Stays on the thread that made it.
class Tracer {
public:
    /// Other shapes are not there for it.
    Tracer(const Model& model, const std::function<bool(const Shape&)>& isWanted);
    ~Tracer() { rtcReleaseScene(scene); }
    Tracer(const Tracer&) = delete;
    Tracer& operator=(const Tracer&) = delete;

    std::optional<Hit> FindFirst(Vector from, Vector direction, float nearest = 0) const;
    /// Glass and what glows let light through.
    bool IsShaded(Vector from, Vector direction, float reach) const;
    /// Around all shapes, as the camera sees them.
    const Bounds& Seen() const { return seen; }

private:
    RTCScene scene;
    Bounds seen;
};

}  // namespace painter
