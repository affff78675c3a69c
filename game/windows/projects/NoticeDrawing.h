#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

// What the list of notices and a single notice both show

/// With their count.
vorel::Text GetNoticesTitle();
/// A box for each group, with a badge where some wait.
void DrawRewardGroupBoxes(vorel::Graphics2D& g, int x, int y);

}  // namespace game
