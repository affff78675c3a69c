/*
 * Plays clips and checks when they end, what reaches the device and how damaged files behave.
 * Tests of timing step a ManualClock, so no real second passes. Tests of the sound itself let
 * SDL's disk driver write the samples into a file, which Recorder measures once the Audio is gone.
 * The environment chooses the driver, so it has to be set before Audio opens a device. The tests
 * of ClipReader and SoundClip need no device and compare frames directly.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <functional>
#include <numbers>
#include <thread>
#include <utility>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Clock.h"
#include "engine/program/Error.h"
#include "engine/sound/Audio.h"
#include "tests/EnvironmentGuard.h"
#include "tests/Patience.h"
#include "tests/SourceFile.h"
#include "tests/TemporaryFolder.h"

namespace engine {

namespace {

// At 8000 Hz a millisecond takes 8 samples, so 1000 ms give 8000 of them. They are all zero, which
// is enough where a test asks for time and not for sound.
std::shared_ptr<SoundClip> MakeClip(int milliseconds) {
    auto clip = std::make_shared<SoundClip>();
    clip->rate = 8000;
    clip->samples.resize(static_cast<size_t>(milliseconds * 8));
    return clip;
}

/// Keeps what is played as long as it lives.
class Recorder {
public:
    struct Measures {
        float loudest = 0, steepest = 0;  // the most that one sample differs from the last
    };

    /// Until the device has taken some more blocks, however busy the machine is.
    void Listen() const {
        // 24,576 bytes, or 3072 frames of two floats. They are counted from the present size, so
        // what was asked for just before has time to reach the file.
        constexpr uint64_t Blocks = 3 * 8192;  // bytes
        const uint64_t enough = Heard() + Blocks;
        EXPECT_TRUE(Eventually([&] { return Heard() >= enough; }));
    }
    // No file yet counts as nothing heard, so this may be asked before a device has opened.
    uint64_t Heard() const { return Files::Size(folder / "heard").value_or(0); }  // bytes
    Measures Measure() const {
        const std::vector<uint8_t> bytes = Files::Read(folder / "heard").value();
        // The file may end within a float: the division drops the odd bytes, and the copy takes
        // whole floats only.
        std::vector<float> heard(bytes.size() / sizeof(float));
        std::memcpy(heard.data(), bytes.data(), heard.size() * sizeof(float));
        // Keeps a nearly empty recording from passing as one that is quiet and smooth.
        EXPECT_GT(heard.size(), 4000u);
        Measures measures;
        for (size_t i = 2; i < heard.size(); ++i) {  // left and right in turn
            measures.loudest = std::max(measures.loudest, heard[i]);
            // Two places back is the previous sample of the same channel. The neighbour belongs to
            // the other channel, hence also the start at 2.
            measures.steepest = std::max(measures.steepest, std::abs(heard[i] - heard[i - 2]));
        }
        return measures;
    }

private:
    // Must stay the first member: the guard of the file below takes its path from it, and members
    // are built in this order.
    TemporaryFolder folder;
    EnvironmentGuard driver{"SDL_AUDIODRIVER", "disk"};
    EnvironmentGuard file{"SDL_DISKAUDIOFILE", (folder / "heard").c_str()};
    // The milliseconds that the driver pauses between two blocks, so a recording need not take as
    // long as its sound.
    EnvironmentGuard delay{"SDL_DISKAUDIODELAY", "1"};
};

/// On a disk that gives no answer while it is stuck.
class StuckFile : public KeptFile {
public:
    explicit StuckFile(std::shared_ptr<const KeptFile> file) : file(std::move(file)) {}

    size_t Size() const override { return file->Size(); }
    void Read(size_t offset, std::span<uint8_t> bytes) const override {
        // Set before the wait, so the test can tell that a reader has arrived while that reader
        // still hangs.
        if (isStuck) isWaited = true;
        // Returns at once unless the flag is true, and otherwise blocks until SetStuck(false)
        // changes it.
        isStuck.wait(true);
        file->Read(offset, bytes);
    }
    void SetStuck(bool on) {
        // The new value has to be there before the call that wakes the readers, since each looks
        // at it again and would sleep on if it were still true.
        isStuck = on;
        isStuck.notify_all();
    }
    bool IsWaitedFor() const { return isWaited; }

private:
    const std::shared_ptr<const KeptFile> file;
    std::atomic<bool> isStuck = false;
    // Mutable as Read is const. It stays true once set, so each round of a test needs a StuckFile
    // of its own.
    mutable std::atomic<bool> isWaited = false;
};

}  // namespace

TEST(Audio, AClipEndsWithAndWithoutADevice) {
    for (const char* driver : {"dummy", "none that exists"}) {
        SCOPED_TRACE(driver);
        const EnvironmentGuard guard("SDL_AUDIODRIVER", driver);
        ManualClock clock(0);
        const auto audio = Audio::Open();
        const auto source = audio->CreateSource();
        source->Play();
        EXPECT_FALSE(source->IsPlaying()) << "without a clip";

        source->SetClip(MakeClip(1000));
        source->Play();
        clock.Advance(400);
        source->SetPitch(2);  // the 600 ms left pass in 300
        // One millisecond short of the end, and the next step goes one past it, so the end is
        // pinned to 300 ms.
        clock.Advance(299);
        EXPECT_TRUE(source->IsPlaying());
        clock.Advance(2);
        EXPECT_FALSE(source->IsPlaying());

        source->SetLoop(true);
        EXPECT_FALSE(source->IsPlaying()) << "what has ended stays so";
        source->Play();
        // At pitch 2 this plays 20,500 ms of the clip: twenty rounds and a half. The 500 ms left
        // then pass in 250, which 249 and 2 enclose.
        clock.Advance(10'250);
        EXPECT_TRUE(source->IsPlaying());
        source->SetLoop(false);  // half of the clip is left
        clock.Advance(249);
        EXPECT_TRUE(source->IsPlaying());
        clock.Advance(2);
        EXPECT_FALSE(source->IsPlaying());
    }
}

TEST(Audio, FindsADeviceThatComesBackOrLate) {
    const struct {
        const char *name, *driver, *file;
    } cases[] = {
        {"none at the start", "none that exists", ""},
        {"lost as soon as it plays", "disk", "/dev/full"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ManualClock clock(0);
        // Made before the guards below, so that when these end, its own disk driver and file are
        // in force again.
        const Recorder recorder;
        std::unique_ptr<Audio> audio;
        {
            const EnvironmentGuard driver("SDL_AUDIODRIVER", c.driver), file("SDL_DISKAUDIOFILE", c.file);
            audio = Audio::Open();
            // Called while the bad settings still hold, so the recorder's file cannot be opened
            // yet and must stay empty.
            audio->KeepDevice();
        }
        EXPECT_EQ(recorder.Heard(), 0u);
        EXPECT_TRUE(Eventually([&] {
            // Each turn steps a second on, so time passes between the tries for a device without
            // the test having to wait for it.
            clock.Advance(1000);
            audio->KeepDevice();
            return recorder.Heard() > 0;
        }));
    }
}

TEST(Audio, ALateDevicePlaysNothingThatIsOver) {
    for (const bool isLoop : {false, true}) {
        SCOPED_TRACE(isLoop);
        ManualClock clock(0);
        const Recorder recorder;
        std::unique_ptr<Audio> audio;
        {
            const EnvironmentGuard driver("SDL_AUDIODRIVER", "none that exists");
            audio = Audio::Open();
        }
        const auto clip = MakeClip(1000);
        // A steady 16384 of 32768, half of full loudness, so that any part of the clip that is
        // played shows in the recording.
        std::ranges::fill(clip->samples, int16_t{16384});
        const auto source = audio->CreateSource();
        source->SetClip(clip);
        source->SetLoop(isLoop);
        source->Play();
        // The clip lasts 1000 ms, so without a loop it was over 4 seconds before the device comes.
        // With one it is still playing and must be heard.
        clock.Advance(5000);
        audio->KeepDevice();
        recorder.Listen();
        // Closes the device before the file is measured, so nothing is written while it is read.
        audio.reset();
        EXPECT_EQ(recorder.Measure().loudest > 0, isLoop);
    }
}

TEST(Audio, SaysOnceThatThereIsNoDevice) {
    const EnvironmentGuard driver("SDL_AUDIODRIVER", "alsa"), device("AUDIODEV", "none that exists");
    // Catches all that the process writes to stderr, so lines printed by a library itself would be
    // counted too.
    testing::internal::CaptureStderr();
    Audio::Open();
    const std::string said = testing::internal::GetCapturedStderr();
    EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
}

TEST(Audio, AStuckDiskHoldsUpNobodyWhoPlaysSounds) {
    const EnvironmentGuard driver("SDL_AUDIODRIVER", "dummy");
    for (const bool isStuckFromTheStart : {true, false}) {
        SCOPED_TRACE(isStuckFromTheStart ? "as the sound starts" : "as it plays");
        const auto file = std::make_shared<StuckFile>(
            Files::Keep(GetSourceFolder() / "tests/fuzz/seeds/SoundFile/tone.ogg"));
        const auto clip = SoundClip::Open(file);
        const auto audio = Audio::Open();
        const auto source = audio->CreateSource(), other = audio->CreateSource();
        std::atomic<bool> isDone = false;
        // The calls under test run in a thread of their own, so if one of them blocks, the test
        // can still notice it and release the file.
        std::jthread game([&] {
            source->SetClip(clip);
            // Playing in a loop keeps asking for more of the file, so a disk that gets stuck after
            // the start is met as well.
            source->SetLoop(true);
            file->SetStuck(isStuckFromTheStart);
            source->Play();
            file->SetStuck(true);
            // Goes on only when a reader really hangs in the file. The calls that follow would
            // otherwise prove nothing.
            EXPECT_TRUE(Eventually([&] { return file->IsWaitedFor(); }));
            other->SetClip(MakeClip(1000));
            other->Play();
            source->SetVolume(0.5f);
            source->Stop();
            isDone = true;
        });
        EXPECT_TRUE(Eventually([&] { return isDone.load(); }));
        // Has to come before the end of the round: the jthread joins there, and a reader still
        // stuck could hold that up for ever.
        file->SetStuck(false);
    }
}

TEST(Audio, LoopsWithoutAGap) {
    const Recorder recorder;
    auto clip = std::make_shared<SoundClip>();  // one wave of 441 Hz
    // The angle grows by a fiftieth of pi, so 100 samples make one full turn and the last leads
    // smoothly into the first.
    for (int i = 0; i < 100; ++i)
        clip->samples.push_back(static_cast<int16_t>(16384 * std::sin(i * std::numbers::pi / 50)));
    {
        const auto audio = Audio::Open();
        const auto source = audio->CreateSource();
        source->SetClip(clip);
        source->SetLoop(true);
        source->SetVolume(0.5f);
        source->Play();
        recorder.Listen();
    }

    const auto [loudest, steepest] = recorder.Measure();
    // The peak of 16384 is 0.5 of full scale, and the volume halves it to 0.25. The steepest climb
    // is 0.25 times 2 pi / 100, about 0.0157.
    EXPECT_NEAR(loudest, 0.25f, 0.01f);
    EXPECT_LT(steepest, 0.02f) << "the wave itself climbs 0.0157 a sample";
}

TEST(Audio, NothingClicksWhenASoundIsCutOff) {
    const Recorder recorder;
    auto clip = std::make_shared<SoundClip>();  // swells for 100 samples, and then stays loud
    // Rises by 80 a sample up to 8000, that is by 0.0024 up to 0.244 of full scale. The start is
    // thus no click itself, while a hard cut would be a jump of 0.244.
    for (int i = 0; i < 1'000'000; ++i) clip->samples.push_back(static_cast<int16_t>(std::min(i, 100) * 80));
    {
        const auto audio = Audio::Open();
        auto source = audio->CreateSource();
        const auto playOn = [&] {
            source->SetClip(clip);  // stops
            source->Play();
            recorder.Listen();
        };
        playOn();
        // Cuts the running sound off by setting a clip anew. Below, the same sound is cut off by
        // Stop and by the end of its source.
        playOn();
        source->Play();
        recorder.Listen();
        source->Stop();
        recorder.Listen();
        playOn();
        source.reset();
        recorder.Listen();
    }

    const auto [loudest, steepest] = recorder.Measure();
    EXPECT_GT(loudest, 0.24f);
    // Between the 0.0024 of the swell and the 0.244 of a hard cut, so each of the endings above
    // has to fade.
    EXPECT_LT(steepest, 0.01f);
}

TEST(ClipReader, PlaysAFileInTurnsWithoutAGap) {
    const std::filesystem::path file = GetSourceFolder() / "tests/fuzz/seeds/SoundFile/tone.ogg";
    const auto whole = SoundClip::Decode(Files::Read(file).value());
    ClipReader reader(SoundClip::Open(Files::Keep(file)));
    // Nothing rewinds the reader: the first Read after the end begins the next turn by itself.
    for (int turn = 0; turn < 3; ++turn) {
        for (size_t i = 0; i < whole->samples.size(); ++i) {
            // Dividing by a power of two is exact in a float, so the frames can be compared for
            // equality. The file has one channel, which is heard on both sides.
            const float expected = static_cast<float>(whole->samples[i]) / 32768;
            ASSERT_EQ(reader.Read(), (StereoFrame{expected, expected})) << "frame " << i << ", turn " << turn;
        }
        EXPECT_TRUE(reader.IsAtEnd());
    }
}

TEST(ClipReader, IsSilentFromADamageOn) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "sound.ogg";
    const std::vector<uint8_t> whole = Files::Read(Folders::Shipped() / "sounds/train-leaving.ogg").value();
    // Gives the last frame that is not silent, or 0 if all are. The file is written anew each
    // time, and the damage comes after the reader has opened it, so it strikes a sound already in
    // use.
    const auto findLastHeard = [&](const std::function<void()>& damage) {
        Files::Write(file, whole);
        ClipReader reader(SoundClip::Open(Files::Keep(file)));
        damage();
        int last = 0;
        for (int frame = 0; !reader.IsAtEnd(); ++frame)
            if (reader.Read() != StereoFrame()) last = frame;
        return last;
    };
    const int lastHeard = findLastHeard([] {});
    const std::pair<const char*, std::function<void()>> damages[] = {
        {"another byte in its middle",
         [&] {
             // Opened for reading and writing, which keeps the rest of the file. Opened for
             // writing alone, it would be emptied.
             std::fstream stream(file);
             stream.seekp(static_cast<std::streamoff>(whole.size() / 2));
             // Flips the lowest bit, so the byte surely differs from the one that was there.
             stream.put(static_cast<char>(whole[whole.size() / 2] ^ 1));
         }},
        {"cut off", [&] { std::filesystem::resize_file(file, whole.size() / 2); }},
    };
    for (const auto& [name, damage] : damages) {
        SCOPED_TRACE(name);
        const int last = findLastHeard(damage);
        // Both damages lie at half of the bytes. That need not be half of the time, so the bounds
        // are wide: what comes before must be heard, and the last quarter must not.
        EXPECT_GT(last, lastHeard / 10);
        EXPECT_LT(last, lastHeard * 3 / 4);
    }
}

TEST(ClipReader, IsSilentWhenItsFileHasGone) {
    const TemporaryFolder folder;
    const std::filesystem::path file = folder / "sound.ogg";
    Files::Write(file, ReadSourceFile("tests/fuzz/seeds/SoundFile/tone.ogg"));
    const auto clip = SoundClip::Open(Files::Keep(file));
    // Emptied after the clip was opened. The reader must still come to an end, with silence in
    // place of each frame.
    std::filesystem::resize_file(file, 0);
    ClipReader reader(clip);
    while (!reader.IsAtEnd()) ASSERT_EQ(reader.Read(), StereoFrame());
    EXPECT_EQ(reader.Read(), StereoFrame()) << "the next round";
}

TEST(SoundClip, DecodesWholeFilesOnly) {
    const std::vector<uint8_t> file = ReadSourceFile("tests/fuzz/seeds/SoundFile/tone.ogg");

    const auto clip = SoundClip::Decode(file);
    EXPECT_EQ(clip->channels, 1);
    EXPECT_EQ(clip->rate, 44100);
    // A tenth of a second at 44,100 Hz.
    EXPECT_EQ(clip->samples.size(), 4410u);
    // Vorbis does not keep samples exactly, so the peak may lie 1500 to either side.
    EXPECT_NEAR(*std::max_element(clip->samples.begin(), clip->samples.end()), 12000, 1500);

    // Tries beginnings of the file in steps of 7 bytes, from none at all to almost the whole: not
    // one may pass as a shorter sound.
    for (size_t length = 0; length < file.size(); length += 7)
        EXPECT_THROW(SoundClip::Decode(std::span(file).first(length)), FormatError) << length;
}

}  // namespace engine
