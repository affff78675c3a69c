#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

struct MapSpotDefinition;

constexpr int LineRowWidth = 218, LineRowHeight = 40;

/// Who comes by it and what they pay; of a locked one, what opens it. The line counts as seen from then on.
void DrawLineRow(vorel::Graphics2D& g, MapSpotDefinition& line, int x, int y, int frames);
/// Three plates that explain the faces in such a row.
void DrawPassengerLegend(vorel::Graphics2D& g, int x, int y);

}  // namespace game
