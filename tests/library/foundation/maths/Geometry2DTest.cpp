#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "library/foundation/maths/Geometry2D.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

TEST(Geometry2D, TellsInsideFromTouching) {
    const IntRect rect{10, 0, 20, 20};
    EXPECT_FALSE(Geometry2D::PointInRectExclusive(10, 5, rect));
    EXPECT_TRUE(Geometry2D::PointInRectExclusive(29, 5, rect));
    EXPECT_FALSE(Geometry2D::PointInRectExclusive(30, 5, rect));

    const struct {
        const char* name;
        IntRect other;
        bool expected;
    } cases[] = {
        {"corner on corner", {30, 20, 5, 5}, true},
        {"one to the right", {31, 0, 5, 5}, false},
        {"one above", {10, -6, 5, 5}, false},
        {"around it", {0, -10, 100, 100}, true},
        {"negative width, reaching back into it", {30, 0, -5, 5}, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Geometry2D::RectsTouch(rect, c.other), c.expected);
        EXPECT_EQ(Geometry2D::RectsTouch(c.other.ToFloatRect(), rect.ToFloatRect()), c.expected);
    }
}

TEST(Geometry2D, FindsPointsInPolygons) {
    const FloatVector2 square[] = {{0, 0}, {4, 0}, {4, 4}, {0, 4}};
    const struct {
        const char* name;
        FloatVector2 point;
        bool inTriangle, inSquare;
    } cases[] = {
        {"inside", {3, 1}, true, true},
        {"a corner", {4, 0}, true, false},
        {"the first edge", {2, 0}, true, false},
        {"the second edge", {4, 2}, true, true},
        {"beyond the triangle's long side", {1, 3}, false, true},
        {"outside", {5, 2}, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Geometry2D::PointInTriangle(c.point, square[0], square[1], square[2]), c.inTriangle);
        EXPECT_EQ(Geometry2D::PointInTriangle(c.point, square[2], square[1], square[0]), c.inTriangle);
        EXPECT_EQ(Geometry2D::PointInConvexPolygon(square, c.point), c.inSquare);
    }
}

TEST(Geometry2D, MeasuresRoundShapes) {
    EXPECT_TRUE(Geometry2D::WithinDistance({0, 0}, {3, 4}, 5));
    EXPECT_FALSE(Geometry2D::WithinDistance({0, 0}, {3, 4}, 4.9f));
    EXPECT_TRUE(Geometry2D::CirclesTouch({{0, 0}, 2}, {{3, 4}, 3}));
    EXPECT_TRUE(Geometry2D::PointInBox({1, 2, 3}, {1, 0, 0}, {5, 5, 3}));
    EXPECT_FALSE(Geometry2D::PointInBox({1, 2, 4}, {1, 0, 0}, {5, 5, 3}));
}

TEST(Geometry2D, CrossesSegments) {
    const struct {
        const char* name;
        IntPair a1, a2, b1, b2;
        bool cross;
        IntPair point;
    } cases[] = {
        {"diagonals", {0, 0}, {4, 4}, {0, 4}, {4, 0}, true, {2, 2}},
        {"fraction cut off", {1, 0}, {1, 4}, {0, 3}, {4, 1}, true, {1, 2}},
        {"shared end", {0, 0}, {2, 2}, {2, 2}, {3, 0}, true, {2, 2}},
        {"one after the other", {0, 0}, {1, 0}, {2, 0}, {3, 0}, false, IntPair::Null},
        {"over each other", {0, 0}, {2, 0}, {1, 0}, {3, 0}, true, IntPair::Null},
        {"short of the other", {0, 0}, {1, 1}, {0, 4}, {4, 0}, false, IntPair::Null},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(
            Geometry2D::SegmentsCross(
                c.a1.ToFloatVector2(), c.a2.ToFloatVector2(), c.b1.ToFloatVector2(), c.b2.ToFloatVector2()),
            c.cross);
        EXPECT_EQ(Geometry2D::SegmentsIntersectPoint(c.a1, c.a2, c.b1, c.b2), c.point);
    }

    const SegmentHit hit = Geometry2D::SegmentsIntersectPoint(FloatVector3{1, 0, 9}, {1, 4}, {0, 3}, {4, 1});
    EXPECT_EQ(hit.point, (FloatVector3{1, 2.5f, 9}));
    EXPECT_EQ(hit.t, 1);
}

