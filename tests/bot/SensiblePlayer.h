#pragma once

#include "tests/bot/Builder.h"
#include "tests/bot/Player.h"
#include "tests/bot/Purse.h"

namespace game {

/// Plays as somebody who reads the hints, with only what a player has. One for each town.
class SensiblePlayer : public Player {
public:
    SensiblePlayer(GameContext& context, Taste taste)
        : context(context), purse(context), builder(context, purse, taste) {}

    void Act() override;

private:
    void OnNewHour(int hour);

    GameContext& context;
    Purse purse;
    Builder builder;
    int step = 0;
    int lastHour = -1;
};

}  // namespace game
