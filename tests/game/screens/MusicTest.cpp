#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "game/context/packs/Sounds.h"
#include "game/context/saving/Records.h"
#include "game/windows/GameWindow.h"
#include "game/windows/WindowKind.h"
#include "library/sound/SoundChannelManager.h"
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
    const int32_t usual = MusicVolume();
    ASSERT_GT(usual, 0);

    sounds.RequestSoundPausingMusic(Sound::Reward);
    ASSERT_TRUE(game.FrameUntil([&] { return sounds.IsPlaying(Sound::Reward); }, 3));
    const auto hasEnded = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));  // sounds take real time
        EXPECT_EQ(MusicVolume(), 0);
        return !sounds.IsPlaying(Sound::Reward);
    };
    ASSERT_TRUE(game.FrameUntil(hasEnded, 1000));

    game.Frame(15);
    EXPECT_EQ(MusicVolume(), 0);
    game.Frame(10);
    EXPECT_EQ(MusicVolume(), usual);
}

TEST(Music, PlaysOnUnderEverydayWindowsAndUnheardSounds) {
    struct News : GameWindow {
        explicit News(Sound sound) : GameWindow(WindowKind::Message), sound(sound) {}
        void StartKind() override { pendingSound = sound; }
        Sound sound;
    };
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
        context.sounds.ApplyVolumes();
        const auto window = std::make_shared<News>(c.sound);
        game.Open(window);
        EXPECT_EQ(MusicVolume(), c.pauses ? 0 : usual);
        EXPECT_EQ(context.sounds.IsPlaying(c.sound), c.effects > 0);
        window->CloseWindow();
        game.Frame(2);
    }
}

}  // namespace
}  // namespace game
