#pragma once

namespace game {

// What a bad place takes off a facility's condition, in percent
inline constexpr int BlockedFrontPenalty = 90;
inline constexpr int WrongFloorPenalty = 30;

}  // namespace game
