#include "game/windows/stages/StageTransitionWindow.h"

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/drawing/Shapes.h"
#include "game/field/FieldScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/PlayerMessages.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/menus/SaveNoticeWindow.h"
#include "game/windows/reports/PatternBackground.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::IntCurveMath;
using vorel::Text;

namespace {

constexpr Text Preparing = u"Getting the station ready...";
constexpr Text ProblemTitle = u"Station";
constexpr int FadeSteps = 10;
constexpr vorel::ColorArgb Cover = Palette::Bottle;  // the ground of the pattern that follows it

}  // namespace

StageTransitionWindow::StageTransitionWindow(int stage, SaveFirst saveFirst, Saves::Start start)
    : GameWindow(WindowKind::StageTransition),
      stage(stage),
      start(start),
      phase(saveFirst == SaveFirst::Yes ? Phase::Saving : Phase::FadingOut) {}

void StageTransitionWindow::UpdateKind() {
    switch (phase) {
        case Phase::Saving:
            OpenChild(std::make_shared<SaveNoticeWindow>([self = WeakSelf(this)] {
                if (const auto window = self.lock()) window->AskToLeave();
            }));
            return Begin(Phase::FadingOut);
        case Phase::Staying:
            if (vorel::MessageDialog::GetCurrent()) return;  // it has closed, but not yet told the answer
            CloseWindow();
            return context.presenter.ShowStageSelect();
        case Phase::FadingOut:
            if (++fadeSteps <= FadeSteps) return;
            RemoveScreensBeneath();
            return Begin(Phase::Covered);
        case Phase::Covered:
            return EnterStage();
        case Phase::FadingIn:
            if (++fadeSteps > FadeSteps) CloseWindow();
            return;
    }
}

void StageTransitionWindow::Begin(Phase next) {
    phase = next;
    fadeSteps = 0;
}

void StageTransitionWindow::AskToLeave() {
    Begin(Phase::Staying);  // unless the answer is yes
    AskToLeaveUnsaved([self = WeakSelf(this)](bool yes) {
        if (const auto window = self.lock(); window && yes) window->Begin(Phase::FadingOut);
    });
}

void StageTransitionWindow::RemoveScreensBeneath() {
    for (int32_t i = manager.IndexOf(this) - 1; i >= 0; --i) manager.RemoveScreen(manager.GetAt(i));
}

void StageTransitionWindow::EnterStage() {
    const LoadResult result = context.saves.EnterStage(stage, start);
    if (Succeeded(result)) {
        manager.PostOpenRelative(this, manager.GetFieldScreen().shared_from_this(), /*below=*/true);
        Begin(Phase::FadingIn);
    } else {
        manager.PushTitleScreen();
    }
    if (const Text problem = DescribeStationLoad(result); !problem.IsNull())
        TellPlayer(ProblemTitle, problem);
}

void StageTransitionWindow::DrawKind(vorel::Graphics2D& g) {
    switch (phase) {
        case Phase::Saving:
        case Phase::Staying:
            return;
        case Phase::FadingOut:
            return FillView(g, Cover, IntCurveMath::EaseValue(0, 255, FadeSteps, fadeSteps, -100));
        case Phase::Covered:
            DrawPatternBackground(g, 0);
            return DrawWorksScene(g, Preparing);
        case Phase::FadingIn:
            return FillView(g, Cover, IntCurveMath::EaseValue(255, 0, FadeSteps, fadeSteps, 80));
    }
}

vorel::Ref<StageTransitionWindow> CreateStageTransition(int stage, SaveFirst saveFirst, Saves::Start start) {
    return std::make_shared<StageTransitionWindow>(stage, saveFirst, start);
}

}  // namespace game
