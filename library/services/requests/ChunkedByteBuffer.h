#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "library/foundation/streams/OutputStream.h"
#include "library/foundation/values/Error.h"

namespace vorel {

/// A `ChunkedByteBuffer` was written to after its end.
class BufferError : public IoError {
public:
    BufferError() : IoError("buffer: it was closed") {}
};

/// Collects much data without ever moving what is already written.
class ChunkedByteBuffer : public OutputStream {
public:
    explicit ChunkedByteBuffer(int32_t capacity = 0) { Reserve(capacity); }

    void Write(std::span<const uint8_t> bytes) override;
    /// Drops everything.
    void Close() override;
    /// Starts over, with the memory of a short content.
    void Reset();

    int32_t GetLength() const { return length; }
    Bytes ToByteArray() const { return CopyRange(0, length); }
    /// Copies to the front of the target, or into a new array when it is null, and returns it. Beyond the end
    /// there is nothing to copy: those bytes stay as they are.
    Bytes CopyRange(int32_t start, int32_t count, const Bytes& target = nullptr) const;

private:
    static constexpr size_t ChunkSize = 256;
    using Chunk = std::array<uint8_t, ChunkSize>;

    void Reserve(int32_t capacity);

    std::vector<std::unique_ptr<Chunk>> chunks;  // none once closed
    int32_t length = 0;
};

/// Packs single bits into bytes, the first into the lowest place.
class BitWriter {
public:
    void WriteBit(int32_t bit);  // its lowest bit
    void Reset();
    void Close() { buffer.Close(); }

    /// Of the bytes that are full.
    int32_t GetLength() const { return buffer.GetLength(); }
    // These fill the last byte with zeros: what is written afterwards begins a new one.
    Bytes ToByteArray();
    Bytes CopyRange(int32_t start, int32_t count, const Bytes& target = nullptr);

private:
    void Flush();

    ChunkedByteBuffer buffer;
    int32_t pending = 0;
    int32_t pendingBits = 0;  // 0 to 7
};

}  // namespace vorel