TEST(Geometry2D, CrossesRectanglesAndCircles) {
    const FloatRect rect{0, 0, 10, 10};
    EXPECT_TRUE(Geometry2D::SegmentRectCross({5, 5}, {6, 6}, rect));
    EXPECT_TRUE(Geometry2D::SegmentRectCross({-1, 5}, {11, 5}, rect));
    EXPECT_FALSE(Geometry2D::SegmentRectCross({-1, 10}, {1, 12}, rect));

    const Circle circle{{0, 0}, 1};
    const SegmentHit hit = Geometry2D::SegmentCircleHit({-5, 0, 0}, {5, 0, 10}, circle);
    EXPECT_FLOAT_EQ(hit.t, 0.4f);
    EXPECT_EQ(hit.point, (FloatVector3{-1, 0, 4}));
    EXPECT_FALSE(Geometry2D::SegmentCircleHit({0, 0, 0}, {5, 0, 0}, circle)) << "starts inside";
    EXPECT_FALSE(Geometry2D::SegmentCircleHit({-5, 2, 0}, {5, 2, 0}, circle)) << "passes by";
    EXPECT_FALSE(Geometry2D::SegmentCircleHit({-5, 0, 0}, {-5, 0, 1}, circle)) << "goes nowhere";
}

TEST(Geometry2D, WorksWithEndlessLines) {
    EXPECT_EQ(Geometry2D::LineIntersection({0, 0}, {1, 1}, {6, 0}, {5, 1}), (FloatVector2{3, 3}));
    EXPECT_FALSE(std::isfinite(Geometry2D::LineIntersection({0, 0}, {1, 0}, {0, 1}, {1, 1}).x));

    EXPECT_EQ(Geometry2D::ProjectOnLine({0, 0, 0}, {10, 0, 20}, {15, 5}).point, (FloatVector3{15, 0, 30}));
    EXPECT_FALSE(Geometry2D::ProjectOnLine({1, 1, 0}, {1, 1, 5}, {5, 5}));
}

TEST(Geometry2D, CountsAnglesClockwiseFromTheYAxis) {
    const struct {
        FloatVector2 direction;
        float expected;
    } cases[] = {
        {{0, 0}, 0},
        {{0, 1}, 0},
        {{1, 1}, 45},
        {{1, 0}, 90},
        {{-0.0f, -1}, 180},
        {{-1, -1}, 225},
        {{-1, 0}, 270},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.direction);
        EXPECT_EQ(Geometry2D::AngleOf(c.direction), c.expected);
    }
    EXPECT_EQ(Geometry2D::AngleBetween({1, 0}, {0, 3}), 90);
    EXPECT_EQ(Geometry2D::AngleBetween({0, 1}, {1, 0}), 270);
    EXPECT_EQ(Geometry2D::AngleBetween({1, 0}, {2, 0}), 0);
    EXPECT_TRUE(std::isnan(Geometry2D::AngleBetween({0, 0}, {2, 0})));
    EXPECT_EQ(Geometry2D::AngleDifference(350, 10), 20);
    EXPECT_EQ(Geometry2D::AngleDifference(10, 350), 20);
    EXPECT_EQ(Geometry2D::AngleDifference(10, 170), 160);
}

