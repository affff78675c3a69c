/*
 * Pins down the arithmetic, null handling, texts and stored bytes of the small value types:
 * vectors, rectangles, directions, colours and Fixed100. Stored and Restored pass a value through
 * BinarySerializer, one to bytes and the other back, so the byte lists here are the storage format
 * itself. If one of them has to change, data written earlier will no longer read the same. Many
 * cases sit on an edge, such as cut fractions, overflow or NaN, where two plausible
 * implementations would differ.
 */
#include <gtest/gtest.h>

#include <limits>

#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Fixed100.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

constexpr float NaN = std::numeric_limits<float>::quiet_NaN();
// It has no positive counterpart in 32 bits, so negating it or dividing it by -1 overflows.
constexpr int32_t MinInt = std::numeric_limits<int32_t>::min();

template <typename T>
std::vector<uint8_t> Stored(const T& value) {
    ByteArrayOutputStream output;
    BinarySerializer::WriteValue(output, value);
    const Bytes bytes = output.ToByteArray();
    return {bytes.begin(), bytes.end()};
}

template <typename T>
T Restored(const std::vector<uint8_t>& bytes) {
    ByteArrayInputStream input(Bytes::Of(bytes));
    return BinarySerializer::ReadValue<T>(input);
}

TEST(NullableValue, NullEqualsOnlyNull) {
    // Once both are null the components no longer count, so 1, 2, 3 equals the zeros of Null.
    EXPECT_EQ((IntVector3{1, 2, 3, true}), IntVector3::Null);
    EXPECT_NE((IntVector3{}), IntVector3::Null);
    EXPECT_NE((IntVector3{1, 2, 3}), (IntVector3{1, 2, 4}));
    // Components compare as plain floats, and NaN differs from itself.
    EXPECT_NE((FloatVector2{NaN, 0}), (FloatVector2{NaN, 0}));
    EXPECT_FALSE(FloatRect::Null);
    EXPECT_TRUE(FloatRect());
}

TEST(NullableValue, SaysWhetherResultsAreNull) {
    // Counting up changes the components and keeps the flag. Sums and negations make a new value
    // that is not null, even from two nulls.
    IntVector3 counted = IntVector3::Null;
    ++counted;
    EXPECT_TRUE(counted.isNull);
    EXPECT_EQ(counted.x, 1);
    EXPECT_EQ(IntVector3::Null + IntVector3::Null, IntVector3());
    EXPECT_EQ(-IntVector3::Null, IntVector3());
    EXPECT_EQ(IntPlanarVector3::Null.ToFloatVector3(), FloatVector3::Null);
    // Each component is cut towards zero, so -1.7 becomes -1 and not -2. The result is not null
    // although its source was.
    EXPECT_EQ((FloatVector3{-1.7f, 2.9f, 0.5f, true}.ToIntPlanarVector3()), (IntPlanarVector3{-1, 2, 0}));
    EXPECT_EQ(IntVector4::FromXyz(IntPlanarVector3::Null, 7), (IntVector4{0, 0, 0, 7}));
    EXPECT_EQ(FloatRect::Null.ToIntRect(), IntRect::Null);
}

TEST(NullableValue, IsStoredAsItsComponents) {
    // Four bytes for each component, the highest first: -5 is FF FF FF FB, which ends in 251.
    const std::vector<uint8_t> bytes = {0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 4, 255, 255, 255, 251};
    const IntVector5 vector{1, 2, 3, 4, -5};
    EXPECT_EQ(Stored(vector), bytes);
    EXPECT_EQ(Restored<IntVector5>(bytes), vector);
    EXPECT_EQ(Stored(FloatVector2{1, -2}), (std::vector<uint8_t>{0x3F, 0x80, 0, 0, 0xC0, 0, 0, 0}));
    EXPECT_EQ(Restored<IntPair>(Stored(IntPair{1, 2, true})), (IntPair{1, 2})) << "null is not stored";

    ByteArrayOutputStream output;
    // Writing a null directly throws before the first byte, so the stream stays empty. The
    // serializer above stores the bare components instead.
    EXPECT_THROW(IntPair::Null.Write(output), NullError);
    EXPECT_EQ(output.ToByteArray().Length(), 0);
}

