#pragma once

namespace game {

class GameContext;
class Purse;

// The part of a sensible player that looks after people, projects and goods.

/// Takes what the notice list and the facilities hold for the player.
void CollectEverything(GameContext& context);
void KeepMissionGoing(GameContext& context);
/// Buys slots, fills them, and brings in better staff when the income bears it.
void ManageStaff(GameContext& context, const Purse& purse);
void StartProjects(GameContext& context, const Purse& purse);
/// With tokens that no slot needs.
void HurryProjects(GameContext& context);
/// Opens the level gates that it can, and chooses those who are easiest to please, newcomers first.
void ChooseCrew(GameContext& context);
/// Opens presents, fills shelves, trains staff, and spends spare goodwill on more.
void UseGoods(GameContext& context);

}  // namespace game
