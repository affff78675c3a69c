#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/MathMatrix4.h"
#include "library/foundation/maths/MathVector3.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// Where a segment meets something. Made without arguments it is a miss.
struct SegmentHit {
    static constexpr float None = std::numeric_limits<float>::quiet_NaN();

    FloatVector3 point{None, None, None};
    float t = None;  // how far along the segment a circle is hit, 0 to 1; else 1

    constexpr bool HasHit() const { return t == t; }
    constexpr explicit operator bool() const { return HasHit(); }
};

struct Circle {
    FloatVector2 center;
    float radius = 0;
};

/// Tests, intersections and measures in the plane. Vectors with a height stand for their place in the plane;
/// whether they are null does not matter here. Angles are in degrees.
class Geometry2D {
public:
    // Points and areas

    /// A point on an edge is outside.
    template <typename T>
    static constexpr bool PointInRectExclusive(T x, T y, const Rect<T>& rect) {
        return rect.x < x && x < rect.Right() && rect.y < y && y < rect.Bottom();
    }
    /// Whether the rectangles share a point, be it on their edges.
    template <typename T>
    static constexpr bool RectsTouch(const Rect<T>& a, const Rect<T>& b) {
        return a.x <= b.Right() && a.y <= b.Bottom() && b.x <= a.Right() && b.y <= a.Bottom();
    }
    /// The smallest rectangle around both; a null one doesn't count.
    template <typename T>
    static constexpr Rect<T> Enclose(const Rect<T>& a, const Rect<T>& b) {
        if (a.isNull || b.isNull) return a.isNull ? b : a;
        const T left = std::min(a.x, b.x), top = std::min(a.y, b.y);
        return {left, top, std::max(a.Right(), b.Right()) - left, std::max(a.Bottom(), b.Bottom()) - top};
    }

    // Angles and lengths

    template <typename T>
    static constexpr T Dot(const Vector2<T>& a, const Vector2<T>& b) {
        return a.x * b.x + a.y * b.y;
    }

    // Triangles

    static float TriangleArea(FloatVector2 a, FloatVector2 b, FloatVector2 c);

    // Nothing asks for these now

    // Points and areas
    static bool WithinDistance(FloatVector2 a, FloatVector2 b, float distance);
    static bool CirclesTouch(const Circle& a, const Circle& b);
    /// In space, the sides of the box included.
    static bool PointInBox(const FloatVector3& point, const FloatVector3& min, const FloatVector3& max);
    /// The edges included.
    static bool PointInTriangle(FloatVector2 point, FloatVector2 a, FloatVector2 b, FloatVector2 c);
    /// The vertices go around the polygon, either way. A point on the line of the first edge is outside, one
    /// on another edge is inside.
    static bool PointInConvexPolygon(std::span<const FloatVector2> vertices, FloatVector2 point);

    // Segments, from a first to a second point
    static bool SegmentBoundsOverlap(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2);
    /// Whether neither segment lies wholly on one side of the other's line.
    static bool SegmentsStraddle(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2);
    /// Touching counts.
    static bool SegmentsCross(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2);
    /// None for parallel segments, even where they touch. The point has the height of `a1`.
    static SegmentHit SegmentsIntersectPoint(const FloatVector3& a1, FloatVector2 a2, FloatVector2 b1,
                                             FloatVector2 b2);
    /// Where segments between whole points meet, with the fractions cut off; null when they don't.
    static IntPair SegmentsIntersectPoint(IntPair a1, IntPair a2, IntPair b1, IntPair b2);
    /// Whether an end lies inside the rectangle or the segment crosses an edge.
    static bool SegmentRectCross(FloatVector2 a, FloatVector2 b, const FloatRect& rect);
    /// The point where the segment enters the circle; none when it starts inside.
    static SegmentHit SegmentCircleHit(const FloatVector3& start, const FloatVector3& end,
                                       const Circle& circle);

    // Lines without end
    /// Not finite for parallel lines.
    static FloatVector2 LineIntersection(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2);
    /// The point of the line that is nearest to the given one; none when `a` and `b` coincide.
    static SegmentHit ProjectOnLine(const FloatVector3& a, const FloatVector3& b, FloatVector2 point);

    // Angles and lengths

    /// From the y axis, turning towards the x axis: 0 to 360.
    static float AngleOf(FloatVector2 direction);
    /// From the first direction to the second, turning as from the x axis to the y axis: 0 to 360.
    static float AngleBetween(FloatVector2 from, FloatVector2 to);
    /// The shorter way round between two angles of 0 to 360.
    static float AngleDifference(float a, float b);
    template <typename T>
    static constexpr T SegmentDot(const Vector2<T>& a1, const Vector2<T>& a2, const Vector2<T>& b1,
                                  const Vector2<T>& b2) {
        return Dot(a2 - a1, b2 - b1);
    }
    /// Of the two sides that leave `corner`.
    template <typename T>
    static constexpr T CornerDot(const Vector2<T>& corner, const Vector2<T>& a, const Vector2<T>& b) {
        return Dot(a - corner, b - corner);
    }
    static float Distance(FloatVector2 a, FloatVector2 b);
    static float SqrDistance(FloatVector2 a, FloatVector2 b);
    /// Of length 1, to the side of the way from `a` to `b`; zero when they coincide.
    static FloatVector2 PerpendicularUnit(FloatVector2 a, FloatVector2 b);

    // Triangles

    /// 1 or -1 for the two ways round, 0 on one line.
    static int32_t Orientation(FloatVector2 a, FloatVector2 b, FloatVector2 c);
    static Circle Incenter(FloatVector2 a, FloatVector2 b, FloatVector2 c);
    static Circle Circumcenter(FloatVector2 a, FloatVector2 b, FloatVector2 c);
    /// The circle beyond the side from `a` to `b`.
    static Circle Excenter(FloatVector2 a, FloatVector2 b, FloatVector2 c);
    /// Of length 1; raises an error for points on one line.
    static MathVector3 TriangleNormal(const MathVector3& a, const MathVector3& b, const MathVector3& c);
    /// Where a camera shows the point, on a screen of 240 by 240, and how deep it lies. Moves the matrix to
    /// the point.
    static MathVector3 ProjectPoint(const MathVector3& point, MathMatrix4& matrix, int32_t fieldOfView);

    // Throws, without drag
    /// Not-a-number when no angle reaches that far.
    static float LaunchAngle(float speed, float gravity, float range);
    static float LaunchRange(float speed, float gravity, float angle);
    static float LaunchSpeed(float gravity, float angle, float range);

    // Whole numbers
    static int32_t IntPow(int32_t base, int32_t exponent);
    /// The root of a square; between two squares either of the neighbouring roots.
    static int64_t IntSqrt(int64_t value);
    static float CubeRoot(float value);

    static void BubbleSort(const Array<int32_t>& values);
    /// Sorts the rows by their number in one column. For falling order it returns another array; the one
    /// given is in rising order either way.
    static Array<Array<int32_t>> SortRows(const Array<Array<int32_t>>& rows, int32_t column, bool ascending);
    struct Line {
        std::vector<IntPlanarVector3> points;
        bool xMajor;  // one point for each x, else one for each y
    };
    /// The cells on the way from one point to another, both included.
    static Line LinePoints(IntPair from, IntPair to);
};

}  // namespace vorel
