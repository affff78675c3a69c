#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Something that the platform keeps for the player, as the developers' screens show it.
struct StatItem {
    int32_t id = 0;
    int32_t valueKey = 0;  // chooses its value from the table
    bool flag = false;
    Text firstText = u"", secondText = u"";
    std::optional<uint64_t> handle;  // of the platform's client; without one it has no value

    /// Reads the id alone, or all five with commas between them.
    void Parse(const Text& text);
};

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
    static bool IsAchieved(int32_t index);
    static Text GetAchievementId(int32_t index);  // null: there is none

    // For developers

    static constexpr int32_t AllItems = -1;

    // Nothing asks for these now

    static void ClearAll();
    /// New ones, numbered from 0. Nothing for a count below 1.
    static void CreateStatItems(int32_t count);
    static std::span<StatItem> GetStatItems() { return statItems; }
    /// Any other number of values than four changes nothing.
    static void SetStatTable(std::span<const int32_t> values);
    static int32_t GetStatTableValue(int32_t key);  // the table repeats itself
    /// Of one item, or the sum of all; 0 before there are any.
    static int32_t GetStatValue(int32_t index);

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
    static void OnAchievementStored(uint64_t game, const std::string& id, int progress, int maximum);

    static inline std::array<Achievement, MaxCount> achievements;
    static inline bool statisticsReceived = false;
    static inline bool storePending = false;
    static inline std::vector<StatItem> statItems;
    static inline std::array<int32_t, 4> statTable = {1, 5, 10, 50};
};

}  // namespace vorel
