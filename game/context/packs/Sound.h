#pragma once

#include <cstdint>

namespace game {

/// The players of the pack `audio`, by their numbers there.
enum class Sound : int32_t {
    // Tunes: one at a time
    YearEnd,
    Rush,
    StationCold,
    StationWarm,
    TitleIntro,  // the only one that ends
    Title,

    // Effects
    Announcement,
    Reward,
    GoodNews,
    Fanfare,
    Setback,
    Coin,
    Build,
    Unwrap,
    Bell,
    TrainDoors,
    TrainArriving,
    TrainLeaving,
    Back,
    Move,
};

inline constexpr int TuneCount = 6;
inline constexpr int SoundCount = 31;  // those after `Move` are free

}  // namespace game
