#pragma once

#include <memory>

#include "engine/sound/SoundClip.h"

namespace engine {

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
