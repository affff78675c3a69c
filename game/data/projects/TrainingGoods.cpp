#include "game/data/projects/TrainingGoods.h"

#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/projects/ProjectSlot.h"

namespace game {

bool TrainingGoods::Add(GoodsDefinition& goods) {
    if (slot.IsWorking() || IsFull() || goods.GetCount() < 1) return false;
    goods.RemoveCount(1);
    laidOut.push_back(&goods);
    return true;
}

bool TrainingGoods::ReturnLast() {
    if (laidOut.empty()) return false;
    laidOut.back()->AddCount(1);
    laidOut.pop_back();
    return true;
}

void TrainingGoods::ReturnAll() {
    while (!laidOut.empty()) ReturnLast();
}

int TrainingGoods::Consume() {
    return Sum(std::exchange(laidOut, {}),
               [this](const GoodsDefinition* goods) { return GetPoints(*goods); });
}

int TrainingGoods::GetPoints(const GoodsDefinition& goods) const {
    return goods.interest == slot.GetCharacter().interest ? 2 * goods.trainingPoints : goods.trainingPoints;
}

}  // namespace game
