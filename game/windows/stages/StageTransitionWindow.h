#pragma once

#include "game/context/saving/Saves.h"
#include "game/windows/GameWindow.h"
#include "game/windows/stages/SaveFirst.h"

namespace game {

/// Fades to black, enters a station, and fades in on its play screen.
class StageTransitionWindow : public GameWindow {
public:
    StageTransitionWindow(int stage, SaveFirst saveFirst, Saves::Start start);

private:
    enum class Phase { Saving, Staying, FadingOut, Covered, Asking, FadingIn };

    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void Begin(Phase next);
    void AskToLeave();
    void RemoveScreensBeneath();
    void EnterStage();
    void AskToTryAgain(const vorel::Text& problem);
    void DrawTown(vorel::Graphics2D& g, int alpha) const;

    const int stage;
    const Saves::Start start;
    Phase phase;
    int fadeSteps = 0;
};

vorel::Ref<StageTransitionWindow> CreateStageTransition(int stage, SaveFirst saveFirst, Saves::Start start);

}  // namespace game
