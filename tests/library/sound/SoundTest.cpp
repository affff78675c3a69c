/*
 * Tests how SoundChannelManager shares a few sound sources among many players, and how volume,
 * mute, exclusive sounds, pausing and calls from other threads reach those sources. The fixture
 * installs a fake audio device whose sources just record what they are told, so the tests look up
 * the FakeSource behind a player and read its fields. No sound ends by itself here: a test ends
 * one by clearing its source's playing flag. The manager is reached through a static instance, so
 * the fixture recreates it before a test and shuts it down afterwards.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/sound/SoundChannelManager.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

struct FakeSource : engine::SoundSource {
    std::shared_ptr<engine::SoundClip> clip;
    bool loop = false, playing = false;
    // The volume starts at -1, so a source whose volume was never set can't pass for a silent one.
    float pitch = 0, volume = -1;
    int starts = 0;

    void SetClip(std::shared_ptr<engine::SoundClip> newClip) override {
        clip = std::move(newClip);
        playing = false;
    }
    void SetLoop(bool on) override { loop = on; }
    void SetPitch(float factor) override { pitch = factor; }
    void SetVolume(float newVolume) override { volume = newVolume; }
    // Without a clip nothing plays, yet the call still counts, so starts tells how often Play was
    // called and not how often it had an effect.
    void Play() override {
        playing = clip != nullptr;
        ++starts;
    }
    void Stop() override { playing = false; }
    bool IsPlaying() const override { return playing; }
};

struct FakeAudio : engine::Audio {
    // Refers to the fixture's list, which has to outlive this object. Its pointers own nothing:
    // the sources belong to the caller of CreateSource, so an entry dangles once that owner drops
    // it.
    std::vector<FakeSource*>& sources;

    explicit FakeAudio(std::vector<FakeSource*>& sources) : sources(sources) { sources.clear(); }
    std::unique_ptr<engine::SoundSource> CreateSource() override {
        auto source = std::make_unique<FakeSource>();
        sources.push_back(source.get());
        return source;
    }
    void SetMasterGain(float) override {}
};

class SoundTest : public testing::Test {
protected:
    SoundTest() {
        // The factory is set before Recreate so that the new manager gets its sources from the
        // fake device. It captures this fixture, which is why the destructor has to replace it.
        SoundChannelManager::SetAudio([this] { return std::make_unique<FakeAudio>(sources); });
        SoundChannelManager::Recreate();
        Manager().SetVolume(0, 255);
        Manager().SetVolume(1, 255);
    }
    ~SoundTest() override {
        // The manager goes first, while the list of sources still exists, and then the factory
        // that points to this fixture is replaced.
        SoundChannelManager::Shutdown();
        SoundChannelManager::SetAudio(engine::Audio::Open);
    }

    static SoundChannelManager& Manager() { return SoundChannelManager::Instance(); }
    static Ref<SoundPlayer> Make(int32_t channel, int32_t loopCount) {
        return SoundPlayer::Create(std::make_shared<engine::SoundClip>(), channel, loopCount);
    }
    // The player comes back even if the manager refused to start it, so callers check its state
    // with IsPlaying.
    static Ref<SoundPlayer> Start(int32_t channel, int32_t loopCount) {
        const Ref<SoundPlayer> player = Make(channel, loopCount);
        Manager().Play(player);
        return player;
    }
    static FakeSource* SourceOf(const Ref<SoundPlayer>& player) {
        // The cast holds because the fixture's factory makes FakeSource objects and nothing else.
        return static_cast<FakeSource*>(SoundPlayer::FindSource(*player));
    }
    static bool IsPlaying(const Ref<SoundPlayer>& player) {
        return player->GetState() == SoundState::Playing;
    }

    std::vector<FakeSource*> sources;
};

}  // namespace

TEST_F(SoundTest, GivesTheSourcesToTheMostImportantSounds) {
    constexpr int32_t Effects = 1, Music = 0, Once = 0, Loop = SoundPlayer::Endless;
    const Ref<SoundPlayer> music = Start(Music, Loop), jingle = Start(Music, Once);
    const Ref<SoundPlayer> coin = Start(Effects, Once), bell = Start(Effects, Once);
    // The four sounds fill the four sources, so the next one can start only if another gives way.
    ASSERT_EQ(sources.size(), 4u);
    ASSERT_TRUE(std::ranges::all_of(sources, &FakeSource::IsPlaying));

    const Ref<SoundPlayer> door = Start(Effects, Once);
    EXPECT_FALSE(IsPlaying(coin)) << "the first of the least important gives way";
    EXPECT_TRUE(IsPlaying(door) && IsPlaying(bell) && IsPlaying(jingle) && IsPlaying(music));

    // Plays the part of a device on which bell has ended. coin then gets that source, and door
    // keeps its own.
    SourceOf(bell)->playing = false;
    Manager().Play(coin);
    EXPECT_TRUE(IsPlaying(coin) && IsPlaying(door)) << "a finished sound frees its source";

    std::vector<Ref<SoundPlayer>> loops;
    // music, jingle, coin and door hold the sources now. The three loops push out the three sounds
    // that play once, jingle on the music channel included, and leave four loops.
    for (int i = 0; i < 3; ++i) loops.push_back(Start(Effects, Loop));
    EXPECT_FALSE(IsPlaying(coin) || IsPlaying(door) || IsPlaying(jingle));
    Manager().Play(coin);
    Manager().Play(jingle);
    EXPECT_FALSE(IsPlaying(coin) || IsPlaying(jingle)) << "nothing takes the source of a loop but a loop";
    // With four loops playing, a fifth does get a source, and it comes from music, which was
    // started before the other three.
    loops.push_back(Start(Effects, Loop));
    EXPECT_FALSE(IsPlaying(music));
}

TEST_F(SoundTest, StartsAPlayingSoundAnew) {
    const Ref<SoundPlayer> bell = Start(1, 0);
    FakeSource* const source = SourceOf(bell);
    // Playing a sound that already plays must not take a second source: the same one is started
    // again, which makes two starts with the one in Start.
    Manager().Play(bell);
    EXPECT_EQ(SourceOf(bell), source);
    EXPECT_EQ(source->starts, 2);
}

TEST_F(SoundTest, ComputesTheVolume) {
    // Channel volume and own volume are fractions of 255 that multiply: 128 / 255 is about 0.502,
    // and its square about 0.252. On the desktop a tenth of 255 is cut to 25, which gives 0.098;
    // the tolerance of 0.001 is fine enough to tell that from 0.1. With build kind 4 a channel
    // volume of 254 gives 0.6, while 255 gives 1.
    const struct {
        const char* name;
        bool desktop;
        int32_t buildKind, channelVolume, ownVolume;
        float expected;
    } cases[] = {
        {"straight", false, 1, 255, 255, 1},
        {"half of half", false, 1, 128, 128, 0.252f},
        {"a tenth on the desktop", true, 1, 255, 255, 25 / 255.0f},
        {"eased", false, 4, 102, 255, 0.205f},
        {"level at the top of the curve", false, 4, 254, 255, 0.6f},
        {"full is full", false, 4, 255, 255, 1},
        {"tiny in the desktop build", true, 4, 255, 255, 0.038f},
        {"silence", true, 4, 0, 255, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        GameConfig::DesktopMode = c.desktop;
        GameConfig::BuildKind = c.buildKind;
        const Ref<SoundPlayer> player = Make(1, 0);
        player->SetOwnVolume(c.ownVolume);
        Manager().SetVolume(1, c.channelVolume);
        Manager().Play(player);
        // The case with channel volume 0 needs a source too, so a volume of zero, unlike mute on
        // this channel, must not keep a sound from starting.
        EXPECT_NEAR(SourceOf(player)->volume, c.expected, 0.001f);
    }
}

TEST_F(SoundTest, SetsEachChannelForItself) {
    const Ref<SoundPlayer> music = Start(0, SoundPlayer::Endless), hum = Start(1, SoundPlayer::Endless);
    // Measured instead of written as 1, so the comparisons below don't depend on how the
    // configuration scales the volume.
    const float full = SourceOf(hum)->volume;
    ASSERT_GT(full, 0);

    Manager().SetMute(0, true);
    EXPECT_EQ(SourceOf(music)->volume, 0);
    EXPECT_EQ(SourceOf(hum)->volume, full);
    // The multiplier is held between 0 and 1: -3 silences the channel like 0, and 5 gives no more
    // than the full volume.
    Manager().SetMultiplier(1, -3);
    EXPECT_EQ(SourceOf(hum)->volume, 0);
    Manager().SetMultiplier(1, 5);
    EXPECT_EQ(SourceOf(hum)->volume, full);

    Manager().SetMute(1, true);
    EXPECT_FALSE(IsPlaying(Start(1, 0))) << "a muted effect isn't started";
    EXPECT_TRUE(IsPlaying(Start(0, 0))) << "muted music is, and can be heard again later";
    // Channel 1 is still muted here, so the music must come back by the state of its own channel.
    Manager().SetMute(0, false);
    EXPECT_EQ(SourceOf(music)->volume, full);
}

TEST_F(SoundTest, SilencesTheMusicForAnExclusiveSound) {
    engine::ManualClock clock(1'000'000);
    const Ref<SoundPlayer> music = Start(0, SoundPlayer::Endless), fanfare = Make(1, 0);
    const float full = SourceOf(music)->volume;
    // Plays the fanfare, runs the given step while it sounds, then ends it. The second update
    // notices the end, and the clock stops at 999, one short of the 1000 after which the music
    // returns.
    const auto playAndEnd = [&](auto meanwhile) {
        Manager().PlayExclusive(fanfare);
        Manager().UpdateExclusive();
        EXPECT_TRUE(IsPlaying(fanfare));
        EXPECT_EQ(SourceOf(music)->volume, 0);
        meanwhile();
        SourceOf(fanfare)->playing = false;
        Manager().UpdateExclusive();
        clock.Advance(999);
        Manager().UpdateExclusive();
    };

    // Setting the multiplier and reapplying the volumes recompute what the sources get, and
    // neither may let the music through before the wait is over.
    playAndEnd([] {
        Manager().SetMultiplier(0, 0);  // the window is minimised and comes back
        Manager().SetMultiplier(0, 1);
        Manager().ReapplyAll();
    });
    EXPECT_EQ(SourceOf(music)->volume, 0);
    clock.Advance(1);
    Manager().UpdateExclusive();
    EXPECT_EQ(SourceOf(music)->volume, full);

    float chosen = 0;
    playAndEnd([&] {
        // A volume set during the fanfare is heard at once, hence the check that chosen is above
        // 0. The end of the wait must then not put the earlier volume back.
        Manager().SetVolume(0, 51);
        chosen = SourceOf(music)->volume;
    });
    clock.Advance(1);
    Manager().UpdateExclusive();
    EXPECT_GT(chosen, 0);
    EXPECT_EQ(SourceOf(music)->volume, chosen) << "what the player chose meanwhile stays";
}

TEST_F(SoundTest, StopsAllLoopsAlsoThoseToldToEnd) {
    const Ref<SoundPlayer> music = Start(0, SoundPlayer::Endless), hum = Start(1, SoundPlayer::Endless);
    const Ref<SoundPlayer> bell = Start(1, 0);
    EXPECT_TRUE(SourceOf(hum)->loop);
    // hum no longer loops when StopAll runs but is stopped all the same, while bell, which was
    // started to play once, goes on. The present loop setting alone therefore can't decide what is
    // stopped.
    hum->SetLoop(0);
    EXPECT_FALSE(SourceOf(hum)->loop);
    Manager().StopAll();
    EXPECT_FALSE(IsPlaying(music) || IsPlaying(hum));
    EXPECT_TRUE(IsPlaying(bell));
}

TEST_F(SoundTest, ReleasesWhatStillPlays) {
    const Ref<SoundPlayer> music = Start(0, SoundPlayer::Endless);
    // A weak pointer watches the clip without keeping it alive, so it expires only if both the
    // player and its source have let go.
    const std::weak_ptr<engine::SoundClip> clip = music->Clip();
    music->Release();
    EXPECT_TRUE(clip.expired());
    EXPECT_EQ(music->GetState(), SoundState::NoClip);
    EXPECT_TRUE(std::ranges::none_of(sources, &FakeSource::IsPlaying));
    EXPECT_EQ(std::ranges::count(SoundPlayer::GetAll(), music), 0);
    // The test's own reference is the last one, so neither the manager nor the list of players
    // still holds the player.
    EXPECT_EQ(music.use_count(), 1);
}

TEST_F(SoundTest, PlaysForOtherThreadsOnTheMainOne) {
    const MainThreadGuard mainThread;
    const Ref<SoundPlayer> bell = Make(1, 0);
    engine::Thread worker([&] { bell->Play(255, false); });
    worker.Start();
    ASSERT_TRUE(worker.Join(Patience));
    // The worker has already finished, so its call has been made and is merely waiting. It takes
    // effect when the main thread drains the queue.
    EXPECT_FALSE(IsPlaying(bell));
    MainThreadInvoker::Drain();
    EXPECT_TRUE(IsPlaying(bell));

    engine::Thread looper([&] { bell->SetLoop(SoundPlayer::Endless); });
    looper.Start();
    ASSERT_TRUE(looper.Join(Patience));
    EXPECT_FALSE(SourceOf(bell)->loop);
    MainThreadInvoker::Drain();
    EXPECT_TRUE(SourceOf(bell)->loop);
}

TEST_F(SoundTest, StartsNothingWhilePaused) {
    const Ref<SoundPlayer> music = Start(0, SoundPlayer::Endless);
    Manager().Pause();
    // The sound asked for during the pause is refused, while the music keeps the state Playing
    // although the manager is paused.
    EXPECT_FALSE(IsPlaying(Start(1, 0)));
    EXPECT_TRUE(IsPlaying(music));
    Manager().Resume();
    EXPECT_TRUE(IsPlaying(Start(1, 0)));
}

TEST_F(SoundTest, LoadsShippedSounds) {
    const Ref<SoundPlayer> coin = SoundPlayer::LoadFromResources(u"sounds/coin.wav");
    Manager().Play(coin);
    EXPECT_TRUE(IsPlaying(coin)) << "the ending doesn't count";

    // A missing file gives a player without a clip instead of null or an exception, and playing it
    // is allowed and does nothing.
    const Ref<SoundPlayer> missing = SoundPlayer::LoadFromResources(u"sounds/unheard-of.ogg");
    Manager().Play(missing);
    EXPECT_EQ(missing->GetState(), SoundState::NoClip);
}

}  // namespace vorel
