/*
 * Builds the convenient ways of reading on the one virtual `Read`, which may deliver less than was
 * asked for and says 0 only at the end. `Fill` and `Skip` therefore repeat it, while the methods
 * that make a single request turn the 0 into -1. Marks are refused here until a derived stream
 * overrides them.
 */
#include "library/foundation/streams/InputStream.h"

#include <algorithm>
#include <array>
#include <string>

namespace vorel {

size_t InputStream::Fill(std::span<uint8_t> target) {
    size_t filled = 0;
    while (filled < target.size()) {
        // With 10 bytes wanted, reads of 4, 4 and 0 fill 8. An empty target ends the loop before
        // any read.
        const size_t count = Read(target.subspan(filled));
        if (count == 0) break;
        filled += count;
    }
    return filled;
}

void InputStream::ReadExactly(std::span<uint8_t> target) {
    const size_t filled = Fill(target);
    // The bytes that did arrive are already in the target when the error is raised.
    if (filled < target.size())
        ThrowEndOfStream(static_cast<int64_t>(target.size()), static_cast<int64_t>(filled));
}

int32_t InputStream::ReadByte() {
    uint8_t byte;
    return Read({&byte, 1}) == 0 ? -1 : byte;
}

int32_t InputStream::ReadInto(const Bytes& target) {
    return ReadIntoRange(target, 0, target.Length());
}

int32_t InputStream::ReadIntoRange(const Bytes& target, int32_t offset, int32_t count) {
    const size_t read = Read(target.Range(offset, count));
    return read == 0 ? -1 : static_cast<int32_t>(read);
}

int64_t InputStream::Skip(int64_t count) {
    std::array<uint8_t, 4096> dropped;
    // A negative count drops nothing and returns 0.
    int64_t left = std::max<int64_t>(count, 0);
    const int64_t wanted = left;
    while (left > 0) {
        // 10000 bytes go in requests of 4096, 4096 and 1808 if each is met in full.
        const size_t request = std::min<size_t>(dropped.size(), static_cast<size_t>(left));
        const size_t read = Read(std::span(dropped).first(request));
        if (read == 0) break;
        left -= static_cast<int64_t>(read);
    }
    return wanted - left;
}

void InputStream::Mark(int32_t) {}

void InputStream::Reset() {
    throw IoError("stream: cannot go back to a mark");
}

void InputStream::PopContext() {
    if (!contexts.empty()) contexts.pop_back();
}

void ThrowEndOfStream(int64_t expectedBytes, int64_t readBytes) {
    throw EndOfStreamError("stream: " + std::to_string(expectedBytes) + " bytes expected, " +
                           std::to_string(readBytes) + " left");
}

}  // namespace vorel
