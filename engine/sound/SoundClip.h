#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace engine {

class KeptFile;

/// A sound. Made on any thread.
struct SoundClip {
    std::vector<int16_t> samples;  // of all channels in turn; none: they are decoded as they are played
    int channels = 1;
    int rate = 44100;
    std::shared_ptr<const KeptFile> file;  // what they are decoded from
    int64_t fileFrames = 0;                // in it

    int64_t CountFrames() const {
        return samples.empty() ? fileFrames : static_cast<int64_t>(samples.size()) / channels;
    }

    /// Raises a `FormatError` when the data is no sound in Ogg Vorbis.
    static std::shared_ptr<SoundClip> Decode(std::span<const uint8_t> file);
    /// Reads and decodes the file as it plays, since a tune takes much room. Silent from a damage on.
    static std::shared_ptr<SoundClip> Open(std::shared_ptr<const KeptFile> file);
};

using StereoFrame = std::array<float, 2>;

/// Gives the frames of a clip one after another, and then from the beginning again.
class ClipReader {
public:
    explicit ClipReader(std::shared_ptr<const SoundClip> clip);
    ~ClipReader();

    int Rate() const { return clip->rate; }
    bool IsAtEnd() const { return framesRead == clip->CountFrames(); }
    /// The clip must have some.
    StereoFrame Read();

private:
    class Decoder;
    friend struct SoundClip;

    std::span<const int16_t> GetNextBlock();

    const std::shared_ptr<const SoundClip> clip;
    std::unique_ptr<Decoder> decoder;  // null: the samples are there, or the file can't be read any more
    std::array<int16_t, 2048> decoded;
    std::span<const int16_t> block;  // what is left of it
    int64_t framesRead = 0;          // since the beginning
};

}  // namespace engine
