#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Shows nothing, and holds the game for a number of updates.
class PauseWindow : public GameWindow {
public:
    explicit PauseWindow(int updates);

private:
    void UpdateKind() override;
};

vorel::Ref<PauseWindow> CreatePauseWindow(int updates);

}  // namespace game
