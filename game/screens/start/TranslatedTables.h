#pragma once

namespace game {

class GameContext;

/// Reads the game's tables with their texts in the player's language. A translation can break them: then the
/// game goes back to English, and tells the player. Any thread; raises an error when English fails, too.
void LoadTranslatedTables(GameContext& context);

}  // namespace game
