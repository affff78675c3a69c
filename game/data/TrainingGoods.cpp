/*
 * Moves goods one at a time between the stock and a list laid out for training, until they are
 * either returned or turned into points. Each entry stands for one piece already taken from stock.
 */
#include "game/data/TrainingGoods.h"

#include "game/context/CollectionUtil.h"
#include "game/data/CharacterDefinition.h"
#include "game/data/GoodsDefinition.h"
#include "game/data/ProjectSlot.h"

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
    // The exchange empties the list as it is summed, so goods once consumed cannot be returned.
    return Sum(std::exchange(laidOut, {}),
               [this](const GoodsDefinition* goods) { return GetPoints(*goods); });
}

int TrainingGoods::GetPoints(const GoodsDefinition& goods) const {
    return goods.interest == slot.GetCharacter().interest ? 2 * goods.trainingPoints : goods.trainingPoints;
}

}  // namespace game
