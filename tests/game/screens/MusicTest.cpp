#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "game/context/Sounds.h"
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

}  // namespace
}  // namespace game
