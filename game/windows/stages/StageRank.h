#pragma once

#include "library/foundation/text/Text.h"

namespace game {

class GameContext;

/// Its place in the last ranking, translated: "Rank 12".
vorel::Text DescribeRank(const GameContext& context, int stage);
/// Whether any of the player's stations holds the first place.
bool HasComeFirst(const GameContext& context);

}  // namespace game
