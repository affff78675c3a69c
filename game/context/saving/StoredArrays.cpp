#include "game/context/saving/StoredArrays.h"

#include <algorithm>
#include <string>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::InputStream;
using vorel::OutputStream;

namespace {

template <typename T>
void WriteNumbers(OutputStream& output, std::span<const T> values) {
    WriteCount(output, values.size());
    for (const T value : values) BinarySerializer::WriteValue(output, value);
}

template <typename T>
std::vector<T> ReadNumbers(InputStream& input) {
    std::vector<T> values(static_cast<size_t>(ReadCount(input, sizeof(T))));
    for (T& value : values) value = BinarySerializer::ReadValue<T>(input);
    return values;
}

/// Answers whether the list is to follow.
bool WriteMarker(OutputStream& output, bool isPresent) {
    BinarySerializer::WriteValue(output, !isPresent);
    return isPresent;
}

bool ReadIsMissing(InputStream& input) {
    return BinarySerializer::ReadBoolean(input);
}

}  // namespace

int32_t ReadCount(InputStream& input, int32_t elementBytes) {
    const int32_t count = BinarySerializer::ReadInt32(input);
    return CheckRange(count, 0, input.Available() / elementBytes, "the length of a list");
}

void WriteCount(OutputStream& output, size_t count) {
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(count));
}

int32_t ReadInRange(InputStream& input, int32_t least, int32_t most, const char* what) {
    return CheckRange(BinarySerializer::ReadInt32(input), least, most, what);
}

int32_t CheckRange(int32_t value, int32_t least, int32_t most, const char* what) {
    if (value < least || value > most)
        throw vorel::FormatError(std::string("save: ") + what + " can't be " + std::to_string(value));
    return value;
}

void WriteIntArrayBare(OutputStream& output, std::span<const int32_t> values) {
    WriteNumbers(output, values);
}

std::vector<int32_t> ReadIntArrayBare(InputStream& input) {
    return ReadNumbers<int32_t>(input);
}

void ReadIntArrayBareInto(InputStream& input, std::span<int32_t> values) {
    const auto count = static_cast<int32_t>(values.size());
    ReadInRange(input, count, count, "the length of a fixed list");
    for (int32_t& value : values) value = BinarySerializer::ReadInt32(input);
}

void WriteLongArrayBare(OutputStream& output, std::span<const int64_t> values) {
    WriteNumbers(output, values);
}

std::vector<int64_t> ReadLongArrayBare(InputStream& input) {
    return ReadNumbers<int64_t>(input);
}

void WriteJaggedIntArrayBare(OutputStream& output, const IntRows& rows) {
    WriteCount(output, rows.size());
    for (const std::vector<int32_t>& row : rows) WriteIntArrayBare(output, row);
}

IntRows ReadJaggedIntArrayBare(InputStream& input) {
    IntRows rows(static_cast<size_t>(ReadCount(input, sizeof(int32_t))));
    for (std::vector<int32_t>& row : rows) row = ReadIntArrayBare(input);
    return rows;
}

void WriteIntArray(OutputStream& output, std::optional<std::span<const int32_t>> values) {
    if (WriteMarker(output, values.has_value())) WriteIntArrayBare(output, *values);
}

std::optional<std::vector<int32_t>> ReadIntArray(InputStream& input) {
    if (ReadIsMissing(input)) return std::nullopt;
    return ReadIntArrayBare(input);
}

void WriteLongArray(OutputStream& output, std::optional<std::span<const int64_t>> values) {
    if (WriteMarker(output, values.has_value())) WriteLongArrayBare(output, *values);
}

std::optional<std::vector<int64_t>> ReadLongArray(InputStream& input) {
    if (ReadIsMissing(input)) return std::nullopt;
    return ReadLongArrayBare(input);
}

void WriteJaggedIntArray(OutputStream& output, const IntRows* rows) {
    if (WriteMarker(output, rows != nullptr)) WriteJaggedIntArrayBare(output, *rows);
}

std::optional<IntRows> ReadJaggedIntArray(InputStream& input) {
    if (ReadIsMissing(input)) return std::nullopt;
    return ReadJaggedIntArrayBare(input);
}

vorel::Bytes IntArrayToBytes(std::optional<std::span<const int32_t>> values) {
    vorel::ByteArrayOutputStream output;
    BinarySerializer::WriteArray(output, values ? vorel::Array<int32_t>::Of(*values) : nullptr);
    return output.ToByteArray();
}

std::optional<std::vector<int32_t>> BytesToIntArray(const vorel::Bytes& block) {
    vorel::ByteArrayInputStream input(block);
    const vorel::Array<int32_t> values = BinarySerializer::ReadTypedArray<int32_t>(input);
    if (values.IsNull()) return std::nullopt;
    return std::vector(values.begin(), values.end());
}

}  // namespace game
