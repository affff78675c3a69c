#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/sound/Audio.h"
#include "library/sound/SoundPlayer.h"

namespace vorel {

/// Shares a few sources among all sounds, and sets the volume of the two channels: 0 for music, 1 for
/// effects. One sound at a time can play exclusively: the music is silent until a second after its end. Main
/// thread only, but for `StopAll`.
class SoundChannelManager {
public:
    /// Made on first use.
    static SoundChannelManager& Instance();
    static SoundChannelManager* Find();  // null: there is none now
    /// Silence. The next use makes a new one.
    static void Shutdown();

    explicit SoundChannelManager(std::unique_ptr<engine::Audio> audio);

    void Play(const Ref<SoundPlayer>& player);
    /// Whatever loops. What plays once comes to its end.
    void StopAll();
    /// Between these two no sound starts; what plays goes on.
    void Pause() { paused = true; }
    void Resume() { paused = false; }

    // What is set here reaches at once the sounds that loop, and others when they next start.

    void SetVolume(int32_t channel, int32_t volume);  // 0 to 255
    int32_t GetVolume(int32_t channel) const { return channels.at(static_cast<size_t>(channel)).volume; }
    void SetMute(int32_t channel, bool on);
    /// 0 silences the channel and 1 brings it back, whatever volume it has.
    void SetMultiplier(int32_t channel, int32_t value);

    /// Null: ends the exclusive sound, and the music comes back at once.
    void PlayExclusive(const Ref<SoundPlayer>& player);
    void UpdateExclusive();  // once a frame, like the next
    void KeepDevice() { audio->KeepDevice(); }

    // For the players

    void AddActive(const Ref<SoundPlayer>& player);
    void RemoveActive(const Ref<SoundPlayer>& player);
    /// One that is free, or taken by the least important sound up to this priority; -1 when there is none.
    int FindFreeSlot(int32_t priority);
    engine::SoundSource& AssignSlot(int index, const Ref<SoundPlayer>& player);
    void ReleasePlayer(const SoundPlayer& player);
    engine::SoundSource* FindSourceOf(const SoundPlayer& player) const;  // null: it has none
    void Resize(int count);

    // Nothing asks for these now

    using OpenAudio = std::function<std::unique_ptr<engine::Audio>()>;
    static void Recreate();
    /// Where managers made from now on get their sources from: for tests, which listen to them.
    static void SetAudio(OpenAudio open);
    void Stop(const Ref<SoundPlayer>& player) { player->Stop(); }
    bool IsMuted(int32_t channel) const { return channels.at(static_cast<size_t>(channel)).muted; }
    void ReapplyAll();
    void ReleaseSlot(int index) { Release(slots.at(static_cast<size_t>(index))); }

private:
    struct Channel {
        int32_t volume = 127;
        bool muted = false;
        int32_t multiplier = 1;
    };
    struct Slot {
        std::unique_ptr<engine::SoundSource> source;
        Ref<SoundPlayer> holder;
    };
    enum class Exclusive { Idle, Playing, Ended };

    void Apply(int32_t channel);
    static void Release(Slot& slot);

    std::unique_ptr<engine::Audio> audio;
    std::array<Channel, 2> channels;
    std::vector<Ref<SoundPlayer>> activePlayers;  // started to loop and not stopped, with a source or without
    std::vector<Slot> slots;
    bool paused = false;

    Exclusive exclusiveState = Exclusive::Idle;
    Ref<SoundPlayer> exclusivePlayer;
    int64_t exclusiveEndTime = 0;      // ms since 1970
    int32_t savedChannel0Volume = -1;  // while an exclusive sound silences the music; -1: nothing to restore
};

}  // namespace vorel
