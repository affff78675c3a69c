#pragma once

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class DeviceCanvas;
class Graphics2D;
}  // namespace vorel

namespace game {

class FieldScreen;
class GameContext;
class MapCell;
struct ObjectDefinition;
class RatedMapObject;

/// The bar that slides up from the lower edge and tells of the object that is selected or being placed.
class SelectionPanel {
public:
    SelectionPanel(FieldScreen& field, GameContext& context, vorel::DeviceCanvas& device)
        : field(field), context(context), device(device) {}

    MapCell* GetSelectedCell() const { return selectedCell; }
    void SelectCell(MapCell& cell);
    /// Nothing is selected, and the bar begins anew for what is to be placed.
    void ResetSelection();
    void ClearSelection();

    /// One step while the player builds.
    void UpdateSelection();
    /// One step of play: a selection that has ended takes none.
    void Tick();
    /// The cursor moves: the bar stays a while longer, or comes back.
    void Prolong();
    /// Whether its buttons work on that cell.
    bool CanActOn(const MapCell* cell) const;
    bool HasTimedOut() const { return frames >= ShownFrames; }
    void OpenDetails();

    int GetSelectionPanelOffset() const;  // 0 or less, from the lower edge
    bool IsSelectionPanelShown() const;
    /// By how much it pushes up what lies at the lower edge: 0 or less.
    int GetPush() const { return IsSelectionPanelShown() ? GetSelectionPanelOffset() : 0; }
    void DrawSelectionPanel(vorel::Graphics2D& g) const;

private:
    static constexpr int ShownFrames = 240;

    RatedMapObject* FindSelectedObject() const;
    bool HandleButtons();
    void End();
    void DrawButtons(vorel::Graphics2D& g) const;
    void DrawPlacedObject(vorel::Graphics2D& g, const RatedMapObject& object) const;
    void DrawObjectToPlace(vorel::Graphics2D& g) const;
    void DrawHeading(vorel::Graphics2D& g, int floor, const ObjectDefinition& definition, int number) const;

    FieldScreen& field;
    GameContext& context;
    vorel::DeviceCanvas& device;

    MapCell* selectedCell = nullptr;
    int frames = 0;             // for which the bar has been shown
    int32_t countedFrame = -1;  // the last of them
    bool ticking = false;
};

}  // namespace game
