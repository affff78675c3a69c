/*
 * Joins the library's streams and the standard library's buffers in both directions. The two
 * wrapped streams own their buffer and let go of it on `Close`, so a null buffer is the closed
 * state that their methods check. `StreamAdapter` goes the other way and only points to its
 * stream, either an input or an output. When reading it holds at most one byte ahead, in `next`,
 * and both reading and seeking have to allow for that byte.
 */
#include "library/foundation/streams/StreamAdapter.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace vorel {
namespace {

class WrappedInput final : public InputStream {
public:
    explicit WrappedInput(std::unique_ptr<std::streambuf> buffer) : buffer(std::move(buffer)) {}

    size_t Read(std::span<uint8_t> target) override {
        if (!buffer) return 0;
        return static_cast<size_t>(buffer->sgetn(reinterpret_cast<char*>(target.data()), std::ssize(target)));
    }
    int32_t Available() const override {
        const int64_t left = buffer ? buffer->in_avail() : 0;
        // `in_avail` may answer -1, which becomes 0, and counts beyond the range of `int32_t` are
        // cut to its maximum.
        return static_cast<int32_t>(std::clamp<int64_t>(left, 0, std::numeric_limits<int32_t>::max()));
    }

    bool MarkSupported() const override {
        // A move by 0 changes nothing but tells whether the buffer can seek at all.
        return buffer && buffer->pubseekoff(0, std::ios::cur, std::ios::in) != -1;
    }
    void Mark(int32_t) override { marked = Seek(0, std::ios::cur); }
    void Reset() override {
        // Without a mark this goes to the start, as `marked` begins at 0. Where the seek fails,
        // the base class raises its error.
        if (Seek(marked, std::ios::beg) < 0) InputStream::Reset();
    }
    int64_t Seek(int64_t offset, std::ios::seekdir origin) override {
        return buffer ? int64_t{buffer->pubseekoff(offset, origin, std::ios::in)} : -1;
    }
    void Close() override { buffer = nullptr; }

private:
    std::unique_ptr<std::streambuf> buffer;  // null: closed
    int64_t marked = 0;
};

class WrappedOutput final : public OutputStream {
public:
    explicit WrappedOutput(std::unique_ptr<std::streambuf> buffer) : buffer(std::move(buffer)) {}

    void Write(std::span<const uint8_t> bytes) override {
        const std::streamsize count = std::ssize(bytes);
        // `sputn` may take only part of the bytes, on a full disk for one; a short count is an
        // error because `Write` promises all or nothing less than an exception.
        if (!buffer || buffer->sputn(reinterpret_cast<const char*>(bytes.data()), count) != count)
            throw IoError("stream: it takes no more bytes");
    }
    int64_t Seek(int64_t offset, std::ios::seekdir origin) override {
        return buffer ? int64_t{buffer->pubseekoff(offset, origin, std::ios::out)} : -1;
    }
    void Flush() override {
        if (buffer && buffer->pubsync() != 0) throw IoError("stream: what it holds back can't be written");
    }
    void Close() override {
        // Must come before the buffer goes, so that a failed write is still reported. In that case
        // the buffer is kept. On a second call `Flush` finds null and does nothing.
        Flush();
        buffer = nullptr;
    }

private:
    std::unique_ptr<std::streambuf> buffer;  // null: closed
};

}  // namespace

std::unique_ptr<InputStream> InputStream::Wrap(std::unique_ptr<std::streambuf> buffer) {
    return std::make_unique<WrappedInput>(std::move(buffer));
}

std::unique_ptr<OutputStream> OutputStream::Wrap(std::unique_ptr<std::streambuf> buffer) {
    return std::make_unique<WrappedOutput>(std::move(buffer));
}

std::streamsize StreamAdapter::showmanyc() {
    return input ? input->Available() : 0;
}

StreamAdapter::int_type StreamAdapter::underflow() {
    // The standard library calls this when the get area is empty, so `xsgetn` finds no held byte
    // and reads a fresh one into `next`. That byte then forms the whole get area.
    if (xsgetn(&next, 1) == 0) return traits_type::eof();
    setg(&next, &next, &next + 1);
    return traits_type::to_int_type(next);
}

std::streamsize StreamAdapter::xsgetn(char* target, std::streamsize count) {
    if (!input || count <= 0) return 0;
    // The get area is either empty or just `next`. After a peek, a request for 4 bytes takes the
    // held one and reads 3 from the stream.
    const size_t held = gptr() == egptr() ? 0 : 1;
    if (held > 0) *target = next;
    // Empties the get area, or the held byte would be delivered a second time.
    setg(nullptr, nullptr, nullptr);

    const size_t read =
        input->Fill({reinterpret_cast<uint8_t*>(target) + held, static_cast<size_t>(count) - held});
    // The held byte isn't added, as `underflow` counted it when it was read.
    position += static_cast<int64_t>(read);
    return static_cast<std::streamsize>(held + read);
}

StreamAdapter::int_type StreamAdapter::overflow(int_type byte) {
    // An end-of-file argument brings no byte to write; the answer must differ from `eof`, which
    // would mean failure.
    if (byte == traits_type::eof()) return traits_type::not_eof(byte);
    const char letter = traits_type::to_char_type(byte);
    return xsputn(&letter, 1) == 1 ? byte : traits_type::eof();
}

std::streamsize StreamAdapter::xsputn(const char* bytes, std::streamsize count) {
    if (!output) return 0;
    output->Write({reinterpret_cast<const uint8_t*>(bytes), static_cast<size_t>(count)});
    position += count;
    return count;
}

int StreamAdapter::sync() {
    if (output) output->Flush();
    return 0;
}

StreamAdapter::pos_type StreamAdapter::seekoff(off_type offset, std::ios::seekdir origin,
                                               std::ios::openmode) {
    const bool isRelative = origin == std::ios::cur;
    // The stream is ahead of the reader by the held byte. After a peek at position 5 it stands at
    // 6, so a relative move by 0 asks it for -1 and arrives at 5.
    const off_type held = isRelative ? egptr() - gptr() : 0;
    const int64_t target = input ? input->Seek(offset - held, origin) : output->Seek(offset, origin);
    // Without seeking, only the question for the current position can be answered, from the count
    // of bytes passed.
    if (target < 0) return isRelative && offset == 0 ? position - held : -1;
    // The held byte belongs to the old place and must not be read at the new one.
    setg(nullptr, nullptr, nullptr);
    return target;
}

StreamAdapter::pos_type StreamAdapter::seekpos(pos_type target, std::ios::openmode mode) {
    return seekoff(target, std::ios::beg, mode);
}

int64_t SeekTarget(int64_t offset, std::ios::seekdir origin, size_t position, size_t size) {
    const auto from = static_cast<int64_t>(origin == std::ios::beg   ? 0
                                           : origin == std::ios::cur ? position
                                                                     : size);
    // Both bounds are tested without adding offset and start, so huge offsets can't overflow. With
    // size 10 and position 4, a relative 6 gives 10, the end, which is allowed; 7 gives -1.
    return offset < -from || offset > static_cast<int64_t>(size) - from ? -1 : from + offset;
}

}  // namespace vorel
