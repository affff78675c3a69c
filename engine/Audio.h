#pragma once

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <new>
#include <span>
#include <vector>

namespace engine {

/// Memory that the system gives all zero, and only where it is written: a tune of minutes takes none before
/// it plays.
template <typename T>
struct SilentMemory {
    using value_type = T;

    T* allocate(size_t count) {
        if (void* memory = std::calloc(count, sizeof(T))) return static_cast<T*>(memory);
        throw std::bad_alloc();
    }
    void deallocate(T* memory, size_t) { std::free(memory); }
    void construct(T*) {}  // it is zero
    friend bool operator==(SilentMemory, SilentMemory) { return true; }
};

/// A sound. Made on any thread.
struct SoundClip {
    std::vector<int16_t, SilentMemory<int16_t>> samples;  // of all channels in turn
    int channels = 1;
    int rate = 44100;
    /// The mixer's call before it reads the first so many samples. Empty: all are there.
    std::function<void(size_t count)> decodeUpTo;

    /// Raises a `FormatError` when the data is no sound in Ogg Vorbis.
    static std::shared_ptr<SoundClip> Decode(std::span<const uint8_t> file);
    /// The same, but decoded only as far as it is played, since a tune takes long. Silent from a damage on.
    static std::shared_ptr<SoundClip> Open(std::span<const uint8_t> file);
};

/// One voice: plays a clip at a time. Main thread only.
class SoundSource {
public:
    virtual ~SoundSource() = default;
    virtual void SetClip(std::shared_ptr<SoundClip> clip) = 0;  // stops; null: none
    virtual void SetLoop(bool on) = 0;                          // without a gap
    virtual void SetPitch(float factor) = 0;
    virtual void SetVolume(float volume) = 0;  // 0 to 1
    virtual void Play() = 0;
    virtual void Stop() = 0;
    /// False once the clip has ended, also on a machine without sound.
    virtual bool IsPlaying() const = 0;
};

/// Mixes the voices for the sound device. Without one, everything goes on in silence.
class Audio {
public:
    static std::unique_ptr<Audio> Open();
    virtual ~Audio() = default;
    virtual std::unique_ptr<SoundSource> CreateSource() = 0;
    virtual void SetMasterGain(float gain) = 0;
    /// Once a frame. Looks for a device again where there is none, or it has gone.
    virtual void KeepDevice() {}
};

}  // namespace engine
