#pragma once

#include "library/foundation/values/Ref.h"
#include "tests/game/PlayedGame.h"

// Short cuts to a station in which every window has something to show.

namespace game {

class RatedMapObject;

/// All that is told only once counts as told.
void SkipLessons(GameContext& context);
/// Money, the whole menu, and some of everything: objects, cars, goods, lines and people. A few stay locked.
void GiveRiches(GameContext& context);
/// On the first free cell, finished. Null: there is no room.
vorel::Ref<RatedMapObject> BuildAtOnce(GameContext& context, int definitionId);
/// Without their answers.
void CloseWindows(PlayedGame& game);
/// The first station with all of the above, a shop with a tenant, one that is to let, and a morning's
/// passengers.
void EnterRichStation(PlayedGame& game);

enum class Shop { Let, ToLet };
/// Raises an error when the station has none.
vorel::Ref<RatedMapObject> GetShop(GameContext& context, Shop wanted);

}  // namespace game
