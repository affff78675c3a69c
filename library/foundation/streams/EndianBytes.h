/*
 * Turns numbers into bytes and back by copying their bit pattern and reversing it only where the
 * wanted order differs from the machine's. The public functions merely fix the number type. The
 * work lies in three private templates: one makes a new array, one writes to the front of a given
 * array and one reads from the front of a view. Arrays that are too short end in an `IndexError`
 * before a byte is written. `ReverseIfLittleEndian` stands apart, since it turns raw bytes without
 * knowing their number type.
 */
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <span>
#include <string>

#include "library/foundation/lists/Array.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// Numbers to bytes and back, most significant byte first (`std::endian::big`) or as the machine keeps them
/// (`std::endian::native`). What is read or filled may be longer than the number: the rest is left alone.
class EndianBytes {
    using Order = std::endian;
    using View = std::span<const uint8_t>;

public:
    static Bytes FromUInt64(uint64_t value, Order order) { return From(value, order); }

    // The parameter's type fixes how much is written: 8 bytes here, so a 12-byte array keeps its
    // last 4.
    static Bytes FromInt64Into(int64_t value, Order order, Bytes to) { return Fill(value, order, to); }
    static Bytes FromInt32Into(int32_t value, Order order, Bytes to) { return Fill(value, order, to); }

    // `Number` occurs only in the result of `To`, where it can't be deduced, so it has to be
    // named.
    static int64_t ToInt64(View bytes, Order order) { return To<int64_t>(bytes, order); }
    static uint64_t ToUInt64(View bytes, Order order) { return To<uint64_t>(bytes, order); }
    static int32_t ToInt32(View bytes, Order order) { return To<int32_t>(bytes, order); }

    // Nothing asks for these now

    static Bytes FromInt64(int64_t value, Order order) { return From(value, order); }
    static Bytes FromDouble(double value, Order order) { return From(value, order); }
    static Bytes FromInt32(int32_t value, Order order) { return From(value, order); }
    static Bytes FromUInt32(uint32_t value, Order order) { return From(value, order); }
    static Bytes FromSingle(float value, Order order) { return From(value, order); }
    static Bytes FromInt16(int16_t value, Order order) { return From(value, order); }
    static Bytes FromUInt16(uint16_t value, Order order) { return From(value, order); }
    static Bytes FromUInt64Into(uint64_t value, Order order, Bytes to) { return Fill(value, order, to); }
    static Bytes FromDoubleInto(double value, Order order, Bytes to) { return Fill(value, order, to); }
    static Bytes FromUInt32Into(uint32_t value, Order order, Bytes to) { return Fill(value, order, to); }
    static Bytes FromSingleInto(float value, Order order, Bytes to) { return Fill(value, order, to); }
    static Bytes FromInt16Into(int16_t value, Order order, Bytes to) { return Fill(value, order, to); }
    static Bytes FromUInt16Into(uint16_t value, Order order, Bytes to) { return Fill(value, order, to); }
    static double ToDouble(View bytes, Order order) { return To<double>(bytes, order); }
    static uint32_t ToUInt32(View bytes, Order order) { return To<uint32_t>(bytes, order); }
    static float ToSingle(View bytes, Order order) { return To<float>(bytes, order); }
    // The sign depends on the type alone: FF FE in big-endian order is -2 here and 65534 from
    // `ToUInt16`.
    static int16_t ToInt16(View bytes, Order order) { return To<int16_t>(bytes, order); }
    static uint16_t ToUInt16(View bytes, Order order) { return To<uint16_t>(bytes, order); }
    /// The first `width` bytes between machine order and big-endian. An array of just that length is turned
    /// round in place.
    static Bytes ReverseIfLittleEndian(const Bytes& bytes, int32_t width) {
        if (Order::native == Order::big) return bytes;
        // This has to come before the cast to `size_t` below, which would turn a negative width
        // into a huge one.
        if (width < 0 || width > bytes.Length()) ThrowTooShort(bytes.Length(), width);
        // With a width of 4, the bytes 01 02 03 04 05 06 give 04 03 02 01; the last two don't
        // reach the result.
        const Bytes result =
            width == bytes.Length() ? bytes : Bytes::Of(bytes.Span().first(static_cast<size_t>(width)));
        std::reverse(result.begin(), result.end());
        return result;
    }

private:
    // On a little-endian machine the `int32_t` 258 lies in memory as 02 01 00 00; asked for in
    // big-endian order it becomes 00 00 01 02.
    template <typename Number>
    static std::array<uint8_t, sizeof(Number)> Split(Number value, Order order) {
        // The bits are taken as they are, without a numeric conversion, so a float or double keeps
        // its exact pattern.
        auto bytes = std::bit_cast<std::array<uint8_t, sizeof(Number)>>(value);
        if (order != Order::native) std::reverse(bytes.begin(), bytes.end());
        return bytes;
    }
    template <typename Number>
    static Bytes From(Number value, Order order) {
        return Bytes::Of(Split(value, order));
    }
    template <typename Number>
    static Bytes Fill(Number value, Order order, const Bytes& target) {
        // Checked before the copy, which knows no bounds of its own: a target of 7 bytes for an
        // `int64_t` is refused and stays unchanged.
        if (target.Span().size() < sizeof(Number)) ThrowTooShort(target.Length(), sizeof(Number));
        std::ranges::copy(Split(value, order), target.begin());
        return target;
    }
    template <typename Number>
    static Number To(View bytes, Order order) {
        if (bytes.size() < sizeof(Number)) ThrowTooShort(bytes.size(), sizeof(Number));
        std::array<uint8_t, sizeof(Number)> number;
        // The bytes go through a local array because the view is read-only and need not be aligned
        // for the number.
        std::copy_n(bytes.begin(), number.size(), number.begin());
        if (order != Order::native) std::reverse(number.begin(), number.end());
        return std::bit_cast<Number>(number);
    }
    [[noreturn]] static void ThrowTooShort(size_t length, size_t width) {
        throw IndexError("a number of " + std::to_string(width) + " bytes in an array of " +
                         std::to_string(length));
    }
};

}  // namespace vorel
