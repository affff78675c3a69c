#pragma once

#include "tests/bot/BusyStation.h"
#include "tests/game/PlayedGame.h"

// Short cuts to the play screen of a busy station.

namespace game {

class FieldScreen;

/// A new game, made busy, with no window open.
void EnterBusyStation(PlayedGame& game, int passengers, int stage = BusyStage);
/// Runs no frame unless one is open.
void CloseAnyWindows(PlayedGame& game);

FieldScreen& GetField();
/// Takes the camera to the middle of the ground floor's platforms and halls.
void LookAtStation(PlayedGame& game);
/// All from the ground up; a basement is only ever seen alone.
void ShowFloorsAboveGround(GameContext& context);
/// Nothing falls due on the way.
void SetHour(GameContext& context, int hour);

}  // namespace game
