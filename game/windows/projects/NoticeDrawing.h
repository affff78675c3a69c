#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

struct CharacterDefinition;

// What the list of notices and a single notice both show

/// With their count.
vorel::Text GetNoticesTitle();
/// A box for each group, with a badge where some wait.
void DrawRewardGroupBoxes(vorel::Graphics2D& g, int x, int y);
/// Their portrait or their figure, standing on (x, y).
void DrawSender(vorel::Graphics2D& g, int x, int y, const CharacterDefinition& sender, int frames);

}  // namespace game
