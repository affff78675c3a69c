#pragma once

#include "library/foundation/streams/InputStream.h"

namespace vorel {

/// Reads an array in place: what is changed in the array changes for the reader.
class ByteArrayInputStream : public InputStream {
public:
    explicit ByteArrayInputStream(const Bytes& bytes);
    ByteArrayInputStream(const Bytes& bytes, int32_t offset, int32_t count);

    size_t Read(std::span<uint8_t> target) override;
    int32_t Available() const override { return static_cast<int32_t>(left.size()); }

    bool MarkSupported() const override { return true; }
    void Mark(int32_t readLimit) override;
    void Reset() override { left = marked; }
    int64_t Seek(int64_t offset, std::ios::seekdir origin) override;
    void Close() override;

private:
    Bytes bytes;  // keeps alive what is left
    std::span<const uint8_t> all;
    std::span<const uint8_t> left;
    std::span<const uint8_t> marked;  // what was left then; at first all
};

}  // namespace vorel
