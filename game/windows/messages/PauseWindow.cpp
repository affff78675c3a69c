/*
 * Hands the number of updates, with negative ones raised to zero, to the base window's hold count,
 * then closes.
 */
#include "game/windows/messages/PauseWindow.h"

#include <algorithm>

namespace game {

PauseWindow::PauseWindow(int updates) : GameWindow(WindowKind::Pause) {
    holdCount = std::max(updates, 0);
}

void PauseWindow::UpdateKind() {
    CloseWindow();
}

vorel::Ref<PauseWindow> CreatePauseWindow(int updates) {
    return vorel::MakeRef<PauseWindow>(updates);
}

}  // namespace game
