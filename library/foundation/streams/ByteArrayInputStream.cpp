/*
 * Reads a range of an array through spans, without copying it. `left` shrinks from the front as
 * bytes are read, and marking, resetting and seeking only exchange or recompute that span.
 */
#include "library/foundation/streams/ByteArrayInputStream.h"

#include <algorithm>

#include "library/foundation/streams/StreamAdapter.h"

namespace vorel {

ByteArrayInputStream::ByteArrayInputStream(const Bytes& bytes)
    : ByteArrayInputStream(bytes, 0, bytes.Length()) {}

ByteArrayInputStream::ByteArrayInputStream(const Bytes& bytes, int32_t offset, int32_t count)
    : bytes(bytes), all(bytes.Range(offset, count)), left(all), marked(all) {}

size_t ByteArrayInputStream::Read(std::span<uint8_t> target) {
    const size_t count = std::min(target.size(), left.size());
    std::copy_n(left.begin(), count, target.begin());
    left = left.subspan(count);
    // Less than was asked for near the end, and 0 once nothing is left.
    return count;
}

void ByteArrayInputStream::Mark(int32_t) {
    marked = left;
}

int64_t ByteArrayInputStream::Seek(int64_t offset, std::ios::seekdir origin) {
    const int64_t target = SeekTarget(offset, origin, all.size() - left.size(), all.size());
    // Cut from `all`, not from `left`, so that seeking can also go backwards. A negative target
    // leaves the position alone.
    if (target >= 0) left = all.subspan(static_cast<size_t>(target));
    return target;
}

void ByteArrayInputStream::Close() {
    // The spans point into the array, so they are emptied before it is let go.
    all = left = marked = {};
    bytes = nullptr;
}

}  // namespace vorel
