#pragma once

#include "game/data/tables/Vocabulary.h"

namespace game {

class GameContext;

/// The share of its listed price that a thing costs now: less by the staff's discount, half of that while it
/// is on sale, and never nothing.
int GetPricePercent(const GameContext& context, PriceKind kind, bool onSale);

}  // namespace game
