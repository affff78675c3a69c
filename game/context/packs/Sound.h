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

    // They take turns with those that they are named after
    TrainDoors2,
    TrainDoors3,
    Coin2,
    Coin3,
    TrainArriving2,
    TrainArriving3,
    TrainLeaving2,
    TrainLeaving3,
};

inline constexpr int TuneCount = 6;
inline constexpr int SoundCount = 31;  // those after `TrainLeaving3` are free

}  // namespace game
