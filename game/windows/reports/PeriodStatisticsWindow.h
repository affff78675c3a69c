#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// The accounts of this month and of this year.
class PeriodStatisticsWindow : public GameWindow {
public:
    PeriodStatisticsWindow() : GameWindow(WindowKind::PeriodStatistics) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
};

}  // namespace game
