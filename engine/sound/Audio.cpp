#include "engine/sound/Audio.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "engine/program/Clock.h"
#include "engine/program/Log.h"

namespace engine {

namespace {

constexpr int MixingRate = 44100;  // that of our sounds; SDL converts to the device's
constexpr int DeviceChannels = 2;

/// What a source wants to be heard.
struct Order {
    std::shared_ptr<const SoundClip> clip;
    float pitch = 1;
    float volume = 1;
    bool loop = false;
};

/// Carries out an order, on the thread of the sound device.
class Voice {
public:
    explicit Voice(const Order& order) : order(order), reader(order.clip), heard(order.volume) {}

    void Follow(const Order& newOrder) { order = newOrder; }
    void FadeAway() { order.volume = 0; }
    /// False: nothing more will be heard of this order.
    bool AddTo(std::span<float> output, float gain) {
        const double step = static_cast<double>(order.pitch) * reader.Rate() / MixingRate;
        constexpr float Softness = 1 / (0.12f * MixingRate);  // two thirds of a change take 0.12 seconds
        for (size_t out = 0; out < output.size(); out += DeviceChannels) {
            if (!Reach()) return false;
            heard += (order.volume - heard) * Softness;
            for (size_t channel = 0; channel < size_t{DeviceChannels}; ++channel)
                output[out + channel] += Interpolate(channel) * heard * gain;
            place += step;
        }
        constexpr float Inaudible = 1e-5f;
        if (std::abs(order.volume - heard) < Inaudible) heard = order.volume;
        return heard > 0;
    }

private:
    /// False: the clip has ended.
    bool Reach() {
        for (; place >= 1; --place) {
            const bool isPastEnd = !order.loop && reader.IsAtEnd();
            framesPastEnd = isPastEnd ? framesPastEnd + 1 : 0;
            std::shift_left(near.begin(), near.end(), 1);
            near.back() = isPastEnd ? StereoFrame() : reader.Read();
        }
        return order.loop || framesPastEnd < 3;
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

    Order order;
    ClipReader reader;
    std::array<StereoFrame, 4> near = {};  // sounds between the middle two
    double place = 3;                      // how far behind the first of those, in frames
    int framesPastEnd = 0;                 // among the four
    float heard;                           // follows the volume softly
};

/// Bends the loudest peaks where they would be cut off.
float Limit(float sample) {
    constexpr float Straight = 0.8f;
    const float over = std::abs(sample) - Straight;
    if (over <= 0) return sample;
    return std::copysign(Straight + (1 - Straight) * std::tanh(over / (1 - Straight)), sample);
}

/// Adds up what the sources have ordered. They only leave word: the thread of the sound device reads and
/// decodes, and a disk that keeps it waiting holds up nobody else.
class Mixer {
public:
    using Number = int64_t;  // of an order; 0: none

    Number Start(const Order& order) {
        const std::lock_guard lock(mutex);
        orders.emplace(++latest, order);
        return latest;
    }
    void Change(Number number, const Order& order) {
        const std::lock_guard lock(mutex);
        if (const auto found = orders.find(number); found != orders.end()) found->second = order;
    }
    void Stop(Number number) {
        std::map<Number, Order>::node_type removed;  // freed only after the lock
        const std::lock_guard lock(mutex);
        removed = orders.extract(number);
    }
    void SetGain(float value) { gain = value; }
    /// Before a device begins to ask. What should have been heard earlier is over, or soon: only loops go on.
    void ForgetThePast() {
        const std::lock_guard lock(mutex);
        std::erase_if(orders, [](const auto& entry) { return !entry.second.loop; });
        voices.clear();
    }

    void Mix(std::span<float> output) {
        std::ranges::fill(output, 0.0f);
        const std::map<Number, Order> wanted = CopyOrders();
        for (const auto& [number, order] : wanted)
            voices.try_emplace(number, order).first->second.Follow(order);
        for (auto entry = voices.begin(); entry != voices.end();) {
            const bool isWanted = wanted.contains(entry->first);
            if (!isWanted) entry->second.FadeAway();  // cut off, it would click
            const bool isHeard = entry->second.AddTo(output, gain);
            entry = isWanted || isHeard ? std::next(entry) : voices.erase(entry);
        }
        for (float& sample : output) sample = Limit(sample);
    }

private:
    std::map<Number, Order> CopyOrders() {
        const std::lock_guard lock(mutex);
        return orders;
    }

    std::mutex mutex;  // guards the next two
    std::map<Number, Order> orders;
    Number latest = 0;
    std::atomic<float> gain = 1;
    std::map<Number, Voice> voices;  // only the device's thread uses them
};

/// Knows by the clock when its clip ends, so that a missing or stuck device changes nothing for the game.
class MixedSource : public SoundSource {
public:
    explicit MixedSource(std::shared_ptr<Mixer> mixer) : mixer(std::move(mixer)) {}
    ~MixedSource() override { Stop(); }

    void SetClip(std::shared_ptr<SoundClip> clip) override {
        Stop();
        order.clip = std::move(clip);
    }
    void SetLoop(bool on) override {
        TakeStock();
        order.loop = on;
        mixer->Change(number, order);
    }
    void SetPitch(float factor) override {
        TakeStock();
        order.pitch = std::isfinite(factor) ? std::clamp(factor, 0.0f, MaxPitch) : 1;
        mixer->Change(number, order);
    }
    void SetVolume(float volume) override {
        order.volume = volume > 0 ? std::min(volume, 1.0f) : 0;
        mixer->Change(number, order);
    }

    void Play() override {
        if (!order.clip || order.clip->CountFrames() == 0) return;
        Stop();
        played = 0;
        since = Clock::SteadyNanoseconds();
        number = mixer->Start(order);
    }
    void Stop() override { mixer->Stop(std::exchange(number, 0)); }
    bool IsPlaying() const override { return number != 0 && (order.loop || Played() < Length()); }

private:
    static constexpr float MaxPitch = 16;

    double Length() const { return static_cast<double>(order.clip->CountFrames()) / order.clip->rate; }
    double Played() const {
        return played + static_cast<double>(Clock::SteadyNanoseconds() - since) * 1e-9 * order.pitch;
    }
    /// Before the speed or the end changes: what was played so far stays played.
    void TakeStock() {
        if (!IsPlaying()) return Stop();
        played = order.loop ? std::fmod(Played(), Length()) : Played();
        since = Clock::SteadyNanoseconds();
    }

    std::shared_ptr<Mixer> mixer;
    Order order;
    Mixer::Number number = 0;  // of the order, until it is stopped
    double played = 0;         // seconds of the clip, up to `since`
    int64_t since = 0;         // in `Clock::SteadyNanoseconds`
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
        mixer->ForgetThePast();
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
