#pragma once

#include <cstdint>
#include <map>

#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"
#include "library/presentation/SoundPlayer.h"

namespace tour {

/// The music and the effects, each as loud as the player wants it.
class Sounds {
public:
    enum Channel : int32_t { Music, Effects, ChannelCount };
    static constexpr int32_t Loudest = 10;

    Sounds();
    /// By its name in `content/sounds`.
    void Play(const vorel::Text& name);
    static int32_t GetVolume(Channel channel);
    static void SetVolume(Channel channel, int32_t volume);  // 0 to `Loudest`; remembered

private:
    void StartMusic();

    vorel::Ref<vorel::SoundPlayer> music;  // null until it is loaded
    std::map<vorel::Text, vorel::Ref<vorel::SoundPlayer>> effects;
};

}  // namespace tour
