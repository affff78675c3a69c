#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// The ten slots for staff: who works on what, and the next slot to buy.
class ProjectSlotsWindow : public GameWindow {
public:
    ProjectSlotsWindow() : GameWindow(WindowKind::ProjectSlots) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void ActOn(const Answer& answer);
    void ChooseRow();

    static constexpr int WelcomeUpdates = 30;
    int welcomesEndAt = WelcomeUpdates;  // by `frameCount`, which stands still beneath other windows
};

}  // namespace game
