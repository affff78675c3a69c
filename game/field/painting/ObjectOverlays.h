#pragma once

namespace game {

class MapPainter;

/// Queues the signs over all objects near the view: tenants, takings, finds, warnings, who is inside.
void DrawCellOverlays(MapPainter& painter);

/// What the selected facility has gathered, while it doesn't show that by itself.
void DrawSelectedProgress(MapPainter& painter);

}  // namespace game
