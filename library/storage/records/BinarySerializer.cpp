/*
 * Holds the parts of the stored form that need no template: byte arrays, texts, grids, version
 * headers, element counts and bulk numbers. The array templates in the header write and read a
 * count through WriteCount and ReadCount, then move numbers in blocks or, when the stream reports
 * too few bytes, through Collect. Reads consume the stream in the order of the writes, so a change
 * to one side needs the same change to the other.
 */
#include "library/storage/records/BinarySerializer.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string>

#include "library/foundation/maths/MathVector3.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/names/StoredTextTable.h"

namespace vorel {

namespace {

constexpr std::array<uint8_t, 3> HeaderMagic = {'v', 'd', 'h'};
constexpr int32_t NewestHeaderVersion = 1000;

// Has to stay a multiple of 8, the widest number, so that no number is split between two blocks:
// 16384 bytes hold 2048 of them.
constexpr size_t BlockSize = 16384;  // of numbers that are turned round while the cache holds them

}  // namespace

// ReadUInt16 takes the first byte as the high one, so the swap gives the little-endian value:
// bytes 34 12 are read as 0x3412 and become 0x1234.
int16_t BinarySerializer::ReadInt16LittleEndian(InputStream& input) {
    return static_cast<int16_t>(__builtin_bswap16(ReadUInt16(input)));
}

int32_t BinarySerializer::ReadInt32LittleEndian(InputStream& input) {
    return static_cast<int32_t>(__builtin_bswap32(ReadUInt32(input)));
}

int64_t BinarySerializer::ReadInt64LittleEndian(InputStream& input) {
    return static_cast<int64_t>(__builtin_bswap64(ReadUInt64(input)));
}

float BinarySerializer::ReadScaledSingle(InputStream& input) {
    // The division is done in double and narrowed once at the end; a stored 12345 gives about
    // 1.2345.
    return static_cast<float>(ReadInt32(input) / 10000.0);
}

void BinarySerializer::WriteMathVector3(OutputStream& output, const MathVector3& vector) {
    vector.Write(output);
}

MathVector3 BinarySerializer::ReadMathVector3(InputStream& input) {
    return ReadValue<MathVector3>(input);
}

MathVector3 BinarySerializer::ReadScaledMathVector3(InputStream& input) {
    // Braces keep the order of the calls
    return {ReadScaledSingle(input), ReadScaledSingle(input), ReadScaledSingle(input)};
}

void BinarySerializer::WriteByteArray(OutputStream& output, const Bytes& bytes) {
    // Null and empty stay distinct: null is stored as -1 with nothing after it, empty as 0.
    WriteInt32(output, bytes.IsNull() ? -1 : bytes.Length());
    if (!bytes.IsNull()) output.WriteBytes(bytes);
}

Bytes BinarySerializer::ReadByteArray(InputStream& input) {
    return ReadBytes(input, ReadInt32(input));
}

Bytes BinarySerializer::ReadBytes(InputStream& input, int32_t count) {
    if (count == -1) return nullptr;
    if (count < 0) throw FormatError("stored bytes: " + std::to_string(count) + " of them");
    // Going through ReadNumbers keeps a false count from allocating its full size before the data
    // has arrived.
    return ReadNumbers<uint8_t>(input, count);
}

Bytes BinarySerializer::ReadToEnd(InputStream& input) {
    // Available only sets the starting capacity; the loop ends when a read gives 0 bytes.
    ByteArrayOutputStream bytes(input.Available());
    std::array<uint8_t, 4096> block;
    while (const size_t count = input.Read(block)) bytes.Write(std::span(block).first(count));
    return bytes.ToByteArray();
}

Bytes BinarySerializer::ReadBytesInto(InputStream& input, const Bytes& buffer, int32_t count) {
    if (count == -1) return nullptr;
    input.ReadExactly(buffer.Range(0, count));
    // The whole buffer comes back, not a part of length count, and bytes beyond count keep their
    // old values.
    return buffer;
}

void BinarySerializer::WriteString(OutputStream& output, const Text& text) {
    // Recording comes before the null test, so null texts are passed on too. The bytes written are
    // those of the original text.
    if (GameConfig::MapStreamText) StoredTextTable::RecordStoredText(text);
    if (text.IsNull()) return WriteInt32(output, -1);
    const std::string bytes = text.ToUtf8();
    // This counts UTF-8 bytes, not characters: a text of one "é" stores 2.
    WriteInt32(output, static_cast<int32_t>(bytes.size()));
    output.Write({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

Text BinarySerializer::ReadString(InputStream& input) {
    const Bytes bytes = ReadByteArray(input);
    const Text text = bytes.IsNull() ? Text() : TextTools::DecodeText(bytes);
    return GameConfig::MapStreamText ? StoredTextTable::TranslateStoredText(text) : text;
}

void BinarySerializer::WriteIntGrid(OutputStream& output, const Array<Array<int32_t>>& rows) {
    output.WriteByte(rows.IsNull() ? 1 : 0);
    if (rows.IsNull()) return;
    WriteInt32(output, rows.Length());
    for (const Array<int32_t>& row : rows) {
        // WriteArray would store a null row as -1, which this form does not allow.
        if (row.IsNull()) throw NullError("grid: a row is missing");
        WriteArray(output, row);
    }
}

HeaderScope BinarySerializer::WriteHeader(OutputStream& output, int32_t version) {
    output.Write(HeaderMagic);
    WriteInt32(output, version);
    // The empty scope does nothing when it ends, since writing pushes no context.
    return HeaderScope();
}

// Looks for the 3 magic bytes and a 4-byte version. With fewer than 7 bytes available, nothing is
// consumed and the version is 0. Otherwise the position is marked first, so that a block without a
// header can be read again from its first byte.
HeaderScope BinarySerializer::ReadHeader(InputStream& input) {
    int32_t version = 0;
    if (input.Available() >= static_cast<int32_t>(HeaderMagic.size() + sizeof(version))) {
        input.Mark(HeaderMagic.size() + sizeof(version));
        std::array<uint8_t, HeaderMagic.size()> magic;
        input.ReadExactly(magic);
        // A wrong magic becomes -1 and so shares the rewind below with versions out of range, such
        // as 1001.
        version = magic == HeaderMagic ? ReadInt32(input) : -1;
        if (version < 0 || version > NewestHeaderVersion) {
            input.Reset();
            version = 0;
        }
    }
    // Pushed even for version 0, because the returned scope pops one context when it ends.
    input.PushContext(version);
    return HeaderScope(input);
}

void BinarySerializer::WriteCount(OutputStream& output, int64_t count, int32_t countWidth) {
    const int64_t limit = countWidth == 1   ? std::numeric_limits<int8_t>::max()
                          : countWidth == 2 ? std::numeric_limits<int16_t>::max()
                          : countWidth == 8 ? std::numeric_limits<int64_t>::max()
                                            : std::numeric_limits<int32_t>::max();
    // The limit itself is refused: one byte takes at most 126 elements, not 127. The -1 for null
    // passes.
    if (count >= limit)
        throw IndexError("stored array: " + std::to_string(count) + " elements where fewer than " +
                         std::to_string(limit) + " fit");
    switch (countWidth) {
        case 1:
            return WriteSByte(output, static_cast<int8_t>(count));
        case 2:
            return WriteInt16(output, static_cast<int16_t>(count));
        case 8:
            return WriteInt64(output, count);
        default:
            return WriteInt32(output, static_cast<int32_t>(count));
    }
}

// The narrow reads are signed, so a single byte FF comes back as -1, the mark for null. Eight-byte
// counts are checked against the 32-bit range before they are narrowed.
int32_t BinarySerializer::ReadCount(InputStream& input, int32_t countWidth) {
    const int64_t count = countWidth == 1   ? ReadByte(input)
                          : countWidth == 2 ? ReadInt16(input)
                          : countWidth == 8 ? ReadInt64(input)
                                            : ReadInt32(input);
    if (count < -1 || count > std::numeric_limits<int32_t>::max())
        throw FormatError("stored array: " + std::to_string(count) + " elements");
    return static_cast<int32_t>(count);
}

void BinarySerializer::ReadNumbersInto(InputStream& input, std::span<uint8_t> numbers, size_t width) {
    while (!numbers.empty()) {
        const std::span<uint8_t> block = numbers.first(std::min(numbers.size(), BlockSize));
        input.ReadExactly(block);
        // Swapping in place right after each block is read spares a second buffer; single bytes
        // have no order to change.
        if (width > 1) SwapBigEndian(block, block, width);
        numbers = numbers.subspan(block.size());
    }
}

// The source must stay unchanged, so wider numbers are swapped into a stack buffer. 40000 bytes go
// out as blocks of 16384, 16384 and 7232.
void BinarySerializer::WriteNumbers(OutputStream& output, std::span<const uint8_t> numbers, size_t width) {
    if (width == 1) return output.Write(numbers);
    std::array<uint8_t, BlockSize> buffer;
    while (!numbers.empty()) {
        const std::span<uint8_t> block = std::span(buffer).first(std::min(numbers.size(), BlockSize));
        SwapBigEndian(numbers.first(block.size()), block, width);
        output.Write(block);
        numbers = numbers.subspan(block.size());
    }
}

std::vector<uint8_t> BinarySerializer::Collect(InputStream& input, uint64_t size) {
    constexpr uint64_t FirstRequest = 65536;
    std::vector<uint8_t> bytes;
    while (bytes.size() < size) {
        const uint64_t begin = bytes.size();
        // The size starts at 65536 and then at most doubles, each step only after the previous one
        // was filled. For 1000000 bytes it goes 65536, 131072, 262144, 524288, 1000000.
        bytes.resize(std::min(size, begin + std::max(begin, FirstRequest)));
        const uint64_t end = begin + input.Fill(std::span(bytes).subspan(begin));
        // A short fill means the stream ended, so the error gets both the size wanted and the
        // bytes that arrived.
        if (end < bytes.size()) ThrowEndOfStream(static_cast<int64_t>(size), static_cast<int64_t>(end));
    }
    return bytes;
}

}  // namespace vorel
