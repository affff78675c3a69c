/*
 * Plays the music and the effects and keeps their two volumes in the preferences. The constructor
 * applies the stored volumes before it starts the music; effects are loaded when first played and
 * then kept.
 */
#include "tests/tour/Sounds.h"

#include <algorithm>

#include "library/foundation/ThreadWrapper.h"
#include "library/host/MainThreadInvoker.h"
#include "library/presentation/SoundChannelManager.h"
#include "library/storage/PrefsStore.h"

using namespace vorel;

namespace tour {
namespace {

constexpr Text VolumeKeys[] = {u"MusicVolume", u"EffectVolume"};
constexpr int32_t FirstVolumes[] = {4, 7};

}  // namespace

Sounds::Sounds() {
    for (const Channel channel : {Music, Effects}) SetVolume(channel, GetVolume(channel));
    // The thread uses `this`, so the object has to outlive the loading.
    ThreadWrapper([this] { StartMusic(); }).Start();  // it is long, and the first frame needn't wait for it
}

void Sounds::StartMusic() {
    const Ref<SoundPlayer> loaded = SoundPlayer::LoadFromResources(u"sounds/title.ogg");
    MainThreadInvoker::Run([&] {
        music = loaded;
        music->SetChannel(Music);
        music->SetLoop(SoundPlayer::Endless);
        SoundChannelManager::Instance().Play(music);
    });
}

void Sounds::Play(const Text& name) {
    // A name not met before gets a null entry here, which the next line fills through the
    // reference.
    Ref<SoundPlayer>& effect = effects[name];
    if (!effect) effect = SoundPlayer::LoadFromResources(u"sounds/" + name + u".ogg");
    SoundChannelManager::Instance().Play(effect);
}

int32_t Sounds::GetVolume(Channel channel) {
    // A stored number may lie outside the range, so it is clamped on reading too.
    return std::clamp(PrefsStore::GetInt(VolumeKeys[channel], FirstVolumes[channel]), 0, Loudest);
}

void Sounds::SetVolume(Channel channel, int32_t volume) {
    volume = std::clamp(volume, 0, Loudest);
    PrefsStore::SetInt(VolumeKeys[channel], volume);
    // Multiplies before dividing, as these are whole numbers: 7 becomes 178.
    SoundChannelManager::Instance().SetVolume(channel, volume * 255 / Loudest);
}

}  // namespace tour
