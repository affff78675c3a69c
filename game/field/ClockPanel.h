#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class FieldScreen;

/// Time, date, crowd and money, in the upper right corner.
void DrawClockPanel(vorel::Graphics2D& g, const FieldScreen& field);

}  // namespace game
