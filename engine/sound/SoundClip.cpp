/*
 * Makes clips from Ogg Vorbis and reads them as stereo frames. `Decoder` feeds the library from a
 * `KeptFile` through callbacks. `Decode` unpacks all samples into the clip, while `Open` keeps the
 * file and notes only form and length; each `ClipReader` of such a clip then decodes piece by
 * piece with its own decoder. Faults found while a clip is made are thrown; later ones end in
 * silence.
 */
#include "engine/sound/SoundClip.h"

#include <SDL_endian.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <string>
#include <utility>

#include "engine/files/Files.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"

namespace engine {

namespace {

constexpr int64_t MaxSamples = 128 * 1024 * 1024;  // 24 minutes in stereo

[[noreturn]] void Refuse(const std::string& why) {
    throw FormatError("This is no sound in Ogg Vorbis: " + why);
}

// Holds only a view: the bytes must outlive it.
class FileInMemory : public KeptFile {
public:
    explicit FileInMemory(std::span<const uint8_t> content) : content(content) {}
    size_t Size() const override { return content.size(); }
    void Read(size_t offset, std::span<uint8_t> bytes) const override {
        std::copy_n(content.begin() + static_cast<ptrdiff_t>(offset), bytes.size(), bytes.begin());
    }

private:
    const std::span<const uint8_t> content;
};

}  // namespace

/// Reads a file in Ogg Vorbis, which must stay.
class ClipReader::Decoder {
public:
    explicit Decoder(const KeptFile& file) : file(file) {
        if (ov_open_callbacks(this, &state, nullptr, 0, {Read, Seek, nullptr, Tell}) != 0)
            Refuse("its head is damaged");
        // Set only once the opening has worked. From here on the state is cleared even if the next
        // check throws.
        guard.reset(&state);
        if (ov_streams(&state) != 1) Refuse("it holds several sounds");
    }
    // The library keeps `this` as its source and `guard` points into this object, so a copy would
    // still use the first one.
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    /// Of the file's form and length, without its samples.
    std::shared_ptr<SoundClip> MakeClip() {
        const vorbis_info& info = *ov_info(&state, -1);
        if (info.channels < 1 || info.channels > int{std::tuple_size_v<StereoFrame>})
            Refuse("it has " + std::to_string(info.channels) + " channels");
        if (info.rate < 1000 || info.rate > 192000)
            Refuse("it has " + std::to_string(info.rate) + " samples a second");
        const int64_t frames = ov_pcm_total(&state, -1);
        // Dividing the limit avoids an overflow in frames times channels: stereo may have
        // 67,108,864 frames.
        if (frames < 0 || frames > MaxSamples / info.channels) throw FormatError("The sound is too long");

        auto clip = std::make_shared<SoundClip>();
        clip->channels = info.channels;
        clip->rate = static_cast<int>(info.rate);
        clip->fileFrames = frames;
        return clip;
    }

    /// How many samples came: none at the end, and from a damage on.
    size_t Read(std::span<int16_t> samples) {
        int section = 0;
        const long length = isDamaged ? 0
                                      : ov_read(&state,
                                                reinterpret_cast<char*>(samples.data()),
                                                static_cast<int>(samples.size_bytes()),
                                                SDL_BYTEORDER == SDL_BIG_ENDIAN,
                                                sizeof(int16_t),
                                                1,
                                                &section);
        // The plain end sets this too. Until `Rewind`, further reads then give 0 without asking
        // the library.
        isDamaged = length <= 0;
        return isDamaged ? 0 : static_cast<size_t>(length) / sizeof(int16_t);
    }
    void Rewind() { isDamaged = ov_pcm_seek(&state, 0) != 0; }