TEST(Geometry2D, KnowsTriangles) {
    const FloatVector2 a{0, 0}, b{4, 0}, c{0, 3};
    const auto expectCircle = [](const Circle& circle, FloatVector2 center, float radius) {
        EXPECT_FLOAT_EQ(circle.center.x, center.x);
        EXPECT_FLOAT_EQ(circle.center.y, center.y);
        EXPECT_FLOAT_EQ(circle.radius, radius);
    };
    EXPECT_EQ(Geometry2D::TriangleArea(a, b, c), 6);
    EXPECT_EQ(Geometry2D::Orientation(a, b, c), 1);
    EXPECT_EQ(Geometry2D::Orientation(a, c, b), -1);
    expectCircle(Geometry2D::Incenter(a, b, c), {1, 1}, 1);
    expectCircle(Geometry2D::Circumcenter(a, b, c), {2, 1.5f}, 2.5f);
    expectCircle(Geometry2D::Excenter(a, b, c), {3, -3}, 3);
    EXPECT_EQ(Geometry2D::TriangleNormal({0, 0, 0}, {4, 0, 0}, {0, 3, 0}), (MathVector3{0, 0, 1}));
    EXPECT_EQ(Geometry2D::PerpendicularUnit({1, 1}, {1, 5}), (FloatVector2{1, 0}));
    EXPECT_EQ(Geometry2D::CornerDot(IntPair{1, 1}, IntPair{3, 2}, IntPair{4, 5}), 10);
}

TEST(Geometry2D, ThrowsAndProjects) {
    EXPECT_TRUE(std::isnan(Geometry2D::LaunchAngle(10, 9.8f, 20)));
    EXPECT_FLOAT_EQ(Geometry2D::LaunchAngle(10, 10, 10), 45);
    EXPECT_FLOAT_EQ(Geometry2D::LaunchRange(10, 10, 45), 10);
    EXPECT_FLOAT_EQ(Geometry2D::LaunchSpeed(10, 45, 10), 10);

    MathMatrix4 matrix;
    const MathVector3 seen = Geometry2D::ProjectPoint({1, -2, 10}, matrix, 90);
    EXPECT_FLOAT_EQ(seen.x, 132);
    EXPECT_FLOAT_EQ(seen.y, 96);
    EXPECT_EQ(seen.z, 10);
}

TEST(Geometry2D, FindsWholeRootsAndPowers) {
    const struct {
        int64_t value, root;
    } cases[] = {{0, 0}, {1, 1}, {10, 3}, {15, 4}, {16, 4}, {9223372030926249001, 3037000499}};
    for (const auto& c : cases) EXPECT_EQ(Geometry2D::IntSqrt(c.value), c.root) << c.value;
    EXPECT_THROW(Geometry2D::IntSqrt(-1), IndexError);

    EXPECT_EQ(Geometry2D::IntPow(3, 0), 1);
    EXPECT_EQ(Geometry2D::IntPow(-3, 5), -243);
    EXPECT_EQ(Geometry2D::IntPow(3, 21), 1870418611) << "wraps";
    EXPECT_EQ(Geometry2D::CubeRoot(-27), -3);
}

TEST(Geometry2D, SortsRowsByAColumn) {
    const Array<int32_t> low{9, 1}, middle{5, 2}, high{7, 3};
    const Array<Array<int32_t>> rows{high, low, middle};
    const Array<Array<int32_t>> falling = Geometry2D::SortRows(rows, 1, false);
    EXPECT_EQ(falling[0], high);
    EXPECT_EQ(falling[2], low);
    EXPECT_EQ(rows[0], low);
    EXPECT_EQ(Geometry2D::SortRows(rows, 0, true), rows);
    EXPECT_EQ(rows[0], middle);
}

TEST(Geometry2D, DrawsLinesOfCells) {
    const struct {
        IntPair from, to;
        bool xMajor;
        std::vector<IntPlanarVector3> points;
    } cases[] = {
        {{0, 0}, {3, 1}, true, {{0, 0}, {1, 0}, {2, 1}, {3, 1}}},
        {{0, 0}, {-1, -3}, false, {{0, 0}, {0, -1}, {-1, -2}, {-1, -3}}},
        {{5, 5}, {3, 7}, true, {{5, 5}, {4, 6}, {3, 7}}},
        {{2, 2}, {2, 2}, true, {{2, 2}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.to);
        const Geometry2D::Line line = Geometry2D::LinePoints(c.from, c.to);
        EXPECT_EQ(line.xMajor, c.xMajor);
        EXPECT_EQ(line.points, c.points);
    }
}

}  // namespace
}  // namespace vorel
