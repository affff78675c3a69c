/*
 * Starts, stops and adjusts single sounds on sources borrowed from the `SoundChannelManager`.
 * Calls that touch a source go through `MainThreadInvoker`. `Start` gives up what the player held,
 * asks for a slot by priority, and then sets volume, loop and pitch on the source before it plays.
 * Players keep no pointer to their source but look it up each time, since a more important sound
 * may have taken it. A registry under its own mutex lists the players weakly, on whatever thread
 * they are made.
 */
#include "library/sound/SoundPlayer.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/sound/SoundChannelManager.h"
#include "library/storage/files/ResourceLoader.h"

namespace vorel {
namespace {

struct Registry {
    std::mutex mutex;
    std::vector<Weak<SoundPlayer>> players;
};

Registry& GetRegistry() {
    static Registry registry;
    return registry;
}

/// `volume` is the channel's. The desktop's are tiny, which `GameConfig::MasterGain` makes up for.
float SourceVolume(int32_t volume, int32_t ownVolume) {
    // Example outside both desktop cases: a channel at 127 and an own volume of 255 give 127 /
    // 255, about 0.5. In desktop mode 127 first becomes 12, and anything below 10 becomes 0, as
    // the division drops the rest.
    constexpr int32_t Full = 255;
    if (GameConfig::DesktopMode) volume = volume * 10 / 100;

    float part = static_cast<float>(volume) / Full;
    if (GameConfig::BuildKind == GameConfig::DesktopBuildKind)
        part =
            volume >= Full ? 1 : IntCurveMath::EaseValueFloat(0, 0.6f, 204, static_cast<float>(volume), -50);
    return std::clamp(static_cast<float>(ownVolume) * part / Full, 0.0f, 1.0f);
}

}  // namespace

Ref<SoundPlayer> SoundPlayer::Create(std::shared_ptr<engine::SoundClip> clip, int32_t channel,
                                     int32_t loopCount) {
    const Ref<SoundPlayer> player = MakeRef<SoundPlayer>(Key(), std::move(clip), channel, loopCount);
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    // The registry holds weak references, so it keeps no player alive. Dead entries go here, or
    // the list would grow with each sound made.
    std::erase_if(registry.players, [](const Weak<SoundPlayer>& other) { return other.expired(); });
    registry.players.push_back(player);
    return player;
}

Ref<SoundPlayer> SoundPlayer::LoadFromResources(const Text& path) {
    const int32_t dot = path.LastIndexOf(u'.');
    const Text file = path.Substring(0, dot < 0 ? path.Length() : dot) + u".ogg";
    std::shared_ptr<engine::SoundClip> clip;
    // When nothing is opened, `clip` stays null and the player is made all the same; its state is
    // then `NoClip`.
    RunAndLogErrors(file, [&] {
        if (auto kept = ResourceLoader::KeepOnMainThread(file))
            clip = engine::SoundClip::Open(std::move(kept));
    });
    return Create(std::move(clip), 1, 0);
}

SoundPlayer::SoundPlayer(Key, std::shared_ptr<engine::SoundClip> clip, int32_t channel, int32_t loopCount)
    : clip(std::move(clip)), channel(channel), loopCount(loopCount) {}

void SoundPlayer::Play(int32_t volume, bool muted) {
    // `self` keeps the player alive until the call has run, even if the caller lets go of it at
    // once.
    MainThreadInvoker::Run([self = shared_from_this(), volume, muted] { self->Start(volume, muted); },
                           Wait::No);
}

void SoundPlayer::Start(int32_t volume, bool muted) {
    SoundChannelManager& manager = SoundChannelManager::Instance();
    // A sound that still plays keeps its slot and is only started over; competing for a slot again
    // could lose it.
    if (engine::SoundSource* const source = FindSource(*this); source && source->IsPlaying()) {
        ApplyVolume(volume, muted);
        source->Play();
        return;
    }
    // Has to take effect before `AssignSlot`, or it would release the slot that was just won.
    Stop();
    if (muted && channel == 1) return;  // music is started all the same: it may be heard again later

    // Stored before the search, because later sounds are measured against it: an effect played
    // once (0) can't push out music (1) or a loop (2).
    priority = loopCount != 0 ? 2 : channel == 0 ? 1 : 0;
    const int slot = manager.FindFreeSlot(priority);
    if (slot < 0) return;
    engine::SoundSource& source = manager.AssignSlot(slot, shared_from_this());
    // Only possible after `AssignSlot`: without a source `ApplyVolume` does nothing, and the value
    // is not kept.
    ApplyVolume(volume, muted);
    source.SetLoop(loopCount != 0);
    if (loopCount != 0) manager.AddActive(shared_from_this());
    source.SetPitch(pitch);
    source.Play();
}

void SoundPlayer::ApplyVolume(int32_t volume, bool muted) {
    MainThreadInvoker::Run(
        [self = shared_from_this(), volume, muted] {
            if (engine::SoundSource* const source = FindSource(*self))
                source->SetVolume(muted ? 0 : SourceVolume(volume, self->ownVolume));
        },
        Wait::No);
}

void SoundPlayer::Stop() {
    MainThreadInvoker::Run(
        [self = shared_from_this()] {
            // `Find` instead of `Instance`: stopping a sound after `Shutdown` must not make a new
            // manager.
            if (SoundChannelManager* const manager = SoundChannelManager::Find()) {
                manager->RemoveActive(self);
                manager->ReleasePlayer(*self);
            }
        },
        Wait::No);
}

SoundState SoundPlayer::GetState() const {
    return MainThreadInvoker::RunWithResult([&] {
        if (!clip) return SoundState::NoClip;
        const engine::SoundSource* const source = FindSource(*this);
        return source && source->IsPlaying() ? SoundState::Playing : SoundState::Stopped;
    });
}

void SoundPlayer::SetLoop(int32_t count) {
    MainThreadInvoker::Run(
        [self = shared_from_this(), count] {
            self->loopCount = count;
            // Stricter than `Start`, which loops for anything but 0: a count of 3 ends the current
            // sound after this round.
            if (engine::SoundSource* const source = FindSource(*self)) source->SetLoop(count == Endless);
        },
        Wait::No);
}

void SoundPlayer::SetPitch(float factor) {
    MainThreadInvoker::Run(
        [self = shared_from_this(), factor] {
            self->pitch = factor;
            if (engine::SoundSource* const source = FindSource(*self)) source->SetPitch(factor);
        },
        Wait::No);
}

void SoundPlayer::Release() {
    MainThreadInvoker::Run(
        [self = shared_from_this()] {
            self->Stop();
            self->clip = nullptr;
            self->channel = 0;
        },
        Wait::No);

    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    std::erase_if(registry.players,
                  [this](const Weak<SoundPlayer>& other) { return other.lock().get() == this; });
}

engine::SoundSource* SoundPlayer::FindSource(const SoundPlayer& player) {
    const SoundChannelManager* const manager = SoundChannelManager::Find();
    return manager ? manager->FindSourceOf(player) : nullptr;
}

std::vector<Ref<SoundPlayer>> SoundPlayer::GetAll() {
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    std::vector<Ref<SoundPlayer>> players;
    // The strong references are taken under the lock, so the caller can use the players after it
    // is released.
    for (const Weak<SoundPlayer>& each : registry.players)
        if (Ref<SoundPlayer> player = each.lock()) players.push_back(std::move(player));
    return players;
}

}  // namespace vorel
