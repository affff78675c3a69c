#pragma once

#include <any>
#include <cstddef>
#include <cstdint>
#include <ios>
#include <memory>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// A source of bytes, read from front to back by one thread at a time.
class InputStream {
public:
    InputStream() = default;
    InputStream(const InputStream&) = delete;
    InputStream& operator=(const InputStream&) = delete;
    virtual ~InputStream() = default;

    /// Takes up to as many bytes as the target holds and returns how many: 0 only at the end of the data.
    virtual size_t Read(std::span<uint8_t> target) = 0;
    /// How many bytes are certainly left. Readers of optional data take 0 for the end.
    virtual int32_t Available() const = 0;

    /// Fills the target as far as the data goes, and returns how far that is.
    size_t Fill(std::span<uint8_t> target);
    /// Fills the whole target, or raises an `EndOfStreamError`.
    void ReadExactly(std::span<uint8_t> target);

    /// Drops up to `count` bytes and returns how many there were.
    int64_t Skip(int64_t count);

    virtual bool MarkSupported() const { return false; }
    /// Notes the position that `Reset` returns to. No stream forgets it, however far it is read.
    virtual void Mark(int32_t readLimit);
    virtual void Reset();
    /// Goes on at another position and returns that; -1 where the stream can't.
    virtual int64_t Seek(int64_t /*offset*/, std::ios::seekdir /*origin*/) { return -1; }

    /// Ends the use of the stream, which has no more bytes from now on. A second call does nothing.
    virtual void Close() {}

    // Nothing asks for these now

    /// Reads a buffer of the standard library, a file for one, which goes when the stream is closed.
    static std::unique_ptr<InputStream> Wrap(std::unique_ptr<std::streambuf> buffer);
    /// The next byte, 0 to 255, or -1 at the end.
    int32_t ReadByte();
    /// One request of the array's length: the number of bytes read, or -1 when there were none.
    int32_t ReadInto(const Bytes& target);
    int32_t ReadIntoRange(const Bytes& target, int32_t offset, int32_t count);
    /// What the readers of the data have to know of it, the innermost last: above all its version.
    void PushContext(std::any context) { contexts.push_back(std::move(context)); }
    void PopContext();
    /// Empty when nothing was pushed.
    std::any CurrentContext() const { return contexts.empty() ? std::any() : contexts.back(); }

private:
    std::vector<std::any> contexts;
};

[[noreturn]] void ThrowEndOfStream(int64_t expectedBytes, int64_t readBytes);

}  // namespace vorel
