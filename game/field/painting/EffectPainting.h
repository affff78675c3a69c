#pragma once

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class Graphics2D;
}

namespace game {

class DrawList;
class FloatingSpritePool;
class Income;
class MapPainter;
class Notices;
class TimedSpriteAnimations;

// What floats over the map for a moment

// Queued with its sprites
/// What passengers say.
void DrawRemarks(FloatingSpritePool& pool, MapPainter& painter);
/// All else that floats.
void DrawFloatingSprites(FloatingSpritePool& pool, MapPainter& painter);
void DrawTimedSprites(TimedSpriteAnimations& animations, MapPainter& painter);
void DrawIncomeLabels(const Income& income, MapPainter& painter);

/// Over them. `origin`: where the map's lies.
void DrawGoodsBubbles(vorel::Graphics2D& g, const Notices& notices, vorel::IntPair origin);
/// On the screen: the confetti of a rush.
void DrawFlyingSprites(vorel::Graphics2D& g, const DrawList& list);

}  // namespace game