TEST(MathVector3, IsReadInBothStoredForms) {
    ByteArrayOutputStream output;
    BinarySerializer::WriteMathVector3(output, {1, -0.5f, 3});
    // The second form holds whole ten-thousandths: -5000 stands for -0.5. Both forms lie in one
    // stream, so the second reads correctly only if the first took exactly its own bytes.
    for (const int32_t scaled : {10000, -5000, 0}) BinarySerializer::WriteInt32(output, scaled);
    ByteArrayInputStream input(output.ToByteArray());
    EXPECT_EQ(BinarySerializer::ReadMathVector3(input), (MathVector3{1, -0.5f, 3}));
    EXPECT_EQ(BinarySerializer::ReadScaledMathVector3(input), (MathVector3{1, -0.5f, 0}));
}

TEST(NullableValue, HasAText) {
    EXPECT_EQ((IntPair{1, -2}.ToString()), Text(u"(1, -2)"));
    EXPECT_EQ((FloatRect{0, 0.1f, 2.5f, 3}.ToString()), Text(u"(0, 0.1, 2.5, 3)"));
    EXPECT_EQ((IntVector5{1, 2, 3, 4, 5}.ToString()), Text(u"(1, 2, 3, 5, 4)"));
    EXPECT_EQ((IntRect::Null.ToString()), Text(u"null"));
}

TEST(Vector3, CalculatesByComponents) {
    const IntVector3 vector{7, -7, 9};
    // A plain number applies to each component: -7 * 2 - 1 is -15.
    EXPECT_EQ(vector * 2 - 1, (IntVector3{13, -15, 17}));
    EXPECT_EQ((vector * IntVector3{1, 0, -1}), (IntVector3{7, 0, -9}));
    // Whole numbers are cut towards zero: -7 / 2 gives -3.
    EXPECT_EQ(vector / 2, (IntVector3{3, -3, 4}));
    EXPECT_EQ((FloatVector3{1, 2, 3} / 2), (FloatVector3{0.5f, 1, 1.5f}));
    EXPECT_THROW(vector / 0, Error);
    // The quotient would not fit in 32 bits, which is undefined in C++ just like dividing by zero.
    // Both are reported as an Error.
    EXPECT_THROW((IntVector3{1, MinInt, 1} / -1), Error);
}

TEST(Vector3, IsMeasuredInThePlane) {
    const FloatVector3 vector{3, 4, 7};
    // Only x and y are measured: the root of 9 + 16 is 5. Normalized divides these two by the
    // length and passes the 7 on unchanged.
    EXPECT_EQ(vector.Magnitude(), 5);
    EXPECT_EQ(vector.Normalized(), (FloatVector3{0.6f, 0.8f, 7}));
    EXPECT_EQ((IntPlanarVector3{3, 4, 7}).Normalized(), (FloatVector3{0.6f, 0.8f, 7}));
    // There is no length to divide by here, and the null flag survives.
    EXPECT_EQ((FloatVector3{0, 0, 7, true}).Normalized(), FloatVector3::Null);
    EXPECT_EQ((IntPlanarVector3{1, 0, 9}.Cross({0, 1, 5})), 1);
    EXPECT_EQ((IntPlanarVector3{1, 0, 9}.Dot({0, 1, 5})), 0);
    // The second and third components change places.
    EXPECT_EQ(FloatVector3::FromVector({1, 2, 3}), (FloatVector3{1, 3, 2}));
}

