#include "library/foundation/ByteArrayInputStream.h"

#include <algorithm>

namespace vorel {

ByteArrayInputStream::ByteArrayInputStream(const Bytes& bytes)
    : ByteArrayInputStream(bytes, 0, bytes.Length()) {}

ByteArrayInputStream::ByteArrayInputStream(const Bytes& bytes, int32_t offset, int32_t count)
    : bytes(bytes), left(bytes.Range(offset, count)), marked(left) {}

size_t ByteArrayInputStream::Read(std::span<uint8_t> target) {
    const size_t count = std::min(target.size(), left.size());
    std::copy_n(left.begin(), count, target.begin());
    left = left.subspan(count);
    return count;
}

void ByteArrayInputStream::Mark(int32_t) {
    marked = left;
}

void ByteArrayInputStream::Close() {
    left = marked = {};
    bytes = nullptr;
}

}  // namespace vorel
