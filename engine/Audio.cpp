#include "engine/Audio.h"

#include <SDL.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <list>
#include <mutex>
#include <string>
#include <utility>

#include "engine/Clock.h"
#include "engine/Error.h"
#include "engine/Log.h"

namespace engine {

namespace {

constexpr int MixingRate = 44100;  // that of our sounds; SDL converts to the device's
constexpr int DeviceChannels = 2;
constexpr size_t MaxSamples = 128 * 1024 * 1024;  // 24 minutes in stereo

/// What one source plays. Guarded by the mixer's mutex.
struct Voice {
    std::shared_ptr<const SoundClip> clip;  // never null while playing
    double position = 0;                    // in frames of the clip
    float pitch = 1;
    float volume = 1;
    float heard = 1;  // follows the volume softly
    bool loop = false;
    bool playing = false;
};

int64_t CountFrames(const SoundClip& clip) {
    return static_cast<int64_t>(clip.samples.size()) / clip.channels;
}

/// The curve through four neighbouring samples, between the middle two.
float Interpolate(const std::array<float, 4>& s, float part) {
    const float a = 3 * (s[1] - s[2]) + s[3] - s[0];
    const float b = 2 * s[0] - 5 * s[1] + 4 * s[2] - s[3];
    return s[1] + 0.5f * part * (s[2] - s[0] + part * (b + part * a));
}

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
        const std::lock_guard lock(mutex);
        while (!endings.empty() && (!endings.front().playing || endings.size() == MostEndings))
            removed.splice(removed.end(), endings, endings.begin());
        if (!std::exchange(entry->playing, false)) return;
        Voice& ending = added.front() = *entry;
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
        const SoundClip& clip = *voice.clip;
        const int64_t frames = CountFrames(clip);
        const auto read = [&](int64_t frame, int channel) {
            if (voice.loop) frame = (frame + frames) % frames;
            if (frame < 0 || frame >= frames) return 0.0f;
            return static_cast<float>(clip.samples[static_cast<size_t>(frame * clip.channels + channel)]) /
                   32768;
        };

        const double step = static_cast<double>(voice.pitch) * clip.rate / MixingRate;
        if (clip.decodeUpTo) {
            constexpr double CurveReach = 3;  // frames
            const double end = voice.position + step * static_cast<double>(output.size() / DeviceChannels);
            clip.decodeUpTo(static_cast<size_t>((end + CurveReach) * clip.channels));
        }
        constexpr float Softness = 1 / (0.12f * MixingRate);  // two thirds of a change take 0.12 seconds
        for (size_t out = 0; out < output.size(); out += DeviceChannels) {
            if (voice.position >= static_cast<double>(frames)) {
                voice.playing = voice.loop;
                if (!voice.loop) return;
                voice.position = std::fmod(voice.position, static_cast<double>(frames));
            }
            const auto frame = static_cast<int64_t>(voice.position);
            const auto part = static_cast<float>(voice.position - static_cast<double>(frame));
            voice.heard += (voice.volume - voice.heard) * Softness;
            for (int channel = 0; channel < DeviceChannels; ++channel) {
                const int from = std::min(channel, clip.channels - 1);
                const std::array<float, 4> near = {
                    read(frame - 1, from), read(frame, from), read(frame + 1, from), read(frame + 2, from)};
                output[out + static_cast<size_t>(channel)] += Interpolate(near, part) * voice.heard * gain;
            }
            voice.position += step;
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
        std::shared_ptr<const SoundClip> old = clip;  // freed only after the lock
        mixer->Edit([&] { voice->clip.swap(old); });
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
        if (!clip || clip->samples.empty()) return;
        Stop();
        playing = true;
        played = 0;
        since = Clock::SteadyNanoseconds();
        mixer->Edit([&] {
            voice->position = 0;
            voice->heard = voice->volume;
            voice->playing = true;
        });
    }
    void Stop() override {
        playing = false;
        mixer->Stop(voice);
    }
    bool IsPlaying() const override { return playing && (loop || Played() < Length()); }

private:
    static constexpr float MaxPitch = 16;