TEST(Rect, ContainsItsLeftAndTopEdges) {
    // Position and size: x runs from 10 up to but not including 10 + 30 = 40, and y from 20 up to
    // but not including 60. A negative size holds no point at all.
    const IntRect rect{10, 20, 30, 40};
    const struct {
        const char* name;
        IntRect rect;
        int32_t x, y;
        bool expected;
    } cases[] = {
        {"first point", rect, 10, 20, true},
        {"last point", rect, 39, 59, true},
        {"left of it", rect, 9, 20, false},
        {"right edge", rect, 40, 20, false},
        {"bottom edge", rect, 10, 60, false},
        {"negative width", {10, 20, -5, 40}, 8, 20, false},
        {"null", {10, 20, 30, 40, true}, 10, 20, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(c.rect.Contains(c.x, c.y), c.expected);
        // The float rectangle must agree on the same points, edges included.
        EXPECT_EQ(c.rect.ToFloatRect().Contains(static_cast<float>(c.x), static_cast<float>(c.y)),
                  c.expected);
    }
}

TEST(Rect, MovesItsEdges) {
    IntRect rect{10, 0, 30, 0};
    // The left edge stays and the width follows: 5 - 10 is -5, so a rectangle may turn inside out.
    rect.SetRight(5);
    rect.SetBottom(9);
    EXPECT_EQ(rect, (IntRect{10, 0, -5, 9}));
    // Half the size is cut towards zero before it is added: 10 + (-5 / 2) = 8 and 0 + 9 / 2 = 4.
    EXPECT_EQ(rect.Center(), (IntPlanarVector3{8, 4, 0}));
    EXPECT_EQ(rect.FarCorner(), (IntPair{5, 9}));
    EXPECT_EQ((FloatRect{0, 0, 5, 7}).Center(), (FloatVector3{2.5f, 3.5f, 0}));
}

TEST(Rect, ScalesToTheTypeOfTheFactor) {
    const IntRect rect{1, 2, 3, -4};
    EXPECT_EQ(rect * 2, (IntRect{2, 4, 6, -8}));
    // A whole divisor keeps whole numbers, so 1 / 2 becomes 0. A float factor yields a FloatRect
    // and loses nothing.
    EXPECT_EQ(rect / 2, (IntRect{0, 1, 1, -2}));
    EXPECT_EQ(rect * 0.5f, (FloatRect{0.5f, 1, 1.5f, -2}));
    EXPECT_EQ(rect.ToFloatRect() / 2, (FloatRect{0.5f, 1, 1.5f, -2}));
    EXPECT_THROW(rect / 0, Error);
}

TEST(GridDirection, LeadsStraightToACell) {
    using enum GridDirection::Reach;
    // All start from (5, 5), and y grows downwards, so (5, 4) lies above. Cells off the row and
    // column have no direction, nor has the cell itself. With MinInt the distance exceeds 32 bits,
    // yet the answer must still be Left.
    const struct {
        IntPair to;
        GridDirection::Reach reach;
        int32_t expected;
    } cases[] = {
        {{5, 0}, Any, GridDirection::Up},
        {{5, 0}, Neighbours, GridDirection::None},
        {{5, 4}, Neighbours, GridDirection::Up},
        {{9, 5}, Any, GridDirection::Right},
        {{5, 6}, Neighbours, GridDirection::Down},
        {{MinInt, 5}, Any, GridDirection::Left},
        {{6, 6}, Any, GridDirection::None},
        {{5, 5}, Any, GridDirection::None},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.to);
        EXPECT_EQ(GridDirection::DirectionTo({5, 5}, c.to, c.reach), c.expected);
    }
}

TEST(ColorArgb, ClampsChannelsWhenMadeAndCutsThemWhenSet) {
    // 300 is held at FF and -5 at 00, while 128 is 80. The alpha left out counts as FF.
    EXPECT_EQ(ColorArgb(300, -5, 128), ColorArgb(static_cast<int32_t>(0xFFFF0080)));
    EXPECT_EQ(ColorArgb(1, 2, 3, 4).Value(), 0x04010203);
    ColorArgb color(1, 2, 3);
    // The setters keep the low eight bits: 256 becomes 0, and 427, which is 0x1AB, becomes AB.
    color.SetA(256);
    color.SetR(427);
    EXPECT_EQ(color.Value(), 0x00AB0203);
}

TEST(ColorArgb, ConvertsFloats) {
    // Values are held between 0 and 1, then cut: 0.5 * 255 = 127.5 gives 7F.
    EXPECT_EQ(ColorArgb(FloatColor{1, 0.5f, -1, 2}).Value(), static_cast<int32_t>(0xFFFF7F00));
    // As fractions are cut, a float slightly too small would lose a step, so each of the 256
    // values has to survive the way there and back.
    for (int32_t channel = 0; channel < 256; ++channel) {
        const ColorArgb color(channel, 255 - channel, 0, channel);
        EXPECT_EQ(ColorArgb(color.ToFloats()), color);
    }
}

