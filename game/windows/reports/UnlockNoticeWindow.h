#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Shows builders for a moment, while the town or the sites around the station grow.
class UnlockNoticeWindow : public GameWindow {
public:
    /// `StageGrowth` or `SiteGrowth`.
    explicit UnlockNoticeWindow(WindowKind kind) : GameWindow(kind) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
};

}  // namespace game
