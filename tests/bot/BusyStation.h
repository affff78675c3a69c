#pragma once

#include "tests/game/TestGame.h"

namespace game {

inline constexpr int BusyStage = FiveFloorStage;

/// Turns the new game that runs into a rich one, at once and for nothing. Everything is unlocked and every
/// story told; all floors are open, joined by stairs, escalators and lifts, and furnished; every platform has
/// its line and a long train; the staff is at work. It is ten in the morning, and that many passengers are
/// about. The works open windows, which are left for the caller to confirm.
void MakeBusyStation(GameContext& context, int passengers);

/// Between two steps: lets in as many as have left.
void KeepBusy(GameContext& context, int passengers);

}  // namespace game
