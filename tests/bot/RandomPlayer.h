#pragma once

#include <cstdint>

#include "game/context/values/Random.h"
#include "tests/bot/Player.h"

namespace game {

class GameContext;

/// Pays for what it builds and looks after its crew, but has no plan: anything, anywhere.
class RandomPlayer : public Player {
public:
    RandomPlayer(GameContext& context, int64_t seed);

    void Act() override;

private:
    void Build();
    void AddCar();
    void BuyLand();
    void StartProject();

    GameContext& context;
    Random dice;
};

}  // namespace game
