#pragma once

#include <cstddef>
#include <memory>

#include "library/foundation/streams/OutputStream.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Collects what is written to it. The bytes can still be taken after `Close`.
class ByteArrayOutputStream : public OutputStream {
public:
    ByteArrayOutputStream() = default;
    explicit ByteArrayOutputStream(int32_t capacity);

    void Write(std::span<const uint8_t> bytes) override;
    /// What is written from there on takes the place of what stood there.
    int64_t Seek(int64_t offset, std::ios::seekdir origin) override;

    int32_t Size() const { return static_cast<int32_t>(size); }
    /// A copy of everything written so far.
    Bytes ToByteArray() const { return Bytes::Of({buffer.get(), size}); }
    /// Starts over. The memory is kept for what comes next.
    void Reset() { position = size = 0; }

    // Nothing asks for these now

    /// Everything written so far, read as UTF-8.
    Text ToText() const;

private:
    void Grow(size_t newCapacity);

    std::unique_ptr<uint8_t[]> buffer;
    size_t position = 0;
    size_t size = 0;
    size_t capacity = 0;
};

}  // namespace vorel
