#pragma once

#include <functional>

#include "game/windows/GameWindow.h"

namespace game {

/// Saves the game, and says how that went.
class SaveNoticeWindow : public GameWindow {
public:
    /// A failure is left to `onFailure`, if there is one.
    explicit SaveNoticeWindow(std::function<void()> onFailure = nullptr);

private:
    enum class Phase { Opening, Saving, Saved, Failed };  // the first lets it be seen before the work begins

    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void Save();
    bool IsDone() const { return phase == Phase::Saved || phase == Phase::Failed; }

    const std::function<void()> onFailure;
    Phase phase = Phase::Opening;
};

}  // namespace game
