#pragma once

#include <cstdint>
#include <ios>
#include <memory>
#include <span>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// Takes bytes one after the other, from one thread at a time.
class OutputStream {
public:
    OutputStream() = default;
    OutputStream(const OutputStream&) = delete;
    OutputStream& operator=(const OutputStream&) = delete;
    virtual ~OutputStream() = default;

    /// Takes all of the bytes, or raises an error.
    virtual void Write(std::span<const uint8_t> bytes) = 0;

    /// Writes the low 8 bits.
    void WriteByte(int32_t value) {
        const auto byte = static_cast<uint8_t>(value);
        Write({&byte, 1});
    }
    void WriteBytes(const Bytes& bytes) { Write(bytes.Span()); }

    /// Goes on at another position and returns that; -1 where the stream can't.
    virtual int64_t Seek(int64_t /*offset*/, std::ios::seekdir /*origin*/) { return -1; }
    virtual void Flush() {}
    /// Ends the use of the stream. A second call does nothing.
    virtual void Close() {}

    // Nothing asks for these now

    /// Writes to a buffer of the standard library, a file for one, which goes when the stream is closed.
    static std::unique_ptr<OutputStream> Wrap(std::unique_ptr<std::streambuf> buffer);
    void WriteRange(const Bytes& bytes, int32_t offset, int32_t count) { Write(bytes.Range(offset, count)); }
};

}  // namespace vorel
