/*
 * Works out the percentage of a listed price that is charged.
 */
#include "game/data/goods/Prices.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/StatusMeterPanel.h"

namespace game {

int GetPricePercent(const GameContext& context, PriceKind kind, bool onSale) {
    const int percent = context.meter.GetPercentage(kind);
    // Half of 1 is 0 in whole numbers, hence the lower bound.
    return std::max(onSale ? percent / 2 : percent, 1);
}

}  // namespace game
