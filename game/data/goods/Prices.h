#pragma once

#include "game/data/tables/Vocabulary.h"

namespace game {

/// The share of its listed price that a thing costs now: less by the staff's discount, half of that while it
/// is on sale, and never nothing.
int GetPricePercent(PriceKind kind, bool onSale);

}  // namespace game
