#pragma once

#include <optional>
#include <vector>

#include "game/data/messages/Reward.h"

// Buying goods and using them up. For those that are aimed at one facility, see `UseGoodsOn`.

namespace game {

class GameContext;
struct CharacterDefinition;
struct GoodsDefinition;

// The shop

/// What it sells on this day of the real week.
std::vector<GoodsDefinition*> ListShopGoods(GameContext& context);
/// As many as the goodwill pays for, and one purchase may hold.
int CountAffordableGoods(GameContext& context, const GoodsDefinition& goods);
/// Once they are paid for.
void ReceiveBoughtGoods(GameContext& context, GoodsDefinition& goods, int count);

// Using. Each takes what it uses from the stock, and does nothing without.

/// Whether they have a use of their own: those for shelves or training, and keepsakes, have none.
bool AreUsable(const GoodsDefinition& goods);
/// The script that tells why they can't be used now. Nothing: they can.
std::optional<int> FindUseRefusal(GameContext& context, const GoodsDefinition& goods);

/// The facilities of that floor; without one, all.
void RestockWithGoods(GameContext& context, GoodsDefinition& goods, std::optional<int> floor);
/// With the gift of the new level. Nothing comes of it when the passenger can't rise.
void LevelUpWithGoods(GameContext& context, GoodsDefinition& goods, CharacterDefinition& passenger);
/// Answers how many it took, which is no more than fill the meter.
int FillMeterWithGoods(GameContext& context, GoodsDefinition& goods, int count);
/// For goods that hold cars, facilities or a currency. Answers the rewards that are still to be granted:
/// ten or more cars or facilities go straight into the stock.
std::vector<Reward> OpenGoods(GameContext& context, GoodsDefinition& goods, int count);

}  // namespace game
