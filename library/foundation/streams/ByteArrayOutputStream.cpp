/*
 * Collects written bytes in one buffer that grows when needed. Writing happens at `position`,
 * which `Seek` can move back, while `size` marks the end of what counts as written.
 */
#include "library/foundation/streams/ByteArrayOutputStream.h"

#include <algorithm>
#include <limits>
#include <string>
#include <utility>

#include "library/foundation/streams/StreamAdapter.h"

namespace vorel {

ByteArrayOutputStream::ByteArrayOutputStream(int32_t capacity) {
    if (capacity < 0) throw IndexError("stream: capacity " + std::to_string(capacity));
    Grow(static_cast<size_t>(capacity));
}

void ByteArrayOutputStream::Write(std::span<const uint8_t> bytes) {
    // Subtracting avoids an overflow of the sum, but relies on `position` never exceeding
    // `capacity`.
    if (bytes.size() > capacity - position) {
        constexpr size_t Longest = std::numeric_limits<int32_t>::max();  // that an array can be
        if (bytes.size() > Longest - position) throw IoError("stream: more than 2 GB in memory");
        // Doubling keeps many small writes cheap. With capacity 100, position 90 and 30 new bytes,
        // 120 are needed and 200 are taken.
        Grow(std::max(position + bytes.size(), std::min(2 * capacity, Longest)));
    }
    std::copy(bytes.begin(), bytes.end(), buffer.get() + position);
    position += bytes.size();
    // Overwriting earlier bytes must not shorten the content, so the size only rises here.
    size = std::max(size, position);
}

int64_t ByteArrayOutputStream::Seek(int64_t offset, std::ios::seekdir origin) {
    const int64_t target = SeekTarget(offset, origin, position, size);
    if (target >= 0) position = static_cast<size_t>(target);
    return target;
}

Text ByteArrayOutputStream::ToText() const {
    return Text::FromUtf8({reinterpret_cast<const char*>(buffer.get()), size});
}

void ByteArrayOutputStream::Grow(size_t newCapacity) {
    auto larger = std::make_unique_for_overwrite<uint8_t[]>(newCapacity);
    // Only `size` bytes are carried over, so the new capacity must be at least that.
    std::copy_n(buffer.get(), size, larger.get());
    buffer = std::move(larger);
    capacity = newCapacity;
}

}  // namespace vorel
