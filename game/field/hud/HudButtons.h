#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class FieldScreen;

// Each of these draws nothing when it isn't its time.

/// Leads to the guest whom a charter has brought.
void DrawSpecialPassengerButton(vorel::Graphics2D& g, const FieldScreen& field);
void DrawOverlayToggleButton(vorel::Graphics2D& g, const FieldScreen& field);
void DrawDeveloperOverlays(vorel::Graphics2D& g, FieldScreen& field);

}  // namespace game