TEST(Fixed100, TakesNumbersApart) {
    // Raw counts hundredths. The nearest float to 0.53 lies just below it, so the constructor cuts
    // it to 52 while FromFloat rounds to 53. A negative whole part makes the fraction negative
    // too: (-1, 50) is -150. Of a fraction of 123 the last two digits count, which gives 100 + 23.
    // One more than 21,474,836 would take the raw value past 2,147,483,647.
    const struct {
        const char* name;
        Fixed100 amount;
        int64_t raw;
    } cases[] = {
        {"a float below its decimal", Fixed100(0.53f), 52},
        {"the same, rounded", Fixed100::FromFloat(0.53f), 53},
        {"negative", Fixed100::FromFloat(-0.5f), -50},
        {"rounding up to the next whole", Fixed100::FromFloat(4.999f), 500},
        {"no number", Fixed100::FromFloat(NaN), 0},
        {"negative by its whole part", Fixed100(-1, 50), -150},
        {"negative by its fraction", Fixed100(0, -50), -50},
        {"more than two digits of fraction", Fixed100(1, 123), 123},
        {"the largest whole number that fits", Fixed100() + 21'474'836, 2'147'483'600},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(c.amount.Raw(), c.raw);
    }

    // Neither setter keeps the old sign: -1.50 turns into 0.50 or 1.05.
    Fixed100 whole(-1, 50), fraction(-1, 50);
    whole.SetWhole(0);
    fraction.SetFraction(5);
    EXPECT_EQ(whole.Raw(), 50);
    EXPECT_EQ(fraction.Raw(), 105);
}

TEST(Fixed100, CalculatesInTheTypeOfTheLeftOperand) {
    const Fixed100 amount(2, 75);
    EXPECT_EQ((amount + 3).Raw(), 575);
    // The left operand decides the type, so 3 + 2.75 is cut to 5, whereas amount + 3 keeps its
    // hundredths.
    EXPECT_EQ(3 + amount, 5);
    EXPECT_EQ(int64_t{10} * amount, 27);
    EXPECT_EQ(0.5f + amount, 3.25f);
    EXPECT_EQ(11 / amount, 4);
    // 275 * 275 / 100 is 756.25, and the rest is cut.
    EXPECT_EQ((amount * amount).Raw(), 756);
    EXPECT_EQ((amount / Fixed100(0, 50)).Raw(), 550);
    EXPECT_EQ((amount * 2.0f).Raw(), 550);
    // Adding -0.53f and subtracting 0.53f differ: 223 is 275 - 52, with the float cut to
    // hundredths, while 222 is 275 - 53.
    EXPECT_EQ((amount + -0.53f).Raw(), 223);
    EXPECT_EQ((amount - 0.53f).Raw(), 222);
    EXPECT_THROW(amount / 0, Error);
    EXPECT_THROW(1 / Fixed100(), Error);
}

TEST(Fixed100, ComparesWithPlainNumbers) {
    EXPECT_TRUE(Fixed100(3) == 3);
    EXPECT_TRUE(Fixed100(2, 75) < int64_t{3});
    // Equality first cuts the float to hundredths, as the constructor does, so 52 meets 52. The
    // order is decided without that cut, 0.52 against 0.53, so both this and the less-than below
    // hold.
    EXPECT_TRUE(Fixed100(0.53f) == 0.53f);
    EXPECT_FALSE(Fixed100::FromFloat(0.53f) == 0.53f);
    EXPECT_TRUE(Fixed100(0.53f) < 0.53f);
    // As with floats, no ordering holds against NaN.
    EXPECT_FALSE(Fixed100() < NaN);
    EXPECT_FALSE(Fixed100() >= NaN);
}

TEST(Fixed100, ReadsItsOwnText) {
    for (const int64_t raw : {0, 5, 50, 123, -105, -123456}) {
        const Fixed100 amount = Fixed100::FromRaw(raw);
        EXPECT_EQ(Fixed100::Parse(amount.ToString()), amount) << amount.ToString();
    }
    EXPECT_EQ(Fixed100::FromRaw(-5).ToString(), Text(u"-0.05"));
    // Digits after the point count as hundredths, so .5 means 5 and not 50. This is why ToString
    // pads with a zero, as in -0.05. The leading space and what follows the second point are
    // ignored.
    EXPECT_EQ(Fixed100::Parse(u" 1.5.x").Raw(), 105);
    EXPECT_THROW(Fixed100::Parse(u"1."), FormatError);
    EXPECT_THROW(Fixed100::Parse(nullptr), NullError);
    // The last text is a number, but too large for the whole part.
    for (const Text& text : {Text(), Text(u""), Text(u"1."), Text(u"x"), Text(u"3000000000")})
        EXPECT_FALSE(Fixed100::TryParse(text)) << text;
}

TEST(Fixed100, IsStoredIn64Bits) {
    const std::vector<uint8_t> bytes = {255, 255, 255, 255, 255, 255, 255, 251};
    EXPECT_EQ(Stored(Fixed100(0, -5)), bytes);
    EXPECT_EQ(Restored<Fixed100>(bytes).Raw(), -5);
}

}  // namespace
}  // namespace vorel
