#pragma once

namespace game {

class MapPainter;

// These queue the signs over all objects near the view.

/// What asks for the player: finds, and tenants who apply.
void DrawFinds(MapPainter& painter);
/// All others: takings, warnings, who is inside.
void DrawCellOverlays(MapPainter& painter);

/// What the selected facility has gathered, while it doesn't show that by itself.
void DrawSelectedProgress(MapPainter& painter);

}  // namespace game
