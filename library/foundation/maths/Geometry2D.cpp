/*
 * Tests and measures points, segments, circles and triangles, and adds helpers for projectile
 * launches, whole-number powers and roots, sorting and grid lines. Many of the tests rest on the
 * sign of a cross product, which tells on which side of a line a point lies. Angles are in
 * degrees. Functions that return a SegmentHit answer with an empty one when there is no result.
 * Nothing is kept between calls, but the sorting functions reorder the caller's own array.
 */
#include "library/foundation/maths/Geometry2D.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "library/foundation/lists/RangeSort.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/MathUtil.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

namespace {

float Cross(FloatVector2 a, FloatVector2 b) {
    return a.x * b.y - a.y * b.x;
}

struct Crossing {
    bool found = false;
    float x = 0, y = 0;
};

template <typename T>
Crossing FindCrossing(Vector2<T> a1, Vector2<T> a2, Vector2<T> b1, Vector2<T> b2) {
    // Solves a1 + a * alongA = b1 + b * alongB. For (0,0)-(4,4) and (0,2)-(4,2) the denominator is
    // -16 and both fractions are 0.5, which gives (2, 2).
    const Vector2<T> a = a2 - a1, b = b2 - b1, between = b1 - a1;
    const float denominator = static_cast<float>(b.y * a.x - b.x * a.y);
    // Parallel segments end here, and so do overlapping ones on the same line and segments of no
    // length.
    if (denominator == 0) return {};
    const float alongA = static_cast<float>(b.y * between.x - b.x * between.y) / denominator;
    const float alongB = static_cast<float>(a.y * between.x - a.x * between.y) / denominator;
    if (!(alongA >= 0 && alongA <= 1 && alongB >= 0 && alongB <= 1)) return {};

    // A segment along an axis gives its own coordinate, which no rounding has touched.
    const auto coordinate = [&](T Vector2<T>::*axis) {
        if (b.*axis == 0) return static_cast<float>(b1.*axis);
        if (a.*axis == 0) return static_cast<float>(a1.*axis);
        return static_cast<float>(a1.*axis) + static_cast<float>(a.*axis) * alongA;
    };
    return {true, coordinate(&Vector2<T>::x), coordinate(&Vector2<T>::y)};
}

/// The mean of a triangle's corners, each with its weight.
FloatVector2 WeightedMean(FloatVector2 a, FloatVector2 b, FloatVector2 c, const float (&weights)[3],
                          float total) {
    return {(weights[0] * a.x + weights[1] * b.x + weights[2] * c.x) / total,
            (weights[0] * a.y + weights[1] * b.y + weights[2] * c.y) / total};
}

/// The circle that touches all three sides: from within, or from beyond the side whose length is negative.
Circle TangentCircle(FloatVector2 a, FloatVector2 b, FloatVector2 c, float lengthAb) {
    // Each corner is weighted by the length of the opposite side. For (3,0), (0,4), (0,0) the
    // weights 4, 3, 5 give centre (1, 1) and radius 6 / 6 = 1; with -5 they give (6, 6) and radius
    // 6.
    const float weights[] = {Geometry2D::Distance(b, c), Geometry2D::Distance(c, a), lengthAb};
    const float total = weights[0] + weights[1] + weights[2];
    return {WeightedMean(a, b, c, weights, total), Geometry2D::TriangleArea(a, b, c) / (total * 0.5f)};
}

}  // namespace

bool Geometry2D::WithinDistance(FloatVector2 a, FloatVector2 b, float distance) {
    // Compares squares to spare the root. The limit itself counts as within, and a negative
    // distance acts like its positive counterpart.
    return distance * distance >= SqrDistance(a, b);
}

bool Geometry2D::CirclesTouch(const Circle& a, const Circle& b) {
    return WithinDistance(a.center, b.center, a.radius + b.radius);
}

bool Geometry2D::PointInBox(const FloatVector3& point, const FloatVector3& min, const FloatVector3& max) {
    return min.x <= point.x && point.x <= max.x && min.y <= point.y && point.y <= max.y && min.z <= point.z &&
           point.z <= max.z;
}

