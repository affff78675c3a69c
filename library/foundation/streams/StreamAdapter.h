#pragma once

#include <cstddef>
#include <cstdint>
#include <streambuf>

#include "library/foundation/streams/InputStream.h"
#include "library/foundation/streams/OutputStream.h"

namespace vorel {

/// Lets a stream of the library, which must outlive it, serve where the standard library wants a buffer:
/// `std::istream(&adapter)`. The way back is `Wrap` of either stream.
class StreamAdapter : public std::streambuf {
public:
    explicit StreamAdapter(InputStream& input) : input(&input) {}
    explicit StreamAdapter(OutputStream& output) : output(&output) {}

protected:
    std::streamsize showmanyc() override;
    int_type underflow() override;
    std::streamsize xsgetn(char* target, std::streamsize count) override;

    int_type overflow(int_type byte) override;
    std::streamsize xsputn(const char* bytes, std::streamsize count) override;
    int sync() override;

    /// Of a stream that can't seek it still tells the position: the bytes that have passed.
    pos_type seekoff(off_type offset, std::ios::seekdir origin, std::ios::openmode) override;
    pos_type seekpos(pos_type target, std::ios::openmode mode) override;

private:
    InputStream* input = nullptr;
    OutputStream* output = nullptr;
    int64_t position = 0;
    char next = 0;  // looked at before it is taken
};

/// Where a `Seek` leads in data of that size; -1 outside it.
int64_t SeekTarget(int64_t offset, std::ios::seekdir origin, size_t position, size_t size);

}  // namespace vorel
