#include "engine/sound/Audio.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <list>
#include <mutex>
#include <string>
#include <utility>

#include "engine/program/Clock.h"
#include "engine/program/Log.h"

namespace engine {

namespace {

constexpr int MixingRate = 44100;  // that of our sounds; SDL converts to the device's
constexpr int DeviceChannels = 2;

/// What one source plays. Guarded by the mixer's mutex.
struct Voice {
    std::shared_ptr<ClipReader> reader;    // never null while playing
    std::array<StereoFrame, 4> near = {};  // sounds between the middle two
    double place = 0;                      // how far behind the first of those, in frames
    int framesPastEnd = 0;                 // among the four
    float pitch = 1;
    float volume = 1;
    float heard = 1;  // follows the volume softly
    bool loop = false;
    bool playing = false;

    void Start(std::shared_ptr<ClipReader> newReader) {
        reader = std::move(newReader);
        near = {};
        place = 3;  // the first frame is still to come to the middle
        framesPastEnd = 0;
        heard = volume;
        playing = true;
    }
    /// False: the clip has ended.
    bool Reach() {
        for (; place >= 1; --place) {
            const bool isPastEnd = !loop && reader->IsAtEnd();
            framesPastEnd = isPastEnd ? framesPastEnd + 1 : 0;
            std::shift_left(near.begin(), near.end(), 1);
            near.back() = isPastEnd ? StereoFrame() : reader->Read();
        }
        return loop || framesPastEnd < 3;
    }
    /// The curve through the four.
    float Interpolate(size_t channel) const {
        const float first = near[0][channel], left = near[1][channel], right = near[2][channel],
                    last = near[3][channel];
        const auto part = static_cast<float>(place);
        const float a = 3 * (left - right) + last - first;
        const float b = 2 * first - 5 * left + 4 * right - last;
        return left + 0.5f * part * (right - first + part * (b + part * a));
    }
};

/// Bends the loudest peaks where they would be cut off.
float Limit(float sample) {
    constexpr float Straight = 0.8f;
    const float over = std::abs(sample) - Straight;
    if (over <= 0) return sample;
    return std::copysign(Straight + (1 - Straight) * std::tanh(over / (1 - Straight)), sample);
}

/// Adds up the voices, on the thread of the sound device.
class Mixer {
public:
    using Entry = std::list<Voice>::iterator;

    Entry Add() {
        std::list<Voice> added(1);
        const std::lock_guard lock(mutex);
        voices.splice(voices.end(), added);
        return std::prev(voices.end());
    }
    void Remove(Entry entry) {
        Stop(entry);
        std::list<Voice> removed;  // freed only after the lock
        const std::lock_guard lock(mutex);
        removed.splice(removed.end(), voices, entry);
    }
    /// What the voice plays fades away: cut off, it would click.
    void Stop(Entry entry) {
        constexpr size_t MostEndings = 8;  // they only pile up where no device plays them
        std::list<Voice> added(1), removed;
        std::shared_ptr<ClipReader> reader;  // freed only after the lock, like those
        const std::lock_guard lock(mutex);
        while (!endings.empty() && (!endings.front().playing || endings.size() == MostEndings))
            removed.splice(removed.end(), endings, endings.begin());
        reader.swap(entry->reader);
        if (!std::exchange(entry->playing, false)) return;
        Voice& ending = added.front() = *entry;
        ending.reader.swap(reader);
        ending.volume = 0;
        ending.playing = true;
        endings.splice(endings.end(), added);
    }
    template <class Change>
    void Edit(const Change& change) {
        const std::lock_guard lock(mutex);
        change();
    }
    void SetGain(float value) {
        Edit([&] { gain = value; });
    }

    void Mix(std::span<float> output) {
        std::fill(output.begin(), output.end(), 0.0f);
        const std::lock_guard lock(mutex);
        for (Voice& voice : voices)
            if (voice.playing) Add(voice, output);
        for (Voice& voice : endings) {
            if (voice.playing) Add(voice, output);
            if (voice.heard == 0) voice.playing = false;
        }
        for (float& sample : output) sample = Limit(sample);
    }

private:
    void Add(Voice& voice, std::span<float> output) const {
        const double step = static_cast<double>(voice.pitch) * voice.reader->Rate() / MixingRate;
        constexpr float Softness = 1 / (0.12f * MixingRate);  // two thirds of a change take 0.12 seconds
        for (size_t out = 0; out < output.size(); out += DeviceChannels) {
            voice.playing = voice.Reach();
            if (!voice.playing) return;
            voice.heard += (voice.volume - voice.heard) * Softness;
            for (size_t channel = 0; channel < size_t{DeviceChannels}; ++channel)
                output[out + channel] += voice.Interpolate(channel) * voice.heard * gain;
            voice.place += step;
        }
        constexpr float Inaudible = 1e-5f;
        if (std::abs(voice.volume - voice.heard) < Inaudible) voice.heard = voice.volume;
    }

    std::mutex mutex;  // held by the main thread only for a few assignments
    std::list<Voice> voices, endings;
    float gain = 1;
};

/// Knows by the clock when its clip ends, so that a missing or stuck device changes nothing for the game.
class MixedSource : public SoundSource {
public:
    explicit MixedSource(std::shared_ptr<Mixer> mixer) : mixer(std::move(mixer)), voice(this->mixer->Add()) {}
    ~MixedSource() override { mixer->Remove(voice); }

