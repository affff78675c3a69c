#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/streams/BigEndian.h"
#include "library/foundation/streams/InputStream.h"
#include "library/foundation/streams/OutputStream.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/NullableValue.h"
#include "library/foundation/values/Ref.h"
#include "library/storage/names/ObjectRegistry.h"
#include "library/storage/records/BinarySerializable.h"

namespace vorel {

struct MathVector3;

/// Takes back the context that `BinarySerializer::ReadHeader` gave a stream.
class HeaderScope {
public:
    HeaderScope() = default;
    explicit HeaderScope(InputStream& input) : input(&input) {}
    ~HeaderScope() { Dispose(); }
    HeaderScope(const HeaderScope&) = delete;
    HeaderScope& operator=(const HeaderScope&) = delete;

    // Nothing asks for these now

    void Dispose() {
        if (InputStream* stream = std::exchange(input, nullptr)) stream->PopContext();
    }

private:
    InputStream* input = nullptr;
};

/// Keeps `GameConfig::MapStreamText` from changing what its thread reads and writes, as long as it lives: for
/// what a server stores.
class PlainTextScope {
public:
    [[nodiscard]] PlainTextScope() { ++depth; }
    ~PlainTextScope() { --depth; }
    PlainTextScope(const PlainTextScope&) = delete;
    PlainTextScope& operator=(const PlainTextScope&) = delete;

    static bool IsOpen() { return depth > 0; }

private:
    static inline thread_local int depth = 0;
};

/// The one stored form of every value: numbers with the most significant byte first, texts and arrays after
/// their length, -1 standing for null. A file that one build writes must read back in every other.
///
/// Data that ends too early raises an `EndOfStreamError`, and lengths that cannot be a `FormatError`. No
/// length is believed before the data is there, so damaged files cost no more memory than sound ones.
class BinarySerializer {
public:
    // Numbers

    static void WriteByte(OutputStream& output, int32_t value) { output.WriteByte(value); }  // the low 8 bits
    static void WriteSByte(OutputStream& output, int8_t value) { output.WriteByte(value); }
    static void WriteInt16(OutputStream& output, int16_t value) { WriteBigEndian<int16_t>(output, value); }
    static void WriteInt32(OutputStream& output, int32_t value) { WriteBigEndian<int32_t>(output, value); }
    static void WriteInt64(OutputStream& output, int64_t value) { WriteBigEndian<int64_t>(output, value); }
    static void WriteSingle(OutputStream& output, float value) { WriteBigEndian<float>(output, value); }

    static int8_t ReadByte(InputStream& input) { return ReadBigEndian<int8_t>(input); }  // signed
    static uint8_t ReadUnsignedByte(InputStream& input) { return ReadBigEndian<uint8_t>(input); }
    static bool ReadBoolean(InputStream& input) { return ReadUnsignedByte(input) == 1; }
    static int16_t ReadInt16(InputStream& input) { return ReadBigEndian<int16_t>(input); }
    static uint16_t ReadUInt16(InputStream& input) { return ReadBigEndian<uint16_t>(input); }
    static int32_t ReadInt32(InputStream& input) { return ReadBigEndian<int32_t>(input); }
    static int64_t ReadInt64(InputStream& input) { return ReadBigEndian<int64_t>(input); }
    static float ReadSingle(InputStream& input) { return ReadBigEndian<float>(input); }

    // Bytes and texts

    /// The length in 32 bits, then the bytes.
    static void WriteByteArray(OutputStream& output, const Bytes& bytes);
    static Bytes ReadByteArray(InputStream& input);
    static Bytes ReadBytes(InputStream& input, int32_t count);
    static Bytes ReadToEnd(InputStream& input);

    /// The length of the UTF-8 form in 32 bits, then that form.
    static void WriteString(OutputStream& output, const Text& text);
    static Text ReadString(InputStream& input);

    // Objects that may be null: 1 and the object's own form, or 0

