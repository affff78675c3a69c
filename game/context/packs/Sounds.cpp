#include "game/context/packs/Sounds.h"

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/images/ImagePack.h"
#include "library/sound/SoundChannelManager.h"

namespace game {

using vorel::SoundChannelManager;

namespace {

constexpr int64_t RepeatPauseMs = 150;
constexpr int DuckingFrames = 20;
constexpr int32_t VolumePerStep = 51;  // the settings' five steps make 255

void Play(const GameContext& context, Sound sound, const vorel::Ref<vorel::SoundPlayer>& player) {
    if (player)
        SoundChannelManager::Instance().Play(player);
    else if (context.sheets.GetPackSlot(Sheet::Audio))
        vorel::DebugLog::LogAndNotify(u"there is no sound " + FormatNumber(static_cast<int>(sound)));
}

}  // namespace

void Sounds::RequestSound(Sound sound) {
    requestOrder.at(static_cast<size_t>(sound)) = ++requestCount;
}

void Sounds::RequestSoundPausingMusic(Sound sound) {
    if (context.profile[ProfileInt::SoundVolume] > 0) DuckMusic(sound, DuckingFrames);
    RequestSound(sound);
}

std::optional<Sound> Sounds::RunSoundPass() {
    const int64_t now = vorel::SystemUtil::CurrentTimeMillis();
    std::optional<size_t> latest;
    for (size_t i = 0; i < requestOrder.size(); ++i) {
        if (requestOrder[i] == 0 || now - lastPlayed[i] <= RepeatPauseMs) continue;
        if (!latest || requestOrder[i] > requestOrder[*latest]) latest = i;
    }
    requestOrder = {};
    requestCount = 0;
    if (!latest) return std::nullopt;

    lastPlayed[*latest] = now;
    const auto sound = static_cast<Sound>(*latest);
    Play(context, sound, FindPlayer(sound));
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
    const auto number = static_cast<size_t>(sound);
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
