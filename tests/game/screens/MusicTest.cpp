/*
 * Checks how loud music and effects are by letting the game run and reading volumes from the sound
 * channels and players. Music has to fall to 0 under a jingle or an audible fanfare and otherwise
 * keep its usual volume. Effects are requested through a fixture that hands back the player in
 * use, so that players and their volumes can be compared. Sounds last for real time while the game
 * advances by frames, so waiting for the end of a sound needs both.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <memory>
#include <set>
#include <thread>

#include "game/context/packs/Sounds.h"
#include "game/context/saving/Records.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/windows/GameWindow.h"
#include "game/windows/WindowKind.h"
#include "library/sound/SoundChannelManager.h"
#include "library/sound/SoundPlayer.h"
#include "tests/game/PlayedGame.h"

namespace game {
namespace {

int32_t MusicVolume() {
    return vorel::SoundChannelManager::Instance().GetVolume(Sounds::MusicChannel);
}

TEST(Music, IsSilentUntilASecondAfterAJingleHasEnded) {
    PlayedGame game;
    game.GoToTitle();
    Sounds& sounds = game.GetContext().sounds;
    // Taken before any sound is requested. It must be above 0, or the silence expected later would
    // show nothing.
    const int32_t usual = MusicVolume();
    ASSERT_GT(usual, 0);

    sounds.RequestSoundPausingMusic(Sound::Reward);
    ASSERT_TRUE(game.FrameUntil([&] { return sounds.IsPlaying(Sound::Reward); }, 3));
    // Checks the silence in every round of waiting, including the one in which the jingle is found
    // to have ended.
    const auto hasEnded = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));  // sounds take real time
        EXPECT_EQ(MusicVolume(), 0);
        return !sounds.IsPlaying(Sound::Reward);
    };
    ASSERT_TRUE(game.FrameUntil(hasEnded, 1000));

    // After 15 frames the music is still silent and after 25 it is back, so the pause has to end
    // between the two.
    game.Frame(15);
    EXPECT_EQ(MusicVolume(), 0);
    game.Frame(10);
    EXPECT_EQ(MusicVolume(), usual);
}

TEST(Music, PlaysOnUnderEverydayWindowsAndUnheardSounds) {
    // Only names its sound when it starts; playing it and pausing the music are left to
    // GameWindow.
    struct News : GameWindow {
        explicit News(Sound sound) : GameWindow(WindowKind::Message), sound(sound) {}
        void StartKind() override { pendingSound = sound; }
        Sound sound;
    };
    // The two fanfares differ in the effects volume alone: at 0 the sound isn't played, and so the
    // music has no reason to stop.
    const struct {
        const char* name;
        Sound sound;
        int effects;  // their volume in the settings
        bool pauses;
    } cases[] = {
        {"a coin", Sound::Coin, 3, false},
        {"a new face", Sound::TrainArriving, 3, false},
        {"a fanfare that nobody hears", Sound::Fanfare, 0, false},
        {"a fanfare", Sound::Fanfare, 3, true},
    };
    PlayedGame game;
    game.GoToTitle();
    GameContext& context = PlayedGame::GetContext();
    const int32_t usual = MusicVolume();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        context.profile[ProfileInt::SoundVolume] = c.effects;
        // The changed setting has to be applied before the window opens and asks for its sound.
        context.sounds.ApplyVolumes();
        const auto window = std::make_shared<News>(c.sound);
        game.Open(window);
        EXPECT_EQ(MusicVolume(), c.pauses ? 0 : usual);
        EXPECT_EQ(context.sounds.IsPlaying(c.sound), c.effects > 0);
        window->CloseWindow();
        game.Frame(2);
    }
}

class Effects : public testing::Test {
protected:
    Effects() { game.GoToTitle(); }

    /// The first frames pass so that it doesn't follow on itself too soon.
    vorel::Ref<vorel::SoundPlayer> Hear(const std::function<void()>& ask, Sound sound) {
        game.Frame(4);
        ask();
        game.Frame();
        EXPECT_TRUE(sounds.IsPlaying(sound));
        return sounds.FindPlayer(sound);
    }

    // Declared before sounds, because members are set up in this order and the reference is taken
    // from the running game's context.
    PlayedGame game;
    Sounds& sounds = PlayedGame::GetContext().sounds;
};

TEST_F(Effects, ThatComeOftenTakeTurns) {
    const auto hearCoin = [this] { return Hear([this] { sounds.RequestSound(Sound::Coin); }, Sound::Coin); };
    const auto first = hearCoin(), second = hearCoin(), third = hearCoin();
    EXPECT_EQ((std::set{first, second, third}).size(), 3u);
    // Three coins in a row need three different players, and the fourth comes round to the first
    // again.
    EXPECT_EQ(hearCoin(), first);
}

TEST_F(Effects, AreSofterFarFromTheViewsMiddle) {
    const Camera& camera = PlayedGame::GetManager().GetFieldScreen().camera;
    const vorel::IntPair middle = camera.GetViewCenter(), view = camera.GetViewSizeInMap();
    const auto hearDoors = [&](vorel::IntPair way) {
        const auto ask = [&] { sounds.RequestSoundAt(Sound::TrainDoors, middle + way); };
        return Hear(ask, Sound::TrainDoors)->OwnVolume();
    };
    EXPECT_EQ(hearDoors({0, 0}), Sounds::FullLoudness);
    // The distance is measured against the size of the view: one width away leaves about half the
    // loudness, with 1 allowed for rounding, and five heights away leaves less than a twentieth.
    EXPECT_NEAR(hearDoors({view.x, 0}), Sounds::FullLoudness / 2, 1);
    EXPECT_LT(hearDoors({0, -5 * view.y}), Sounds::FullLoudness / 20);
}

}  // namespace
}  // namespace game
