/*
 * Stores a growing run of bytes in separate blocks of 256, with a writer for single bits on top.
 * The length is also the write position: divided by the block size it gives the block, and the
 * remainder gives the place in it. BitWriter hands over a byte once it has eight bits, and flushes
 * an unfinished one before its content is copied.
 */
#include "library/services/requests/ChunkedByteBuffer.h"

#include <algorithm>
#include <limits>
#include <string>

namespace vorel {

void ChunkedByteBuffer::Reserve(int32_t capacity) {
    if (capacity < 0) throw IndexError("buffer: capacity " + std::to_string(capacity));
    // Rounds up: 256 needs one block, 257 two. Even 0 gets one, because having none means closed.
    const size_t count = std::max<size_t>((static_cast<size_t>(capacity) + ChunkSize - 1) / ChunkSize, 1);
    while (chunks.size() < count) chunks.push_back(std::make_unique_for_overwrite<Chunk>());
}

void ChunkedByteBuffer::Write(std::span<const uint8_t> bytes) {
    if (chunks.empty()) throw BufferError();
    // Subtracting avoids an overflow of the sum. The check precedes the copying, so a refused
    // write changes nothing.
    if (bytes.size() > static_cast<size_t>(std::numeric_limits<int32_t>::max() - length))
        throw IndexError("buffer: more than it can hold");
    while (!bytes.empty()) {
        const size_t position = static_cast<size_t>(length) % ChunkSize;
        const size_t index = static_cast<size_t>(length) / ChunkSize;
        if (index == chunks.size()) chunks.push_back(std::make_unique_for_overwrite<Chunk>());
        // With 200 bytes stored, 300 more go in as 56, which fill the block, and then 244.
        const size_t count = std::min(bytes.size(), ChunkSize - position);
        std::copy_n(bytes.begin(), count, chunks[index]->begin() + position);
        length += static_cast<int32_t>(count);
        bytes = bytes.subspan(count);
    }
}

void ChunkedByteBuffer::Close() {
    chunks.clear();
    length = 0;
}

void ChunkedByteBuffer::Reset() {
    if (chunks.empty()) throw BufferError();
    // Keeps one block, so the buffer stays open.
    chunks.resize(1);
    length = 0;
}

Bytes ChunkedByteBuffer::CopyRange(int32_t start, int32_t count, const Bytes& target) const {
    if (start < 0) throw IndexError("buffer: a range from " + std::to_string(start));
    const Bytes result = target.IsNull() ? Bytes(count) : target;
    const auto available = static_cast<size_t>(std::max(length - start, 0));
    std::span<uint8_t> left = result.Range(0, count);
    // With a length of 10, a range of 5 from 8 copies 2 bytes; a start beyond the end copies none.
    left = left.first(std::min(left.size(), available));
    for (size_t position = static_cast<size_t>(start); !left.empty();) {
        const Chunk& chunk = *chunks[position / ChunkSize];
        const size_t offset = position % ChunkSize;
        const size_t part = std::min(left.size(), ChunkSize - offset);
        std::copy_n(chunk.begin() + offset, part, left.begin());
        left = left.subspan(part);
        position += part;
    }
    return result;
}

void BitWriter::WriteBit(int32_t bit) {
    // The bits 1, 0, 1 give 5.
    pending |= (bit & 1) << pendingBits;
    if (++pendingBits == 8) Flush();
}

void BitWriter::Flush() {
    // Keeps a copy made at a full byte from adding an empty one.
    if (pendingBits == 0) return;
    buffer.WriteByte(pending);
    pending = 0;
    pendingBits = 0;
}

void BitWriter::Reset() {
    buffer.Reset();
    pending = 0;
    pendingBits = 0;
}

Bytes BitWriter::ToByteArray() {
    Flush();
    return buffer.ToByteArray();
}
Bytes BitWriter::CopyRange(int32_t start, int32_t count, const Bytes& target) {
    Flush();
    return buffer.CopyRange(start, count, target);
}

}  // namespace vorel