bool Geometry2D::PointInTriangle(FloatVector2 point, FloatVector2 a, FloatVector2 b, FloatVector2 c) {
    const float ab = Cross(a - point, b - point);
    const float bc = Cross(b - point, c - point);
    const float ca = Cross(c - point, a - point);
    // Accepts both winding orders, and points on an edge, where a product is 0.
    return (ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0);
}

bool Geometry2D::PointInConvexPolygon(std::span<const FloatVector2> vertices, FloatVector2 point) {
    const auto side = [&](size_t i) {
        const FloatVector2 start = vertices[i] - point;
        const FloatVector2 end = vertices[(i + 1) % vertices.size()] - point;
        return Cross(start, end - start);
    };
    // Must come before side(0), which would read a vertex that isn't there and take a remainder by
    // 0.
    if (vertices.empty()) return true;
    const float first = side(0);
    for (size_t i = 1; i < vertices.size(); ++i) {
        const float other = side(i);
        // Compares each edge with the first one, so either winding works. The polygon has to be
        // convex: in a concave one, an inner point can lie on different sides of its edges.
        if ((first >= 0 && other < 0) || (first <= 0 && other > 0)) return false;
    }
    return true;
}

bool Geometry2D::SegmentBoundsOverlap(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2) {
    const auto apart = [](float a, float b, float c, float d) {
        return std::max(a, b) < std::min(c, d) || std::max(c, d) < std::min(a, b);
    };
    return !apart(a1.x, a2.x, b1.x, b2.x) && !apart(a1.y, a2.y, b1.y, b2.y);
}

bool Geometry2D::SegmentsStraddle(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2) {
    const FloatVector2 a = a2 - a1, b = b2 - b1;
    // Each segment's ends must not lie strictly on the same side of the other's line. A product of
    // 0 passes, so ends that touch count.
    return !(Cross(a, b1 - a1) * Cross(a, b2 - a1) > 0) && !(Cross(b, a1 - b1) * Cross(b, a2 - b1) > 0);
}

bool Geometry2D::SegmentsCross(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1, FloatVector2 b2) {
    // Both tests are needed: (0,0)-(1,0) and (5,0)-(6,0) lie on one line, so all cross products
    // are 0 and only the bounds tell them apart.
    return SegmentBoundsOverlap(a1, a2, b1, b2) && SegmentsStraddle(a1, a2, b1, b2);
}

SegmentHit Geometry2D::SegmentsIntersectPoint(const FloatVector3& a1, FloatVector2 a2, FloatVector2 b1,
                                              FloatVector2 b2) {
    const Crossing crossing = FindCrossing<float>(a1, a2, b1, b2);
    if (!crossing.found) return {};
    // The height is taken from a1, and the second value is a fixed 1, not the position along the
    // segment.
    return {{crossing.x, crossing.y, a1.z}, 1};
}

IntPair Geometry2D::SegmentsIntersectPoint(IntPair a1, IntPair a2, IntPair b1, IntPair b2) {
    const Crossing crossing = FindCrossing(a1, a2, b1, b2);
    if (!crossing.found) return IntPair::Null;
    return {TruncateToInt(crossing.x), TruncateToInt(crossing.y)};
}

bool Geometry2D::SegmentRectCross(FloatVector2 a, FloatVector2 b, const FloatRect& rect) {
    // A segment wholly inside crosses no side, so its ends are tested first.
    if (PointInRectExclusive(a.x, a.y, rect) || PointInRectExclusive(b.x, b.y, rect)) return true;

    const FloatVector2 leftTop{rect.x, rect.y}, rightTop{rect.Right(), rect.y};
    const FloatVector2 leftBottom{rect.x, rect.Bottom()}, rightBottom{rect.Right(), rect.Bottom()};
    return SegmentsCross(a, b, leftTop, rightTop) || SegmentsCross(a, b, leftBottom, rightBottom) ||
           SegmentsCross(a, b, leftTop, leftBottom) || SegmentsCross(a, b, rightTop, rightBottom);
}

