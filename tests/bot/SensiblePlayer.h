#pragma once

#include "tests/bot/Builder.h"
#include "tests/bot/Player.h"
#include "tests/bot/Purse.h"

namespace game {

/// How much of its time somebody plays.
enum class Pace {
    Busy,      // every few seconds, and never tired
    Beginner,  // one purchase a minute, and every fourth month only looking on
};

/// Plays as somebody who reads the hints, with only what a player has. One for each town.
class SensiblePlayer : public Player {
public:
    SensiblePlayer(GameContext& context, Taste taste, Pace pace)
        : context(context), purse(context), builder(context, purse, taste), pace(pace) {}

    void Act() override;

private:
    bool IsLookingOn() const;
    void OnNewHour(int hour);
    void DoDeeds();

    GameContext& context;
    Purse purse;
    Builder builder;
    const Pace pace;
    int step = 0;
    int lastHour = -1;
    bool hasJustBuilt = false;  // with a beginner's last purchase
};

}  // namespace game
