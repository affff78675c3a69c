#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "game/context/packs/Sound.h"
#include "library/foundation/maths/Vectors.h"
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
    static constexpr int32_t FullLoudness = 255;

    explicit Sounds(GameContext& context) : context(context) {}

    void RequestSound(Sound sound, int32_t loudness = FullLoudness);
    /// The softer, the farther the point of the map lies from the middle of the view.
    void RequestSoundAt(Sound sound, vorel::IntPair point);
    /// The music is silent until a second after the sound's end, unless the player has switched sounds off.
    void RequestSoundPausingMusic(Sound sound);
    /// Once a frame. Passes over sounds that were played a moment ago, and answers which it chose.
    std::optional<Sound> RunSoundPass();

    /// Starts a tune in place of the others, unless it plays already. Nothing: all tunes stop.
    void PlayExclusiveSound(std::optional<Sound> tune);
    void StopSound(Sound sound);
    void StopListedSounds();  // all effects
    bool IsPlaying(Sound sound) const;
    /// Of those who take turns with that sound, the one that played last.
    vorel::Ref<vorel::SoundPlayer> FindPlayer(Sound sound) const;

    /// Silences the music until the sound has been over for that many frames. Nothing: it comes back now.
    void DuckMusic(std::optional<Sound> sound, int frames);
    void StepDucking();  // once a frame
    /// Gives both channels the volumes of the profile.
    void ApplyVolumes();

private:
    struct Request {
        int32_t order = 0;     // 0: not asked for
        int32_t loudness = 0;  // the greatest that was asked for
    };

    GameContext& context;
    std::array<Request, SoundCount> requests{};
    std::array<int64_t, SoundCount> lastPlayed{};  // ms since 1970
    std::array<size_t, SoundCount> timesPlayed{};
    int32_t requestCount = 0;
    std::optional<Sound> ducking;
    int duckingFrames = 0;
};

}  // namespace game
