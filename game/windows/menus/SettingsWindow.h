#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// The player's settings, one to a row. A change counts at once, and is stored when the window closes.
class SettingsWindow : public GameWindow {
public:
    SettingsWindow();

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawRow(vorel::Graphics2D& g, int row, int x, int y);
};

}  // namespace game
