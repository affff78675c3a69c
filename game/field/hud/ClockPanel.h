#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

/// Time, date, crowd and money, in the upper right corner.
void DrawClockPanel(vorel::Graphics2D& g);

}  // namespace game
