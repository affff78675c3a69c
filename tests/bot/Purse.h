#pragma once

#include <cstdint>

namespace game {

class GameContext;

/// A player's sense of money: what may be spent now, and what is being saved for.
class Purse {
public:
    explicit Purse(GameContext& context) : context(context) {}

    int64_t GetMonthlyIncome() const;
    /// Whether that is within a few months' reach.
    bool IsWorthSavingFor(int64_t coins) const;
    void SaveFor(int64_t coins) { goal = coins; }  // 0: nothing

    /// Small things may be bought also while it saves.
    bool CanSpare(int64_t coins) const;
    /// So little beside what it has that it needs no thought.
    bool IsTrifle(int64_t coins) const;
    /// For what it has saved for, or can't do without. False: it hasn't enough.
    bool Pay(int64_t coins);

private:
    GameContext& context;
    int64_t goal = 0;
};

}  // namespace game