SegmentHit Geometry2D::SegmentCircleHit(const FloatVector3& start, const FloatVector3& end,
                                        const Circle& circle) {
    const FloatVector3 way = end - start;
    const FloatVector2 fromCenter = start - circle.center;
    const float a = Dot<float>(way, way);
    if (a == 0) return {};
    const float b = 2 * Dot<float>(way, fromCenter);
    const float c = Dot(fromCenter, fromCenter) - circle.radius * circle.radius;
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return {};
    // The smaller root is where the segment enters the circle; one that starts inside has it below
    // 0 and gets no hit. From (-5,0) to (5,0) with radius 3 around the origin, t is (100 - 60) /
    // 200 = 0.2, at x = -3.
    const float t = (-b - DegreeMath::Sqrt(discriminant)) / (2 * a);
    if (!(t >= 0 && t <= 1)) return {};
    return {start + way * t, t};
}

FloatVector2 Geometry2D::LineIntersection(FloatVector2 a1, FloatVector2 a2, FloatVector2 b1,
                                          FloatVector2 b2) {
    // Each line as the points where xFactor * x + yFactor * y + constant is 0
    struct Line {
        Line(FloatVector2 p, FloatVector2 q)
            : xFactor(q.y - p.y), yFactor(p.x - q.x), constant(-xFactor * p.x - yFactor * p.y) {}
        // The order matters: constant is computed from the two factors, and members are
        // initialised in the order of declaration.
        float xFactor, yFactor, constant;
    };
    const Line a(a1, a2), b(b1, b2);
    // It is 0 for parallel lines, and the result then holds infinities or not-a-number; callers
    // must rule that out.
    const float denominator = b.xFactor * a.yFactor - b.yFactor * a.xFactor;
    return {(b.yFactor * a.constant - b.constant * a.yFactor) / denominator,
            (b.constant * a.xFactor - b.xFactor * a.constant) / denominator};
}

SegmentHit Geometry2D::ProjectOnLine(const FloatVector3& a, const FloatVector3& b, FloatVector2 point) {
    const FloatVector3 way = b - a;
    const float squaredLength = Dot<float>(way, way);
    if (squaredLength == 0) return {};
    // The foot of the perpendicular may lie beyond either end: for (0,0)-(4,0) and the point (6,3)
    // the factor is 24 / 16 = 1.5, which gives (6, 0).
    return {a + way * (Dot<float>(point - a, way) / squaredLength), 1};
}

float Geometry2D::AngleOf(FloatVector2 direction) {
    if (direction.x == 0) return direction.y < 0 ? 180 : 0;
    // With x passed first, the angle runs from the positive y axis towards positive x: (1, 0)
    // gives 90.
    const double radians = std::atan2(double{direction.x}, double{direction.y});
    const float angle = static_cast<float>(MathUtil::RadiansToDegrees(radians));
    // Brings -180 to 0 up to 180 to 360: (-1, 0) gives 270. The remainder turns a sum that rounds
    // to 360 into 0.
    return direction.x < 0 ? static_cast<float>(std::fmod(double{angle + 180 + 180}, 360.0)) : angle;
}

float Geometry2D::AngleBetween(FloatVector2 from, FloatVector2 to) {
    const auto normalize = [](FloatVector2 v) -> FloatVector2 {
        const float squaredLength = Dot(v, v);
        if (squaredLength > 0.9999f && squaredLength < 1.0001f) return v;
        const float length = DegreeMath::Sqrt(squaredLength);
        return {v.x / length, v.y / length};
    };
    from = normalize(from);
    to = normalize(to);
    // Rounding can push the product of two unit vectors just past 1, where Acos would give
    // not-a-number.
    const float angle = DegreeMath::Acos(std::clamp(Dot(from, to), -1.0f, 1.0f));
    // Acos knows only 0 to 180; the cross product adds the direction. From (1,0) to (0,1) is 90,
    // and the way back is 270.
    return Cross(to, from) > 0 ? 360 - angle : angle;
}

