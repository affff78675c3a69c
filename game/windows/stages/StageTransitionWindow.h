#pragma once

#include "game/context/saving/Saves.h"
#include "game/windows/GameWindow.h"
#include "game/windows/stages/SaveFirst.h"

namespace game {

/// Covers all else with the town's card, and enters a station behind it.
class StageTransitionWindow : public GameWindow {
public:
    StageTransitionWindow(int stage, SaveFirst saveFirst, Saves::Start start);

private:
    enum class Phase { Saving, Staying, FadingOut, Asking };

    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void AskToLeave();
    void RemoveScreensBeneath();
    void EnterStage();
    void AskToTryAgain(const vorel::Text& problem);

    const int stage;
    const Saves::Start start;
    Phase phase;
    int fadeSteps = 0;
};

vorel::Ref<StageTransitionWindow> CreateStageTransition(int stage, SaveFirst saveFirst, Saves::Start start);

}  // namespace game
