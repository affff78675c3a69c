#include <gtest/gtest.h>

#include <limits>

#include "library/foundation/maths/MathMatrix4.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

void ExpectNear(const MathVector3& actual, const MathVector3& expected) {
    EXPECT_NEAR(actual.x, expected.x, 1e-6f);
    EXPECT_NEAR(actual.y, expected.y, 1e-6f);
    EXPECT_NEAR(actual.z, expected.z, 1e-6f);
}

MathVector3 Transform(const MathMatrix4& matrix, const MathVector3& point) {
    MathVector3 result;
    matrix.TransformVector(point, result);
    return result;
}

TEST(MathVector3, Normalizes) {
    MathVector3 vector = {3, 0, 4};
    vector.Normalize();
    EXPECT_EQ(vector, (MathVector3{0.6f, 0, 0.8f}));

    MathVector3 tiny = {1e-30f, 0, 0};
    tiny.Normalize();
    EXPECT_EQ(tiny, (MathVector3{1e-30f, 0, 0}));

    MathVector3 zero;
    EXPECT_THROW(zero.Normalize(), Error);
}

TEST(MathVector3, CrossesWithItself) {
    MathVector3 vector = {1, 2, 3};
    EXPECT_EQ(vector.SetCross(vector, {4, 5, 6}), (MathVector3{-3, 6, -3}));
    EXPECT_EQ(vector.Dot({1, 1, 1}), 0);
}

TEST(MathMatrix4, AppliesTheLastOperationFirst) {
    MathMatrix4 matrix;
    EXPECT_EQ(Transform(matrix, {1, 2, 3}), (MathVector3{1, 2, 3}));
    matrix.Translate(10, 0, 0);
    EXPECT_EQ(Transform(matrix, {1, 2, 3}), (MathVector3{11, 2, 3}));
    matrix.Scale(2, 2, 2);
    EXPECT_EQ(Transform(matrix, {1, 2, 3}), (MathVector3{12, 4, 6}));

    float x = 1, z = 3;
    matrix.TransformXZ(x, z);
    EXPECT_EQ(x, 12);
    EXPECT_EQ(z, 6);
    EXPECT_EQ(matrix.Transposed()[12], 10);
    EXPECT_EQ(matrix.Get(3), 10);
}

TEST(MathMatrix4, TurnsByTheRightHand) {
    const struct {
        MathVector3 axis, point, expected;
    } cases[] = {
        {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},
        {{0, 0, 2}, {1, 0, 0}, {0, 1, 0}},
        {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
        {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
    };
    for (const auto& c : cases) {
        MathMatrix4 matrix;
        matrix.RotateAxis(c.axis, 90);
        ExpectNear(Transform(matrix, c.point), c.expected);
    }
}

TEST(MathMatrix4, LooksFromTheEyeToTheTarget) {
    MathMatrix4 matrix;
    MathVector3 up = {0, 2, 0};
    matrix.LookAt({0, 0, 0}, {0, 0, 1}, up);
    const MathMatrix4::Values expected = {-1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    MathMatrix4::Values values;
    matrix.CopyTo(values);
    EXPECT_EQ(values, expected);
    EXPECT_EQ(up, (MathVector3{0, 1, 0}));

    matrix.LookAt({5, 1, 2}, {5, 1, 9}, up);
    EXPECT_EQ(Transform(matrix, {5, 1, 9}), (MathVector3{0, 0, 7}));
}

TEST(MathMatrix4, StaysAsItIsAfterAnError) {
    constexpr float Infinity = std::numeric_limits<float>::infinity();
    MathMatrix4 matrix;
    matrix.Translate(1, 2, 3);
    const MathMatrix4::Values before = matrix.Transposed();
    MathVector3 up = {0, 1, 0};
    EXPECT_THROW(matrix.Rotate(0, 0, 0, 30), Error);
    EXPECT_THROW(matrix.Rotate(0, 0, 1, Infinity), Error);
    EXPECT_THROW(matrix.Scale(Infinity, 1, 1), Error);
    EXPECT_THROW(matrix.LookAt({1, 1, 1}, {1, 1, 1}, up), Error);
    EXPECT_THROW(matrix.LookAt({Infinity, 1, 1}, {1, 1, 1}, up), Error);
    EXPECT_THROW(matrix.Get(16), IndexError);
    EXPECT_THROW(matrix.Set(-1, 0), IndexError);
    EXPECT_THROW(matrix.SetValues(std::vector<float>(17)), IndexError);
    EXPECT_EQ(matrix.Transposed(), before);
}

}  // namespace
}  // namespace vorel
