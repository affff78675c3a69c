#pragma once

#include <span>

#include "game/windows/Request.h"
#include "library/foundation/values/Ref.h"

// Opening level gates for goodwill: a window asks one of the questions under `Request::LevelUp`, and makes
// the offer when it is accepted.

namespace game {

class GameWindow;
struct CharacterDefinition;

vorel::Ref<GameWindow> CreateLevelUpQuestion(const CharacterDefinition& character);
vorel::Ref<GameWindow> CreateLevelUpAllQuestion(std::span<CharacterDefinition* const> characters);
bool AcceptsLevelUp(const Answer& answer);

/// Asks for the price, opens the gate and announces that.
void OfferLevelUp(CharacterDefinition& character);
/// Asks for the price of each gate, opens them and announces that once.
void OpenChosenLevelGates(std::span<CharacterDefinition* const> characters);

}  // namespace game
