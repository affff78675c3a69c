/*
 * Builds filled and stroked arcs out of triangles, and rounded rectangles out of arcs and plain
 * rectangles. `ArcCorners` walks the angles, `Ellipse` turns each into a point, and the
 * transformed points go into the shared `shape`, which `DrawShape` then draws. Every arc begins
 * its own primitive before adding vertices, as its indices count from 0.
 */
#include <algorithm>
#include <cmath>

#include "library/foundation/DegreeMath.h"
#include "library/graphics/Graphics2D.h"

namespace vorel {

namespace {

/// The corners of an arc: its start, every multiple of the step after the first one, and its end.
class ArcCorners {
public:
    // A negative arc is turned into a positive one from its other end, so that the walk always
    // goes upward: start 100 with arc -60 runs from 40 to 100.
    ArcCorners(float start, float arc, float step) : step(step) {
        arc = std::clamp(arc, -360.0f, 360.0f);
        angle = std::fmod(start, 360.0f);
        if (angle < 0) angle += 360;
        if (arc < 0) angle += arc;
        end = angle + std::abs(arc);
        // The first multiple past the start is left out. From 90 with step 8, trunc(98 / 8) * 8 +
        // 8 is 104, so the corners are 90, 104, 112 and so on.
        next = step * std::trunc((angle + step) / step) + step;
    }

    float GetAngle() const { return angle; }
    /// Moves on to the next corner. False at the end, and for an arc that no numbers describe.
    bool Advance() {
        // Written as a negation so that not-a-number ends the walk too; `angle >= end` would let
        // it run forever.
        if (!(angle < end)) return false;
        angle = std::min(next, end);
        next = angle + step;
        return true;
    }

private:
    float step, angle, end, next;
};

/// The ellipse inside a rectangle.
struct Ellipse {
    Ellipse(float x, float y, float width, float height)
        : radius{width * 0.5f, height * 0.5f}, center{x + radius.x, y + radius.y} {}

    /// `inset`: how far inside the ellipse.
    FloatVector2 GetPoint(float angle, float inset = 0) const {
        // The sine is subtracted because y grows downward while angles run against the clock: 90
        // degrees is the topmost point.
        return {center.x + DegreeMath::Cos(angle) * (radius.x - inset),
                center.y - DegreeMath::Sin(angle) * (radius.y - inset)};
    }

    FloatVector2 radius, center;
};

}  // namespace

void Graphics2D::FillArc(float x, float y, float width, float height, float start, float arc) {
    FillArcColored(x, y, width, height, start, arc, color);
}

void Graphics2D::FillArcColored(float x, float y, float width, float height, float start, float arc,
                                ColorArgb fill) {
    const Matrix3x3 matrix = GetTransformAt(x, y);
    const Ellipse ellipse(x, y, width, height);
    const engine::Colour colour = ToEngineColour(fill);
    const auto addCorner = [&](FloatVector2 point) {
        shape.AddVertex(matrix.TransformPoint(point.x, point.y), colour);
    };

    ArcCorners corners(start, arc, 8);
    shape.BeginPrimitive();
    addCorner(ellipse.center);
    addCorner(ellipse.GetPoint(corners.GetAngle()));
    // A fan around vertex 0, the centre: each new corner makes a triangle with the one before it.
    for (uint32_t last = 1; corners.Advance(); ++last) {
        addCorner(ellipse.GetPoint(corners.GetAngle()));
        shape.AddIndices({0, last, last + 1});
    }
    DrawShape(u"filled arc");
}

void Graphics2D::DrawArc(float x, float y, float width, float height, float start, float arc,
                         float lineWidth) {
    // Larger arcs have more corners; past some thousand they can't be told apart
    const float count = std::trunc((2 * (width + height) / 50 + 1) * 8 + 8);
    // Negative sizes can bring the count below 1, and a negative step would lead away from the end
    // forever. Not-a-number fails the test as well.
    if (!(count >= 1)) return;
    if (lineWidth == 0) lineWidth = 100 / zoom;  // one pixel

    const Matrix3x3 matrix = GetTransformAt(x, y);
    const Ellipse ellipse(x, y, width, height);
    const engine::Colour colour = ToEngineColour(color);
    const auto addCorners = [&](float angle) {
        // The inner point comes first, so even indices lie on the inner edge and odd ones on the
        // outer.
        for (const float inset : {lineWidth, 0.0f}) {
            const FloatVector2 point = ellipse.GetPoint(angle, inset);
            shape.AddVertex(matrix.TransformPoint(point.x, point.y), colour);
        }
    };

    // A 100 by 100 arc has a count of (400 / 50 + 1) * 8 + 8 = 80 and so a step of 4.5 degrees.
    // The cap keeps the step from falling below 0.1.
    ArcCorners corners(start, arc, 360 / std::min(count, 3600.0f));
    shape.BeginPrimitive();
    addCorners(corners.GetAngle());
    // `last` is the inner point of the previous pair; two triangles join that pair to the new one.
    for (uint32_t last = 0; corners.Advance(); last += 2) {
        addCorners(corners.GetAngle());
        shape.AddIndices({last, last + 1, last + 3, last, last + 3, last + 2});
    }
    DrawShape(u"arc");
}

void Graphics2D::FillRoundRect(float x, float y, float width, float height, float radius, ColorArgb fill) {
    const DrawingGuard place = PushLocalTransform(x, y);  // so that the pieces stay joined
    const float size = radius + radius;
    FillArcColored(x, y, size, size, 90, 90, fill);
    FillArcColored(x + width - size, y, size, size, 0, 90, fill);
    FillArcColored(x + width - size, y + height - size, size, size, 270, 90, fill);
    FillArcColored(x, y + height - size, size, size, 180, 90, fill);
    // Three columns fill what the corners leave. For 100 by 60 with radius 10 they are 10 by 40,
    // 80 by 60 and 10 by 40. Nothing overlaps while the radius is at most half of either side, so
    // a translucent fill stays even.
    FillRectColored(x, y + radius, radius, height - size, fill);
    FillRectColored(x + radius, y, width - size, height, fill);
    FillRectColored(x + width - radius, y + radius, radius, height - size, fill);
}

}  // namespace vorel
