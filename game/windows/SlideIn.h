#pragma once

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class DrawingGuard;
class Graphics2D;
}  // namespace vorel

namespace game {

// How a window opens: it rises into its place and fades in.

/// A value's way meanwhile.
int EaseIn(int from, int to, int frames);
/// For a panel without a title bar, in the middle of the view. Moves the origin to its upper left corner.
vorel::DrawingGuard SlideInPanel(vorel::Graphics2D& g, vorel::IntPair size, int frames);

}  // namespace game
