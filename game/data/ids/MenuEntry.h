#pragma once

#include <cstdint>

namespace game {

/// The tabs and entries of the play menu. Their numbers are bits of the profile, and scripts name them.
///
/// A new entry gets its name and tab in `Unlocks.cpp` and its window in `PlayMenuWindow.cpp`. In the saves
/// that there are it stays locked until a script opens it with `unlock-menu`, by its word in
/// `tools/tables/Words.h`.
enum class MenuEntry : int32_t {
    // The tabs
    Station = 0,
    Manage = 1,
    Office = 2,
    More = 3,

    Build = 4,
    Extend = 5,
    NewArea = 6,
    Projects = 7,
    Trains = 8,
    Lines = 9,
    Crew = 10,
    Goods = 11,
    Shop = 12,
    People = 15,
    Cars = 16,
    Accounts = 17,
    Save = 18,
    Settings = 19,
    Help = 20,
    Records = 21,
    Online = 22,  // only where there is a server
    Quit = 23,
    Missions = 24,  // the panel at the foot of `Office`
    Facilities = 25,
};

inline constexpr int MenuEntryCount = 26;
inline constexpr int MenuTabCount = 4;

}  // namespace game
