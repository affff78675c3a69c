#pragma once

#include "tools/painter/models/Model.h"
#include "tools/painter/tracing/Tracer.h"

namespace painter {

// All that decides how the game looks, whatever the model: light, shade, patterns, glass, night.

/// How much light arrives at a point.
struct Light {
    float sky = 0, sun = 0;  // the share of each that isn't hidden
    Color lamps;
};

/// The colour of a shape at one point, before light falls on it.
struct Surface {
    Color color;
    Finish finish = Finish::Matt;
};

/// A few rays' guess. Those with the `turn`s 0 to 15 complete each other.
Light MeasureLight(const Model& model, const Tracer& tracer, Vector point, Vector normal, int turn);
Pixel ShadowOnGround(const Model& model, const Tracer& tracer, Vector point, int turn);
Pixel LampsOnGround(const Model& model, const Tracer& tracer, Vector point, int turn);

Surface SurfaceAt(const Shape& shape, Vector point, Vector normal);
Color Behind(float haze, Color color);  // paler, and closer to all others
Color ByDay(const Surface& surface, Vector normal, const Light& light);
Pixel ByNight(const Surface& surface, Color byDay, const Light& light);  // clear where no light falls
Pixel GlassAt(const Shape& shape, Vector point);
Color OutlineOf(Color color, float strength);

}  // namespace painter
