#pragma once

#include "library/foundation/maths/Vectors.h"

namespace game {

class Agent;
class GameContext;
class MapPainter;

void DrawLiftCars(MapPainter& painter);
/// With the signs over them.
void DrawPassengers(MapPainter& painter);
/// Over the head of a regular who gains nothing until the player raises the limit.
bool IsOnPadlock(const GameContext& context, const Agent& agent, vorel::IntPair mapPoint);

}  // namespace game
