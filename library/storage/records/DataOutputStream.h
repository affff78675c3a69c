#pragma once

#include "library/foundation/streams/OutputStream.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Writes numbers, the most significant byte first, and short texts to another stream, which must outlive it.
class DataOutputStream : public OutputStream {
public:
    explicit DataOutputStream(OutputStream& output) : output(output) {}

    void WriteBoolean(bool value) { WriteByte(value ? 1 : 0); }
    void WriteShort(int32_t value);  // the low 16 bits
    void WriteChar(int32_t value) { WriteShort(value); }
    void WriteInt(int32_t value);
    void WriteLong(int64_t value);
    void WriteFloat(float value);
    void WriteDouble(double value);
    /// The length in 16 bits, then UTF-8. A text of more than 65535 bytes raises an error and writes nothing.
    void WriteUtf(const Text& text);

    void Write(std::span<const uint8_t> bytes) override { output.Write(bytes); }
    int64_t Seek(int64_t offset, std::ios::seekdir origin) override { return output.Seek(offset, origin); }
    void Flush() override { output.Flush(); }
    /// Closes the stream below too.
    void Close() override { output.Close(); }

private:
    OutputStream& output;
};

}  // namespace vorel
