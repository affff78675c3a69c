#pragma once

#include <cstdint>

#include "game/context/accounts/Counted.h"

namespace game {

class GameContext;

/// The station's level with the points that raise it, and the reputation that opens lines.
class Levels {
public:
    static constexpr int32_t MaxLevel = 99;
    static constexpr int32_t LevelUpTokens = 5;

    explicit Levels(GameContext& context) : context(context) {}

    int32_t GetLevel() const;
    int32_t GetPoints() const;
    /// Points never pass the end of the level: answers how many were really added.
    int32_t AddLevelPoints(int32_t amount, Counted counted);
    int32_t LevelThreshold() const;  // the points at which this level is complete
    int32_t LevelProgressPercent() const;
    int32_t PointsToNextLevel() const;
    /// How many of them would be added now.
    int32_t CountFittingPoints(int32_t amount) const;

    /// Each month ends with a level-up, which waits until its figures have been seen.
    void MarkLevelUpDue();
    bool IsLevelUpDue() const;
    /// One level, when its points are there.
    void LevelUp();
    /// What the player gets for confirming the news of it.
    void GrantLevelUpBonus();
    /// Restocks the objects that are due at this level, and answers how many kinds.
    int32_t GrantLevelPeriodStock(int32_t amount);
    /// For a loaded game whose points are no more than those it began with.
    void RestorePointsFloor();

    /// Adds reputation, and opens the lines for which it suffices.
    void AddSpotProgress(int32_t amount);

private:
    int32_t ThresholdOf(int32_t level) const;

    GameContext& context;
};

}  // namespace game