    double Length() const { return static_cast<double>(CountFrames(*clip)) / clip->rate; }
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

class DeviceAudio : public Audio {
public:
    DeviceAudio() {
        SDL_SetHint(SDL_HINT_APP_NAME, "Concourse");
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

[[noreturn]] void Refuse(const std::string& why) {
    throw FormatError("This is no sound in Ogg Vorbis: " + why);
}

/// A file in Ogg Vorbis, read from its beginning to its end.
class Decoder {
public:
    explicit Decoder(std::span<const uint8_t> file) : bytes(file.begin(), file.end()) {
        if (ov_open_callbacks(this, &state, nullptr, 0, {Read, Seek, nullptr, Tell}) != 0)
            Refuse("its head is damaged");
        guard.reset(&state);
        if (ov_streams(&state) != 1) Refuse("it holds several sounds");
    }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    /// Of the file's length, and silent.
    std::shared_ptr<SoundClip> MakeClip() {
        const vorbis_info& info = *ov_info(&state, -1);
        if (info.channels < 1 || info.channels > DeviceChannels)
            Refuse("it has " + std::to_string(info.channels) + " channels");
        if (info.rate < 1000 || info.rate > 192000)
            Refuse("it has " + std::to_string(info.rate) + " samples a second");
        const auto frames = static_cast<size_t>(ov_pcm_total(&state, -1));
        const auto channels = static_cast<size_t>(info.channels);
        if (frames > MaxSamples / channels) throw FormatError("The sound is too long");

        auto clip = std::make_shared<SoundClip>();
        clip->channels = info.channels;
        clip->rate = static_cast<int>(info.rate);
        clip->samples.resize(frames * channels);
        return clip;
    }

    /// Goes on until at least `count` of the samples are there, or all. False: the file is damaged.
    bool Fill(std::span<int16_t> samples, size_t count) {
        constexpr size_t BlockSamples = 8192;
        while (!isDamaged && filled < std::min(count, samples.size())) {
            const size_t room = std::min(samples.size() - filled, BlockSamples);
            int section = 0;
            const long length = ov_read(&state,
                                        reinterpret_cast<char*>(&samples[filled]),
                                        static_cast<int>(room * sizeof(int16_t)),
                                        SDL_BYTEORDER == SDL_BIG_ENDIAN,
                                        sizeof(int16_t),
                                        1,
                                        &section);
            isDamaged = length <= 0;
            if (!isDamaged) filled += static_cast<size_t>(length) / sizeof(int16_t);
        }
        return !isDamaged;
    }

    bool HasMetItsEnd() const { return state.os.e_o_s != 0; }

private:
    static size_t Read(void* target, size_t size, size_t count, void* source) {
        Decoder& self = *static_cast<Decoder*>(source);
        const auto rest = std::span(self.bytes).subspan(self.position);
        const size_t taken = std::min(rest.size(), size * count);
        std::copy_n(rest.begin(), taken, static_cast<uint8_t*>(target));
        self.position += taken;
        return taken / size;
    }
    static int Seek(void* source, ogg_int64_t offset, int whence) {
        Decoder& self = *static_cast<Decoder*>(source);
        const size_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? self.position : self.bytes.size();
        const size_t place = from + static_cast<size_t>(offset);
        if (place > self.bytes.size()) return -1;
        self.position = place;
        return 0;
    }
    static long Tell(void* source) { return static_cast<long>(static_cast<Decoder*>(source)->position); }

    const std::vector<uint8_t> bytes;
    size_t position = 0;
    OggVorbis_File state;
    std::unique_ptr<OggVorbis_File, decltype(&ov_clear)> guard = {nullptr, ov_clear};
    size_t filled = 0;  // samples
    bool isDamaged = false;
};

}  // namespace

std::shared_ptr<SoundClip> SoundClip::Decode(std::span<const uint8_t> file) {
    Decoder decoder(file);
    const auto clip = decoder.MakeClip();
    if (!decoder.Fill(clip->samples, clip->samples.size())) Refuse("it is damaged");
    if (!decoder.HasMetItsEnd()) Refuse("its end is missing");
    return clip;
}

std::shared_ptr<SoundClip> SoundClip::Open(std::span<const uint8_t> file) {
    const auto decoder = std::make_shared<Decoder>(file);
    const auto clip = decoder->MakeClip();
    clip->decodeUpTo = [decoder, samples = std::span(clip->samples)](size_t count) {
        decoder->Fill(samples, count);
    };
    return clip;
}

std::unique_ptr<Audio> Audio::Open() {
    return std::make_unique<DeviceAudio>();
}

}  // namespace engine