    template <typename Pointer>
    static void WriteOptional(OutputStream& output, const Pointer& object);
    template <std::derived_from<BinarySerializable> T>
    static std::unique_ptr<T> ReadOptional(InputStream& input);

    // Arrays: the number of elements in `countWidth` bytes (1, 2, 4 or 8), then the elements.
    // Elements can be numbers, flags, enumerations (in 32 bits), texts, arrays, `Ref`s to objects that are
    // `BinarySerializable`, and values with `Write` and `Read` of their own.

    template <typename T>
    static void WriteArray(OutputStream& output, const Array<T>& array, int32_t countWidth = 4);
    /// `ReadTypedArray<int32_t>` reads an `Array<int32_t>`. Data that ended before gives null.
    template <typename T>
    static Array<T> ReadTypedArray(InputStream& input, int32_t countWidth = 4);
    /// Reads over the first elements of an array that is there already, dropping those beyond its length, and
    /// returns it; null when null was stored. Data that ended before leaves the array as it is.
    template <typename T>
    static Array<T> ReadArray(InputStream& input, const Array<T>& existing, int32_t countWidth = 4);

    /// One value of a type that arrays can hold. An array on its own follows a byte that tells whether it is
    /// there. A vector or rectangle that is null comes back as its components alone.
    template <typename T>
    static void WriteValue(OutputStream& output, const T& value);
    template <typename T>
    static T ReadValue(InputStream& input);

    /// Rows of numbers, none of them null. The first byte is 1 for null, unlike everywhere else.
    static void WriteIntGrid(OutputStream& output, const Array<Array<int32_t>>& rows);

    // Nothing asks for these now

    // Numbers
    static void WriteUInt16(OutputStream& output, uint16_t value) { WriteBigEndian<uint16_t>(output, value); }
    static void WriteUInt32(OutputStream& output, uint32_t value) { WriteBigEndian<uint32_t>(output, value); }
    static void WriteUInt64(OutputStream& output, uint64_t value) { WriteBigEndian<uint64_t>(output, value); }
    static void WriteDouble(OutputStream& output, double value) { WriteBigEndian<double>(output, value); }
    static uint32_t ReadUInt32(InputStream& input) { return ReadBigEndian<uint32_t>(input); }
    static uint64_t ReadUInt64(InputStream& input) { return ReadBigEndian<uint64_t>(input); }
    static double ReadDouble(InputStream& input) { return ReadBigEndian<double>(input); }
    static int16_t ReadInt16LittleEndian(InputStream& input);
    static int32_t ReadInt32LittleEndian(InputStream& input);
    static int64_t ReadInt64LittleEndian(InputStream& input);
    /// A number stored as its ten-thousandths in 32 bits.
    static float ReadScaledSingle(InputStream& input);
    static void WriteMathVector3(OutputStream& output, const MathVector3& vector);
    static MathVector3 ReadMathVector3(InputStream& input);
    static MathVector3 ReadScaledMathVector3(InputStream& input);

    // Bytes and texts

    /// The bytes alone: the reader has to know how many there are, or takes all to the end.
    static void WriteBytesRaw(OutputStream& output, const Bytes& bytes) { output.WriteBytes(bytes); }
    /// Reads into the front of the buffer and returns it; null when `count` is -1.
    static Bytes ReadBytesInto(InputStream& input, const Bytes& buffer, int32_t count);

    // Objects that may be null

    /// Reads into an object that is there already; null when none was stored. Data that ended before leaves
    /// the object as it is.
    template <typename Pointer>
    static Pointer ReadOptionalInto(InputStream& input, Pointer object);

    // Objects that are named rather than stored: their number in the `ObjectRegistry`, or -1 for null
    template <typename T>
    static void WriteObjectId(OutputStream& output, const Ref<T>& object) {
        WriteInt32(output, object ? ObjectRegistry<T>::GetId(object) : -1);
    }
    template <typename T>
    static Ref<T> ReadObjectId(InputStream& input) {
        const int32_t id = ReadInt32(input);
        return id == -1 ? nullptr : ObjectRegistry<T>::GetObject(id);
    }

