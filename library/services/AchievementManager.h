#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "library/foundation/Text.h"

namespace vorel {

/// Keeps the player's achievements in step with the platform's client, each by its place in the list of the
/// game. Without a client they last until the program ends. Main thread only.
class AchievementManager {
public:
    static constexpr int32_t MaxCount = 100;

    /// Once, at the start. The ids are those that the client knows; at most `MaxCount`.
    static void Init(std::span<const Text> ids);
    /// Once a frame: has the client store what has changed, until that succeeds.
    static void Update();

    enum class Repeat { No, Yes };  // whether to tell the client what it knows already
    static void SetAchievement(int32_t index, Repeat repeat = Repeat::No);
    static void ClearAchievement(int32_t index);
    static void ClearAll();
    static bool IsAchieved(int32_t index);
    static Text GetAchievementId(int32_t index);  // null: there is none

private:
    struct Achievement {
        Text id;                       // null or empty: none, and nothing happens to it
        std::optional<bool> achieved;  // as far as it's known
    };

    static Achievement& GetAt(int32_t index);
    static bool IsClientReady();
    static void Change(Achievement& achievement, bool achieved);
    static void OnStatisticsReceived(uint64_t game, int result);
    static void OnStatisticsStored(uint64_t game, int result);

    static inline std::array<Achievement, MaxCount> achievements;
    static inline bool statisticsReceived = false;
    static inline bool storePending = false;
};

}  // namespace vorel
