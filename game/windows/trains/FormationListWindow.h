#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// The slots of the player's trains, from which they are edited and put on platforms.
class FormationListWindow : public GameWindow {
public:
    FormationListWindow() : GameWindow(WindowKind::FormationList) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    bool CanBeChosen(int slot) const;
    void ChooseSlot();
    void Leave();
    bool CanProvideTrain() const;
    void DrawSlotRow(vorel::Graphics2D& g, int slot, int x, int y) const;
    void DrawFooter(vorel::Graphics2D& g) const;
};

}  // namespace game
