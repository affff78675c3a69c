#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Shows the best score of any station in any year.
class BestScoreWindow : public GameWindow {
public:
    BestScoreWindow() : GameWindow(WindowKind::BestScore) {}

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
};

}  // namespace game