    void SetClip(std::shared_ptr<SoundClip> newClip) override {
        Stop();
        clip = std::move(newClip);
    }
    void SetLoop(bool on) override {
        TakeStock();
        loop = on;
        mixer->Edit([&] {
            voice->loop = on;
            voice->playing = playing;  // the device may have come to the end a little earlier
        });
    }
    void SetPitch(float factor) override {
        TakeStock();
        pitch = std::isfinite(factor) ? std::clamp(factor, 0.0f, MaxPitch) : 1;
        mixer->Edit([&] { voice->pitch = pitch; });
    }
    void SetVolume(float volume) override {
        const float sound = volume > 0 ? std::min(volume, 1.0f) : 0;
        mixer->Edit([&] { voice->volume = sound; });
    }

    void Play() override {
        if (!clip || clip->CountFrames() == 0) return;
        Stop();
        playing = true;
        played = 0;
        since = Clock::SteadyNanoseconds();
        const auto reader = std::make_shared<ClipReader>(clip);
        mixer->Edit([&] { voice->Start(reader); });
    }
    void Stop() override {
        playing = false;
        mixer->Stop(voice);
    }
    bool IsPlaying() const override { return playing && (loop || Played() < Length()); }

private:
    static constexpr float MaxPitch = 16;

    double Length() const { return static_cast<double>(clip->CountFrames()) / clip->rate; }
    double Played() const {
        return played + static_cast<double>(Clock::SteadyNanoseconds() - since) * 1e-9 * pitch;
    }
    /// Before the speed or the end changes: what was played so far stays played.
    void TakeStock() {
        if (!IsPlaying()) return Stop();
        played = loop ? std::fmod(Played(), Length()) : Played();
        since = Clock::SteadyNanoseconds();
    }

    std::shared_ptr<Mixer> mixer;
    Mixer::Entry voice;
    std::shared_ptr<const SoundClip> clip;
    float pitch = 1;
    bool loop = false;
    bool playing = false;  // until the end, which the clock tells
    double played = 0;     // seconds of the clip, up to `since`
    int64_t since = 0;     // in `Clock::SteadyNanoseconds`
};

void IgnoreFault(const char* /*file*/, int /*line*/, const char* /*function*/, int /*code*/,
                 const char* /*format*/, ...) {}

/// Without a sound card, the system's library would print eight lines at each try to find one. SDL tells us
/// the fault, and we log it.
void SilenceAlsa() {
    void* library = SDL_LoadObject("libasound.so.2");  // stays loaded: SDL needs it as well
    void* setHandler = library ? SDL_LoadFunction(library, "snd_lib_error_set_handler") : nullptr;
    if (setHandler) reinterpret_cast<int (*)(decltype(&IgnoreFault))>(setHandler)(IgnoreFault);
}

class DeviceAudio : public Audio {
public:
    DeviceAudio() {
        SDL_SetHint(SDL_HINT_APP_NAME, "Concourse");
        SilenceAlsa();
        if (Connect()) return;
        Log(std::string("There is no sound: ") + SDL_GetError());
        TryAfter(ShortestPause);
    }
    ~DeviceAudio() override { Disconnect(); }

    std::unique_ptr<SoundSource> CreateSource() override { return std::make_unique<MixedSource>(mixer); }
    void SetMasterGain(float gain) override { mixer->SetGain(gain); }

    void KeepDevice() override {
        if (device && SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED) {
            Log("The sound device has gone");
            // Another driver would take the hardware, and the server could not have it back.
            SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
            Disconnect();
            TryAfter(ShortestPause);
        }
        if (device || Clock::SteadyNanoseconds() < nextTry) return;
        if (Connect())
            Log("There is sound now");
        else
            TryAfter(std::min(2 * pause, LongestPause));
    }

private:
    static constexpr int64_t Second = 1'000'000'000, ShortestPause = Second, LongestPause = 60 * Second;

    void TryAfter(int64_t nanoseconds) {
        pause = nanoseconds;
        nextTry = Clock::SteadyNanoseconds() + pause;
    }
    bool Connect() {
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
        SDL_AudioSpec format = {};
        format.freq = MixingRate;
        format.format = AUDIO_F32SYS;
        format.channels = DeviceChannels;
        format.samples = 2048;  // half of it clicks on a busy machine
        format.userdata = mixer.get();
        format.callback = [](void* mixer, Uint8* bytes, int count) {
            static_cast<Mixer*>(mixer)->Mix(
                {reinterpret_cast<float*>(bytes), static_cast<size_t>(count) / sizeof(float)});
        };
        device = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
        if (!device) {
            SDL_QuitSubSystem(SDL_INIT_AUDIO);  // a server that comes later is only found from the beginning
            return false;
        }
        SDL_PauseAudioDevice(device, 0);
        return true;
    }
    void Disconnect() {
        if (!device) return;
        SDL_CloseAudioDevice(std::exchange(device, 0));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    std::shared_ptr<Mixer> mixer = std::make_shared<Mixer>();  // sources may live longer than the device
    SDL_AudioDeviceID device = 0;                              // 0: there is none
    int64_t pause = ShortestPause;                             // between two tries, in nanoseconds
    int64_t nextTry = 0;                                       // in `Clock::SteadyNanoseconds`
};

}  // namespace

std::unique_ptr<Audio> Audio::Open() {
    return std::make_unique<DeviceAudio>();
}

}  // namespace engine
