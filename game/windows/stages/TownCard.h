#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

struct StageDefinition;

/// Between two screens: where the player goes to, on a ground that hides all else. Leaves the origin at the
/// card.
void DrawTownCard(vorel::Graphics2D& g, const StageDefinition& town, int alpha);

constexpr int TownCardWidth = 240, TownCardHeight = 120;

}  // namespace game