float Geometry2D::AngleDifference(float a, float b) {
    const float difference = std::abs(b - a);
    if (!(difference > 180)) return difference;
    // Moves a by one full turn towards b: 350 and 10 differ by 340 at first, then by |10 - (-10)|
    // = 20. One turn is enough only for angles within the same 360 degrees.
    return std::abs(b - (a > b ? a - 360 : a + 360));
}

float Geometry2D::Distance(FloatVector2 a, FloatVector2 b) {
    return DegreeMath::Sqrt(SqrDistance(a, b));
}

float Geometry2D::SqrDistance(FloatVector2 a, FloatVector2 b) {
    return Dot(b - a, b - a);
}

FloatVector2 Geometry2D::PerpendicularUnit(FloatVector2 a, FloatVector2 b) {
    const float length = Distance(a, b);
    // Avoids a division by 0 when the points coincide.
    if (length == 0) return {b.y - a.y, a.x - b.x};
    return {(b.y - a.y) / length, (a.x - b.x) / length};
}

float Geometry2D::TriangleArea(FloatVector2 a, FloatVector2 b, FloatVector2 c) {
    return std::abs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) * 0.5f;
}

int32_t Geometry2D::Orientation(FloatVector2 a, FloatVector2 b, FloatVector2 c) {
    // Twice the signed area: (0,0), (1,0), (0,1) gives 1, swapping two corners gives -1, and
    // corners on one line give 0.
    const float cross = (c.y - a.y) * b.x + (b.y - c.y) * a.x + (a.y - b.y) * c.x;
    return (cross > 0) - (cross < 0);
}

Circle Geometry2D::Incenter(FloatVector2 a, FloatVector2 b, FloatVector2 c) {
    return TangentCircle(a, b, c, Distance(a, b));
}

Circle Geometry2D::Excenter(FloatVector2 a, FloatVector2 b, FloatVector2 c) {
    return TangentCircle(a, b, c, -Distance(a, b));
}

Circle Geometry2D::Circumcenter(FloatVector2 a, FloatVector2 b, FloatVector2 c) {
    const float bc = Distance(b, c), ca = Distance(c, a), ab = Distance(a, b);
    const float area = TriangleArea(a, b, c);
    // These weights add up to 16 times the squared area, hence the total below. For (3,0), (0,4),
    // (0,0) they are 288, 288 and 0 of 576, so the centre is (1.5, 2) and the radius 60 / 24 =
    // 2.5. Corners on one line have area 0 and no usable result.
    const float weights[] = {bc * bc * (ca * ca + ab * ab - bc * bc),
                             ca * ca * (ab * ab + bc * bc - ca * ca),
                             ab * ab * (bc * bc + ca * ca - ab * ab)};
    return {WeightedMean(a, b, c, weights, 16 * (area * area)), bc * ca * ab / (4 * area)};
}

MathVector3 Geometry2D::TriangleNormal(const MathVector3& a, const MathVector3& b, const MathVector3& c) {
    MathVector3 normal;
    normal.SetCross(MathVector3::Minus(b, a), MathVector3::Minus(c, a)).Normalize();
    return normal;
}

MathVector3 Geometry2D::ProjectPoint(const MathVector3& point, MathMatrix4& matrix, int32_t fieldOfView) {
    constexpr float ScreenCenter = 120;
    // The halving is done in whole numbers, so 45 counts as 22. A field of 90 gives a factor of
    // 120.
    const float factor = 1 / DegreeMath::Tan(static_cast<float>(fieldOfView / 2)) * ScreenCenter;
    matrix.TranslateVector(point);
    MathVector3 seen;
    matrix.TransformVector({}, seen);
    return {seen.x * factor / seen.z + ScreenCenter, seen.y * factor / seen.z + ScreenCenter, seen.z};
}

float Geometry2D::LaunchAngle(float speed, float gravity, float range) {
    const float sine = gravity * range / (speed * speed);
    // Solves range = speed² * sin(2 * angle) / gravity for the flatter angle. A target out of
    // reach gives not-a-number, but a sine below -1 makes Asin throw.
    return sine > 1 ? std::numeric_limits<float>::quiet_NaN() : DegreeMath::Asin(sine) * 0.5f;
}

