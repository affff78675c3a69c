#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "game/context/packs/Sound.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class SoundPlayer;
}

namespace game {

class GameContext;

/// Gathers the sounds that a frame asks for and plays the last of them. Without players all is silent.
class Sounds {
public:
    static constexpr int32_t MusicChannel = 0, EffectChannel = 1;

    explicit Sounds(GameContext& context) : context(context) {}

    void RequestSound(Sound sound);
    /// The music is silent until a second after the sound's end, unless the player has switched sounds off.
    void RequestSoundPausingMusic(Sound sound);
    /// Once a frame. Passes over sounds that were played a moment ago, and answers which it chose.
    std::optional<Sound> RunSoundPass();

    /// Starts a tune in place of the others, unless it plays already. Nothing: all tunes stop.
    void PlayExclusiveSound(std::optional<Sound> tune);
    void StopSound(Sound sound);
    void StopListedSounds();  // all effects
    bool IsPlaying(Sound sound) const;
    vorel::Ref<vorel::SoundPlayer> FindPlayer(Sound sound) const;

    /// Silences the music until the sound has been over for that many frames. Nothing: it comes back now.
    void DuckMusic(std::optional<Sound> sound, int frames);
    void StepDucking();  // once a frame
    /// Gives both channels the volumes of the profile.
    void ApplyVolumes();

private:
    GameContext& context;
    std::array<int32_t, SoundCount> requestOrder{};  // 0: not asked for
    std::array<int64_t, SoundCount> lastPlayed{};    // ms since 1970
    int32_t requestCount = 0;
    std::optional<Sound> ducking;
    int duckingFrames = 0;
};

}  // namespace game
