#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

// What the list of notices and a single notice both show

/// With their count.
vorel::Text GetNoticesTitle();
/// How many there are of each group.
void DrawRewardGroupBoxes(vorel::Graphics2D& g, int x, int y);

}  // namespace game