float Geometry2D::LaunchRange(float speed, float gravity, float angle) {
    return 2 * (speed * DegreeMath::Sin(angle)) * (speed * DegreeMath::Cos(angle)) / gravity;
}

float Geometry2D::LaunchSpeed(float gravity, float angle, float range) {
    // The same equation solved for speed: gravity 10, angle 45 and range 40 give 20.
    return DegreeMath::Sqrt(range / (DegreeMath::Sin(2 * angle) / gravity));
}

int32_t Geometry2D::IntPow(int32_t base, int32_t exponent) {
    int32_t result = 1;
    // Squares the base for each binary digit of the exponent: 3 to the 5th is 3 * 81. An exponent
    // of 0 or less gives 1.
    for (; exponent > 0; exponent /= 2) {
        if (exponent % 2 == 1) result *= base;
        base *= base;
    }
    return result;
}

int64_t Geometry2D::IntSqrt(int64_t value) {
    constexpr int64_t LargestRoot = 3'037'000'499;
    if (value < 0 || value > LargestRoot * LargestRoot)
        throw IndexError("square root: " + std::to_string(value) + " is out of range");
    // For 0 the first loop below would never end, as no square is less than 0.
    if (value == 0) return 0;

    // The loops correct the estimate to the root rounded up. The result isn't always rounded down:
    // 8 starts at 3, swings between 2 and 3, and ends at 3, while 5 settles at 2.
    int64_t root = static_cast<int64_t>(std::sqrt(static_cast<double>(value)));
    while (root * root >= value) --root;
    while (root * root < value) ++root;
    // Between two squares these rounds can go back and forth; the number of them decides where they end.
    for (int round = 0; round < 10; ++round) root = (value / root + root) / 2;
    return root;
}

float Geometry2D::CubeRoot(float value) {
    return static_cast<float>(std::cbrt(double{value}));
}

void Geometry2D::BubbleSort(const Array<int32_t>& values) {
    std::sort(values.begin(), values.end());
}

Array<Array<int32_t>> Geometry2D::SortRows(const Array<Array<int32_t>>& rows, int32_t column,
                                           bool ascending) {
    RangeSort::QuickSort(rows, [column](const Array<int32_t>& a, const Array<int32_t>& b) {
        // Widened to 64 bits, as the difference of two int32_t values may not fit into 32.
        return int64_t{a[column]} - b[column];
    });
    if (ascending) return rows;
    // The caller's rows stay sorted upwards even when the answer is a descending copy.
    const Array<Array<int32_t>> reversed = rows.Copy();
    std::reverse(reversed.begin(), reversed.end());
    return reversed;
}

Geometry2D::Line Geometry2D::LinePoints(IntPair from, IntPair to) {
    const IntPair size{std::abs(to.x - from.x), std::abs(to.y - from.y)};
    const IntPair step{to.x < from.x ? -1 : 1, to.y < from.y ? -1 : 1};
    const bool xMajor = size.x >= size.y;
    // Every step goes along the longer axis, and now and then one along the shorter.
    const auto major = xMajor ? &IntPair::x : &IntPair::y;
    const auto minor = xMajor ? &IntPair::y : &IntPair::x;

    Line line{{}, xMajor};
    // Decides when the shorter axis moves. From (0,0) to (4,1) it starts at -2, reaches 0 after
    // one step, and so y moves on the step to x = 2.
    int32_t error = 2 * size.*minor - size.*major;
    for (;;) {
        line.points.push_back({from.x, from.y, 0});
        // Tested after the point is added, so both ends are included and equal ends give one
        // point.
        if (from.*major == to.*major) return line;
        from.*major += step.*major;
        if (error >= 0) {
            from.*minor += step.*minor;
            error -= 2 * size.*major;
        }
        error += 2 * size.*minor;
    }
}

}  // namespace vorel
