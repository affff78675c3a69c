#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Saves the game, and says how that went.
class SaveNoticeWindow : public GameWindow {
public:
    SaveNoticeWindow();

    bool HasSaved() const { return phase == Phase::Saved; }

private:
    enum class Phase { Opening, Saving, Saved, Failed };  // the first lets it be seen before the work begins

    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    bool IsDone() const { return phase == Phase::Saved || phase == Phase::Failed; }

    Phase phase = Phase::Opening;
};

}  // namespace game
