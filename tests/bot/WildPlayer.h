#pragma once

#include <cstdint>

#include "game/context/values/Random.h"
#include "tests/bot/Player.h"

namespace game {

class GameContext;
class MapCell;
class RatedMapObject;
struct ObjectDefinition;

/// Tries anything, anywhere, whether it is allowed or not, and never pays: builds and demolishes under
/// people's feet, takes the stairs away, pulls trains from their platforms. Its dice are its own.
class WildPlayer : public Player {
public:
    WildPlayer(GameContext& context, int64_t seed);

    void Act() override;

private:
    void Build();
    void BuildLink();
    void LayWalkway();
    void Demolish();
    void DemolishLinks();
    void Move();
    void Equip();
    void BuyLand();
    void HurryWorks();
    void ChangeLine();
    void ChangeTrain();
    void ChangeCars();
    void ChangeCrew();
    void ChangeStaff();
    void StartRush();

    void Place(ObjectDefinition& definition);
    MapCell* PickCell();
    RatedMapObject* PickObject();
    int PickRotation(const ObjectDefinition& definition);

    GameContext& context;
    Random dice;
};

}  // namespace game
