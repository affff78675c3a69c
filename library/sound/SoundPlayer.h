#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/sound/Audio.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

enum class SoundState { NoClip = 0, Playing = 2, Stopped = 3 };

/// One sound of the game, on one of the two volume channels: 0 for music, 1 for effects. It takes one of the
/// few sources of the `SoundChannelManager` only while it plays. What is asked for on another thread happens
/// on the main one, a little later.
class SoundPlayer : public std::enable_shared_from_this<SoundPlayer> {
    struct Key {};

public:
    static constexpr int32_t Endless = -1;

    /// `loopCount`: 0 plays once, anything else until it is stopped.
    static Ref<SoundPlayer> Create(std::shared_ptr<engine::SoundClip> clip, int32_t channel,
                                   int32_t loopCount);
    /// An effect from a shipped file, whatever ending the path has. Silent when there is no such sound.
    static Ref<SoundPlayer> LoadFromResources(const Text& path);

    SoundPlayer(Key, std::shared_ptr<engine::SoundClip> clip, int32_t channel, int32_t loopCount);

    // `SoundChannelManager::Play` knows the volume (0 to 255) and whether the channel is muted.

    /// From the beginning, also when it plays already.
    void Play(int32_t volume, bool muted);
    void ApplyVolume(int32_t volume, bool muted);
    void Stop();

    /// Waits for the main thread.
    SoundState GetState() const;

    /// What plays ends with this round unless `count` is `Endless`.
    void SetLoop(int32_t count);
    /// Stops it and lets go of the clip.
    void Release();

    /// The source that the player holds; null when it has none.
    static engine::SoundSource* FindSource(const SoundPlayer& player);

    void SetName(const Text& newName) { name = newName; }
    const std::shared_ptr<engine::SoundClip>& Clip() const { return clip; }
    int32_t Channel() const { return channel; }
    void SetChannel(int32_t newChannel) { channel = newChannel; }
    int32_t Priority() const { return priority; }
    void SetOwnVolume(int32_t volume) { ownVolume = volume; }  // counts when it next starts

    // Nothing asks for these now

    void SetPitch(float factor);
    /// All that exist and weren't released.
    static std::vector<Ref<SoundPlayer>> GetAll();
    const Text& Name() const { return name; }
    int32_t LoopCount() const { return loopCount; }
    float Pitch() const { return pitch; }
    int32_t OwnVolume() const { return ownVolume; }
    Text ToString() const { return u"sound \"" + name + u"\""; }

private:
    void Start(int32_t volume, bool muted);

    Text name = u"";  // for the log
    std::shared_ptr<engine::SoundClip> clip;
    int32_t channel;
    int32_t loopCount;
    int32_t priority = 1;  // since it last started: 0 effects, 1 music played once, 2 whatever loops
    float pitch = 1;
    int32_t ownVolume = 255;  // 0 to 255, a part of the channel's
};

}  // namespace vorel
