#pragma once

namespace game {

class GameContext;
class Purse;

// The part of a sensible player that runs the trains.

/// Gives each platform that can be reached the best line that is free.
void AssignLines(GameContext& context);
/// Adds or exchanges one car, where the line would fill it.
void ImproveTrains(GameContext& context, Purse& purse);
/// Books those of the season whose guest is still a stranger. For when they are offered.
void BookCharters(GameContext& context, const Purse& purse);

}  // namespace game
