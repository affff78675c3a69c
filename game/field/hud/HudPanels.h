#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class FieldScreen;

// Each of these draws nothing when it isn't its time.

// Along the lower edge, from which the selection's bar pushes them up
void DrawEditButtons(vorel::Graphics2D& g, FieldScreen& field);
void DrawHintBox(vorel::Graphics2D& g, const FieldScreen& field);
void DrawMessageList(vorel::Graphics2D& g, const FieldScreen& field);
void DrawMissionBanner(vorel::Graphics2D& g, const FieldScreen& field);
/// Between two columns of the view, nothing covers the map above that height.
int GetTopOfLowerEdge(const FieldScreen& field, int left, int right);

/// At the right edge, one for each open floor.
void DrawFloorBadges(vorel::Graphics2D& g, const FieldScreen& field);
/// From one badge to the next.
int GetFloorBadgePitch();

}  // namespace game
