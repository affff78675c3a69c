#pragma once

#include <cstdint>

namespace game {

/// For `vorel::AchievementManager`: their places in the platform's list.
namespace Achievement {
enum : int32_t {
    RarestCelebrity,
    FirstPlace,
    AllStations,
    ManyPassengers,
    ManyCars,
    OwnTrain,
};

// How many kinds of each it takes
constexpr int ManyPassengersCount = 50, ManyCarsCount = 25;
}  // namespace Achievement

}  // namespace game