    // The version of a block of data
    static HeaderScope WriteHeader(OutputStream& output, int32_t version);
    /// Makes the version the stream's context for as long as the scope lives: 0 when the block has no header.
    [[nodiscard]] static HeaderScope ReadHeader(InputStream& input);

private:
    template <typename T>
    static constexpr bool IsNumber = std::is_arithmetic_v<T> && sizeof(T) <= 8 && !std::is_same_v<T, bool>;
    template <typename T>
    static constexpr bool IsArray = requires {
        requires std::is_same_v<T, Array<typename T::Element>>;
    };
    template <typename T>
    static constexpr bool IsRef = requires {
        requires std::is_same_v<T, Ref<typename T::element_type>>;
    };

    static void WriteCount(OutputStream& output, int64_t count, int32_t countWidth);
    static int32_t ReadCount(InputStream& input, int32_t countWidth);  // -1 for null
    /// For streams that don't tell how much is left: the memory grows with what arrives.
    static std::vector<uint8_t> Collect(InputStream& input, uint64_t size);

    template <typename T>
    static Array<T> ReadCountedArray(InputStream& input, int32_t countWidth);
    template <typename T>
    static Array<T> ReadElements(InputStream& input, int32_t count, int32_t countWidth);
    template <typename T>
    static Array<T> ReadNumbers(InputStream& input, int32_t count);
    static void ReadNumbersInto(InputStream& input, std::span<uint8_t> numbers, size_t width);
    static void WriteNumbers(OutputStream& output, std::span<const uint8_t> numbers, size_t width);
    template <typename T>
    static std::span<uint8_t> BytesOf(std::span<T> numbers) {
        return {reinterpret_cast<uint8_t*>(numbers.data()), numbers.size_bytes()};
    }
    template <typename T>
    static bool HoldsNumbers(const InputStream& input, int32_t count) {
        return static_cast<uint64_t>(count) * sizeof(T) <=
               static_cast<uint64_t>(std::max(input.Available(), 0));
    }
};

template <typename Pointer>
void BinarySerializer::WriteOptional(OutputStream& output, const Pointer& object) {
    output.WriteByte(object ? 1 : 0);
    if (object) object->Write(output);
}

template <std::derived_from<BinarySerializable> T>
std::unique_ptr<T> BinarySerializer::ReadOptional(InputStream& input) {
    if (!ReadBoolean(input)) return nullptr;
    auto object = std::make_unique<T>();
    object->Read(input);
    return object;
}

template <typename Pointer>
Pointer BinarySerializer::ReadOptionalInto(InputStream& input, Pointer object) {
    if (input.Available() <= 0) return object;
    if (!ReadBoolean(input)) return nullptr;
    if (!object) throw NullError("stored object: nothing to read it into");
    object->Read(input);
    return object;
}

template <typename T>
void BinarySerializer::WriteArray(OutputStream& output, const Array<T>& array, int32_t countWidth) {
    WriteCount(output, array.IsNull() ? -1 : array.Length(), countWidth);
    if (array.IsNull()) return;
    if constexpr (IsNumber<T>) {
        WriteNumbers(output, BytesOf(array.Span()), sizeof(T));
    } else {
        for (const T& element : array) {
            if constexpr (IsArray<T>)
                WriteArray(output, element, countWidth);
            else
                WriteValue(output, element);
        }
    }
}

template <typename T>
Array<T> BinarySerializer::ReadTypedArray(InputStream& input, int32_t countWidth) {
    return ReadArray<T>(input, nullptr, countWidth);
}

template <typename T>
Array<T> BinarySerializer::ReadArray(InputStream& input, const Array<T>& existing, int32_t countWidth) {
    if (input.Available() <= 0) return existing;
    if (existing.IsNull()) return ReadCountedArray<T>(input, countWidth);

    const int32_t count = ReadCount(input, countWidth);
    if (count < 0) return nullptr;
    if constexpr (IsNumber<T>) {
        if (count <= existing.Length() && HoldsNumbers<T>(input, count)) {
            ReadNumbersInto(input, BytesOf(existing.Range(0, count)), sizeof(T));
            return existing;
        }
    }
    const Array<T> stored = ReadElements<T>(input, count, countWidth);
    std::copy_n(stored.begin(), std::min(count, existing.Length()), existing.begin());
    return existing;
}

template <typename T>
void BinarySerializer::WriteValue(OutputStream& output, const T& value) {
    static_assert(!std::is_base_of_v<BinarySerializable, T>, "objects are stored through a Ref");
    if constexpr (IsArray<T>) {
        output.WriteByte(value.IsNull() ? 0 : 1);
        if (!value.IsNull()) WriteArray(output, value);
    } else if constexpr (std::is_same_v<T, bool>) {
        output.WriteByte(value ? 1 : 0);
    } else if constexpr (IsNumber<T>) {
        WriteBigEndian<T>(output, value);
    } else if constexpr (std::is_same_v<T, Text>) {
        WriteString(output, value);
    } else if constexpr (std::is_enum_v<T>) {
        WriteInt32(output, static_cast<int32_t>(value));
    } else if constexpr (IsRef<T>) {
        WriteOptional(output, value);
    } else if constexpr (NullableValue<T>) {
        T components = value;
        components.isNull = false;
        components.Write(output);
    } else {
        value.Write(output);
    }
}

template <typename T>
T BinarySerializer::ReadValue(InputStream& input) {
    static_assert(!std::is_base_of_v<BinarySerializable, T>, "objects are stored through a Ref");
    if constexpr (IsArray<T>) {
        return ReadBoolean(input) ? ReadCountedArray<typename T::Element>(input, 4) : T();
    } else if constexpr (std::is_same_v<T, bool>) {
        return ReadBoolean(input);
    } else if constexpr (IsNumber<T>) {
        return ReadBigEndian<T>(input);
    } else if constexpr (std::is_same_v<T, Text>) {
        return ReadString(input);
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(ReadInt32(input));
    } else if constexpr (IsRef<T>) {
        return ReadOptional<typename T::element_type>(input);
    } else {
        T value;
        value.Read(input);
        return value;
    }
}

template <typename T>
Array<T> BinarySerializer::ReadCountedArray(InputStream& input, int32_t countWidth) {
    const int32_t count = ReadCount(input, countWidth);
    return count < 0 ? nullptr : ReadElements<T>(input, count, countWidth);
}

template <typename T>
Array<T> BinarySerializer::ReadElements(InputStream& input, int32_t count, int32_t countWidth) {
    if constexpr (IsNumber<T>) {
        return ReadNumbers<T>(input, count);
    } else if constexpr (std::is_same_v<T, bool>) {
        const Bytes flags = ReadNumbers<uint8_t>(input, count);
        Array<bool> elements(count);
        std::transform(flags.begin(), flags.end(), elements.begin(), [](uint8_t flag) { return flag == 1; });
        return elements;
    } else {
        std::vector<T> elements;  // grows with the data, whatever the count says
        for (int32_t i = 0; i < count; ++i) {
            if constexpr (IsArray<T>)
                elements.push_back(ReadCountedArray<typename T::Element>(input, countWidth));
            else
                elements.push_back(ReadValue<T>(input));
        }
        return Array<T>::Of(elements);
    }
}

template <typename T>
Array<T> BinarySerializer::ReadNumbers(InputStream& input, int32_t count) {
    if (HoldsNumbers<T>(input, count)) {
        const Array<T> numbers = Array<T>::Uninitialized(count);
        ReadNumbersInto(input, BytesOf(numbers.Span()), sizeof(T));
        return numbers;
    }
    const std::vector<uint8_t> bytes = Collect(input, static_cast<uint64_t>(count) * sizeof(T));
    const Array<T> numbers = Array<T>::Uninitialized(count);
    SwapBigEndian(bytes, BytesOf(numbers.Span()), sizeof(T));
    return numbers;
}

}  // namespace vorel