    // A file cut between two pages may decode without an error, but lacks the mark of the last
    // page.
    bool HasMetItsEnd() const { return state.os.e_o_s != 0; }

private:
    static size_t Read(void* target, size_t size, size_t count, void* source) {
        Decoder& self = *static_cast<Decoder*>(source);
        // Can't wrap below zero, since `Seek` refuses places behind the end and reading stops
        // there.
        const size_t taken = std::min(self.file.Size() - self.position, size * count);
        try {
            self.file.Read(self.position, {static_cast<uint8_t*>(target), taken});
        } catch (const Error& error) {  // the library is written in C
            // No exception may pass through C code, so a failed read looks like the end of the
            // file.
            Log(error.what());
            return 0;
        }
        self.position += taken;
        return taken / size;
    }
    static int Seek(void* source, ogg_int64_t offset, int whence) {
        Decoder& self = *static_cast<Decoder*>(source);
        const size_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? self.position : self.file.Size();
        // A negative offset wraps round and back: from 1000, -100 gives 900. A place before the
        // start becomes a huge number and is refused like one behind the end.
        const size_t place = from + static_cast<size_t>(offset);
        if (place > self.file.Size()) return -1;
        self.position = place;
        return 0;
    }
    static long Tell(void* source) { return static_cast<long>(static_cast<Decoder*>(source)->position); }

    const KeptFile& file;
    size_t position = 0;
    OggVorbis_File state;
    std::unique_ptr<OggVorbis_File, decltype(&ov_clear)> guard = {nullptr, ov_clear};
    bool isDamaged = false;
};

std::shared_ptr<SoundClip> SoundClip::Decode(std::span<const uint8_t> file) {
    const FileInMemory source(file);
    ClipReader::Decoder decoder(source);
    const auto clip = decoder.MakeClip();
    const auto total = static_cast<size_t>(clip->fileFrames * clip->channels);
    std::array<int16_t, 8192> block;
    while (clip->samples.size() < total) {  // grows with the data, whatever the head says
        // Never asks for more than is left, so the loop ends exactly at `total`; a read may bring
        // less than a block.
        const size_t count =
            decoder.Read(std::span(block).first(std::min(block.size(), total - clip->samples.size())));
        if (count == 0) Refuse("it is damaged");
        clip->samples.insert(clip->samples.end(), block.begin(), block.begin() + count);
    }
    if (!decoder.HasMetItsEnd()) Refuse("its end is missing");
    return clip;
}

std::shared_ptr<SoundClip> SoundClip::Open(std::shared_ptr<const KeptFile> file) {
    // This decoder lives only for the statement: it checks the head and measures the length.
    const auto clip = ClipReader::Decoder(*file).MakeClip();
    clip->file = std::move(file);
    return clip;
}

// Samples in memory need no decoder. If the file can't be opened, `decoder` stays null and the
// reader gives silence.
ClipReader::ClipReader(std::shared_ptr<const SoundClip> clip) : clip(std::move(clip)) {
    if (!this->clip->samples.empty()) return;
    try {
        decoder = std::make_unique<Decoder>(*this->clip->file);
    } catch (const Error& error) {  // it was whole when the clip was made
        Log(error.what());
    }
}

// Stands here because `Decoder` must be complete where it is deleted.
ClipReader::~ClipReader() = default;

StereoFrame ClipReader::Read() {
    if (IsAtEnd()) {
        if (decoder) decoder->Rewind();
        framesRead = 0;
        // Drops what is left of the last block, which would otherwise be heard at the start of the
        // next round.
        block = {};
    }
    if (block.empty()) block = GetNextBlock();
    ++framesRead;
    const auto channels = static_cast<size_t>(clip->channels);
    // In mono both are `block[0]`, so the one channel is heard on both sides.
    const int16_t left = block[0], right = block[channels - 1];
    block = block.subspan(channels);
    // Maps to -1 up to just below 1: 16384 becomes 0.5.
    return {static_cast<float>(left) / 32768, static_cast<float>(right) / 32768};
}

std::span<const int16_t> ClipReader::GetNextBlock() {
    if (!clip->samples.empty()) return clip->samples;
    // The view shows `decoded` itself, so the next block may be fetched only when this one is used
    // up.
    if (const size_t count = decoder ? decoder->Read(decoded) : 0) return std::span(decoded).first(count);
    // No data came although a frame was asked for: silence fills the gap, and its frames are
    // counted like real ones.
    decoded.fill(0);
    return decoded;
}

}  // namespace engine
