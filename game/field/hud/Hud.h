#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class FieldScreen;

/// All that the play screen shows over the map.
void DrawHud(vorel::Graphics2D& g, FieldScreen& field);

}  // namespace game
