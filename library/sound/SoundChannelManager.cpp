/*
 * Holds the one sound manager, made at first use: it keeps the settings of the channels, lends a
 * few sound sources to players, and lets one exclusive sound silence channel 0. A player receives
 * its channel's volume when it starts, and again through `Apply` whenever a setting changes while
 * it is in the active list. To get a source, `FindFreeSlot` picks an index and `AssignSlot` fills
 * it; `ReleasePlayer` gives it back. `UpdateExclusive` has to be called again and again, as only
 * there is the end of an exclusive sound noticed.
 */
#include "library/sound/SoundChannelManager.h"

#include <algorithm>
#include <utility>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"

namespace vorel {
namespace {

constexpr int SourceCount = 4;

SoundChannelManager::OpenAudio openAudio = engine::Audio::Open;
std::unique_ptr<SoundChannelManager> soundManager;

}  // namespace

SoundChannelManager& SoundChannelManager::Instance() {
    if (!soundManager) soundManager = std::make_unique<SoundChannelManager>(openAudio());
    return *soundManager;
}

SoundChannelManager* SoundChannelManager::Find() {
    return soundManager.get();
}

void SoundChannelManager::Shutdown() {
    if (soundManager) soundManager->StopAll();
    soundManager = nullptr;
}

void SoundChannelManager::Recreate() {
    Shutdown();
    Instance();
}

// Counts for the next manager that is made; one that exists keeps its audio until `Recreate`.
void SoundChannelManager::SetAudio(OpenAudio open) {
    openAudio = std::move(open);
}

SoundChannelManager::SoundChannelManager(std::unique_ptr<engine::Audio> audio) : audio(std::move(audio)) {
    // The parameter of the same name is already moved from, so the member has to be named with
    // `this`.
    this->audio->SetMasterGain(static_cast<float>(GameConfig::MasterGain));
    Resize(SourceCount);
}

void SoundChannelManager::Play(const Ref<SoundPlayer>& player) {
    // A sound asked for during a pause is dropped, not kept for later.
    if (paused) return;
    const Channel& channel = channels.at(static_cast<size_t>(player->Channel()));
    player->Play(channel.volume * channel.multiplier, channel.muted);
}

void SoundChannelManager::StopAll() {
    MainThreadInvoker::Run([this] {
        // The list is emptied before the first player stops, so a call to `RemoveActive` from
        // within `Stop` can't disturb the loop.
        for (const Ref<SoundPlayer>& player : std::exchange(activePlayers, {})) player->Stop();
    });
}

void SoundChannelManager::Apply(int32_t channel) {
    const Channel& settings = channels.at(static_cast<size_t>(channel));
    for (const Ref<SoundPlayer>& player : activePlayers)
        if (player->Channel() == channel)
            player->ApplyVolume(settings.volume * settings.multiplier, settings.muted);
}

void SoundChannelManager::SetVolume(int32_t channel, int32_t volume) {
    if (channel == 0) savedChannel0Volume = -1;  // the newer wish counts
    // A number without a channel raises `std::out_of_range`; a negative one turns into a huge
    // index and does the same.
    channels.at(static_cast<size_t>(channel)).volume = volume;
    Apply(channel);
}

void SoundChannelManager::SetMute(int32_t channel, bool on) {
    channels.at(static_cast<size_t>(channel)).muted = on;
    Apply(channel);
}

void SoundChannelManager::SetMultiplier(int32_t channel, int32_t value) {
    // Only the lowest bit counts, so 2 means channel 0 and 3 means channel 1. With the value held
    // to 0 or 1, the multiplier is a switch: silent or the plain volume.
    channel &= 1;
    channels[static_cast<size_t>(channel)].multiplier = std::clamp(value, 0, 1);
    Apply(channel);
}

void SoundChannelManager::ReapplyAll() {
    Apply(0);
    Apply(1);
}

void SoundChannelManager::PlayExclusive(const Ref<SoundPlayer>& player) {
    if (player) {
        // Saved only once: if the volume is 80 and a second exclusive sound starts during the
        // first, 80 stays saved, not the 0 set below.
        if (savedChannel0Volume == -1) savedChannel0Volume = channels[0].volume;
        exclusiveState = Exclusive::Playing;
        exclusivePlayer = player;
        // Set directly, because `SetVolume` would forget the saved volume.
        channels[0].volume = 0;
        Apply(0);
        Play(player);
        return;
    }
    exclusiveState = Exclusive::Idle;
    if (const Ref<SoundPlayer> last = std::exchange(exclusivePlayer, nullptr)) last->Stop();
    // `SetVolume` resets the saved volume to -1 itself; the number is passed by value, so it isn't
    // lost.
    if (savedChannel0Volume != -1) SetVolume(0, savedChannel0Volume);
}

void SoundChannelManager::UpdateExclusive() {
    constexpr int64_t SilenceAfter = 1000;  // ms
    const int64_t now = SystemUtil::CurrentTimeMillis();
    if (exclusiveState == Exclusive::Playing) {
        // Any state but playing counts as the end, also that of a sound that never began.
        if (exclusivePlayer && exclusivePlayer->GetState() == SoundState::Playing) return;
        exclusiveState = Exclusive::Ended;
        exclusivePlayer = nullptr;
        exclusiveEndTime = now;
    } else if (exclusiveState == Exclusive::Ended) {
        const int64_t passed = now - exclusiveEndTime;
        // If the end was noted at 5000, calls up to 5999 change nothing, and the first from 6000
        // on brings channel 0 back.
        if (passed >= SilenceAfter || passed < 0) PlayExclusive(nullptr);  // below 0: the clock was set back
    }
}

void SoundChannelManager::AddActive(const Ref<SoundPlayer>& player) {
    if (std::ranges::find(activePlayers, player) == activePlayers.end()) activePlayers.push_back(player);
}
void SoundChannelManager::RemoveActive(const Ref<SoundPlayer>& player) {
    std::erase(activePlayers, player);
}

// Gives -1 when no slot can be had. Sources that have finished are freed first, so that no playing
// sound is pushed out needlessly.
int SoundChannelManager::FindFreeSlot(int32_t priority) {
    for (Slot& slot : slots)
        if (slot.holder && !slot.source->IsPlaying()) Release(slot);

    const auto find = [&](const auto& suits) {
        const auto slot = std::ranges::find_if(slots, suits);
        return slot == slots.end() ? -1 : static_cast<int>(slot - slots.begin());
    };
    int index = find([](const Slot& slot) { return !slot.holder; });
    // Every slot has a holder by now, so reading it is fine. Victims are sought from priority 0 up
    // to the newcomer's own, which may thus displace an equal: with holders of 3, 1, 2 and 1, a
    // newcomer of 2 gets index 1.
    for (int32_t victim = 0; index < 0 && victim <= priority; ++victim)
        index = find([&](const Slot& slot) { return slot.holder->Priority() == victim; });
    return index;
}

engine::SoundSource& SoundChannelManager::AssignSlot(int index, const Ref<SoundPlayer>& player) {
    Slot& slot = slots.at(static_cast<size_t>(index));
    // The former holder isn't told; from here on `FindSourceOf` gives null for it.
    Release(slot);
    slot.source->SetClip(player->Clip());
    slot.holder = player;
    return *slot.source;
}

void SoundChannelManager::ReleasePlayer(const SoundPlayer& player) {
    for (Slot& slot : slots)
        if (slot.holder.get() == &player) Release(slot);
}

void SoundChannelManager::Release(Slot& slot) {
    slot.source->SetClip(nullptr);
    slot.holder = nullptr;
}

engine::SoundSource* SoundChannelManager::FindSourceOf(const SoundPlayer& player) const {
    for (const Slot& slot : slots)
        if (slot.holder.get() == &player) return slot.source.get();
    return nullptr;
}

void SoundChannelManager::Resize(int count) {
    slots.resize(static_cast<size_t>(count));
    // Slots that already have a source keep it. Each one needs its own, since the other methods
    // use it without a check.
    for (Slot& slot : slots)
        if (!slot.source) slot.source = audio->CreateSource();
}

}  // namespace vorel
