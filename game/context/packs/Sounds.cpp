#include "game/context/packs/Sounds.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/images/ImagePack.h"
#include "library/sound/SoundChannelManager.h"
#include "library/sound/SoundPlayer.h"

namespace game {

using vorel::SoundChannelManager;

namespace {

constexpr int64_t RepeatPauseMs = 150;
constexpr int DuckingFrames = 20;
constexpr int32_t VolumePerStep = 51;  // the settings' five steps make 255

/// What comes often should not always be the same.
constexpr Sound Turns[][3] = {
    {Sound::TrainDoors, Sound::TrainDoors2, Sound::TrainDoors3},
    {Sound::Coin, Sound::Coin2, Sound::Coin3},
    {Sound::TrainArriving, Sound::TrainArriving2, Sound::TrainArriving3},
    {Sound::TrainLeaving, Sound::TrainLeaving2, Sound::TrainLeaving3},
};

Sound FindTurn(Sound sound, size_t number) {
    for (const auto& turns : Turns)
        if (turns[0] == sound) return turns[number % std::size(turns)];
    return sound;
}

void Play(const GameContext& context, Sound sound, const vorel::Ref<vorel::SoundPlayer>& player) {
    if (player)
        SoundChannelManager::Instance().Play(player);
    else if (context.sheets.GetPackSlot(Sheet::Audio))
        vorel::DebugLog::LogAndNotify(u"there is no sound " + FormatNumber(static_cast<int>(sound)));
}

}  // namespace

void Sounds::RequestSound(Sound sound, int32_t loudness) {
    Request& request = requests.at(static_cast<size_t>(sound));
    request = {++requestCount, std::max(request.loudness, loudness)};
}

void Sounds::RequestSoundAt(Sound sound, vorel::IntPair point) {
    const vorel::IntPair way = point - context.presenter.GetViewCenter();
    const vorel::IntPair view = context.presenter.GetViewSizeInMap();
    const float distance =  // in whole views: half as loud at the first
        std::hypot(static_cast<float>(way.x) / static_cast<float>(std::max(view.x, 1)),
                   static_cast<float>(way.y) / static_cast<float>(std::max(view.y, 1)));
    RequestSound(sound, static_cast<int32_t>(FullLoudness / (1 + distance * distance)));
}

void Sounds::RequestSoundPausingMusic(Sound sound) {
    if (context.profile[ProfileInt::SoundVolume] > 0) DuckMusic(sound, DuckingFrames);
    RequestSound(sound);
}

std::optional<Sound> Sounds::RunSoundPass() {
    const int64_t now = vorel::SystemUtil::CurrentTimeMillis();
    std::optional<size_t> latest;
    for (size_t i = 0; i < requests.size(); ++i) {
        if (requests[i].order == 0 || now - lastPlayed[i] <= RepeatPauseMs) continue;
        if (!latest || requests[i].order > requests[*latest].order) latest = i;
    }
    const auto asked = std::exchange(requests, {});
    requestCount = 0;
    if (!latest) return std::nullopt;

    lastPlayed[*latest] = now;
    ++timesPlayed[*latest];
    const auto sound = static_cast<Sound>(*latest);
    const auto player = FindPlayer(sound);
    if (player) player->SetOwnVolume(asked[*latest].loudness);
    Play(context, sound, player);
    return sound;
}

void Sounds::PlayExclusiveSound(std::optional<Sound> tune) {
    if (tune && IsPlaying(*tune)) return;
    for (int other = 0; other < TuneCount; ++other)
        if (IsPlaying(static_cast<Sound>(other))) StopSound(static_cast<Sound>(other));
    if (tune) Play(context, *tune, FindPlayer(*tune));
}

void Sounds::StopSound(Sound sound) {
    if (const auto player = FindPlayer(sound)) player->Stop();
}

void Sounds::StopListedSounds() {
    for (int effect = TuneCount; effect < SoundCount; ++effect) StopSound(static_cast<Sound>(effect));
}

bool Sounds::IsPlaying(Sound sound) const {
    const auto player = FindPlayer(sound);
    return player && player->GetState() == vorel::SoundState::Playing;
}

vorel::Ref<vorel::SoundPlayer> Sounds::FindPlayer(Sound sound) const {
    const vorel::Ref<vorel::ImagePack>& pack = context.sheets.GetPackSlot(Sheet::Audio);
    const auto number = static_cast<size_t>(FindTurn(sound, timesPlayed.at(static_cast<size_t>(sound))));
    return pack && number < pack->GetSounds().size() ? pack->GetSounds()[number] : nullptr;
}

void Sounds::DuckMusic(std::optional<Sound> sound, int frames) {
    ducking = sound;
    duckingFrames = frames;
    ApplyVolumes();
}

void Sounds::StepDucking() {
    if (!ducking || IsPlaying(*ducking)) return;
    if (duckingFrames-- <= 0) DuckMusic(std::nullopt, DuckingFrames);
}

void Sounds::ApplyVolumes() {
    if (!context.sheets.GetPackSlot(Sheet::Audio)) return;
    SoundChannelManager& channels = SoundChannelManager::Instance();
    const int32_t music = context.profile[ProfileInt::MusicVolume];
    const int32_t effects = context.profile[ProfileInt::SoundVolume];
    channels.SetVolume(MusicChannel, ducking ? 0 : music * VolumePerStep);
    channels.SetVolume(EffectChannel, effects * VolumePerStep);
    channels.SetMute(MusicChannel, music == 0);
    channels.SetMute(EffectChannel, effects == 0);
}

}  // namespace game
