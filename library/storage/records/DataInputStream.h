#pragma once

#include "library/foundation/streams/InputStream.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Reads numbers, the most significant byte first, and short texts from another stream, which must outlive
/// it. A value that the data ends in raises an `EndOfStreamError`.
class DataInputStream : public InputStream {
public:
    explicit DataInputStream(InputStream& input) : input(input) {}

    int8_t ReadByte();
    uint8_t ReadUnsignedByte();
    int16_t ReadShort();
    int32_t ReadInt();

    size_t Read(std::span<uint8_t> target) override { return input.Read(target); }
    int32_t Available() const override { return input.Available(); }
    bool MarkSupported() const override { return input.MarkSupported(); }
    void Mark(int32_t readLimit) override { input.Mark(readLimit); }
    void Reset() override { input.Reset(); }
    int64_t Seek(int64_t offset, std::ios::seekdir origin) override { return input.Seek(offset, origin); }
    /// Closes the stream below too.
    void Close() override { input.Close(); }

    // Nothing asks for these now

    bool ReadBoolean();
    uint16_t ReadUnsignedShort();
    char16_t ReadChar();
    int32_t ReadIntLittleEndian();
    int64_t ReadLong();
    float ReadFloat();
    double ReadDouble();
    /// The counterpart of `WriteUtf`. Bytes that are missing at the end of the data read as zeros.
    Text ReadUtf();
    int64_t SkipBytes(int64_t count) { return Skip(count); }

private:
    InputStream& input;
};

}  // namespace vorel
