#include <cstdlib>

#include "engine/program/Error.h"
#include "engine/sound/Audio.h"

/// What can be decoded is whole. The seed is a tenth of a second, made by vorbis-tools: oggenc -q 0 tone.wav
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const auto clip = engine::SoundClip::Decode({data, size});
        if (clip->samples.size() % static_cast<size_t>(clip->channels) != 0) std::abort();
    } catch (const engine::FormatError&) {
    }
    return 0;
}
