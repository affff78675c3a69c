#include "game/windows/stages/StageTransitionWindow.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/FieldScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/menus/SaveNoticeWindow.h"
#include "game/windows/stages/StageSelectWindow.h"
#include "game/windows/stages/TownCard.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::IntCurveMath;
using vorel::Text;

namespace {

constexpr Text Preparing = u"Getting the station ready...";
constexpr Text ProblemTitle = u"Station";
constexpr int FadeSteps = 2;  // whoever waits for the station waits for them, too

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
            phase = Phase::FadingOut;
            return;
        case Phase::Staying:
            if (!vorel::MessageDialog::GetCurrent()) CloseWindow();  // else it hasn't told the answer yet
            return;
        case Phase::FadingOut:
            if (++fadeSteps > FadeSteps) EnterStage();
            return;
        case Phase::Asking:
            return;
    }
}

void StageTransitionWindow::AskToLeave() {
    phase = Phase::Staying;  // unless the answer is yes
    AskToLeaveUnsaved([self = WeakSelf(this)](bool yes) {
        if (const auto window = self.lock(); window && yes) window->phase = Phase::FadingOut;
    });
}

/// What they tell is kept until the player has arrived.
void StageTransitionWindow::RemoveScreensBeneath() {
    for (int32_t i = manager.IndexOf(this) - 1; i >= 0; --i) {
        const vorel::Ref<vorel::LibraryScreen> screen = manager.GetAt(i);
        if (const auto window = std::dynamic_pointer_cast<GameWindow>(screen))
            for (const News& told : window->GetNews()) AddNews(told);
        manager.RemoveScreen(screen);
    }
}

void StageTransitionWindow::EnterStage() {
    RemoveScreensBeneath();
    const bool wasSavedLast = start == Saves::Start::WhereLeft && context.stages.IsStageRecordUsed(stage) &&
                              stage == context.profile[ProfileInt::LastSavedStage];
    const LoadResult result =
        wasSavedLast ? context.saves.Continue() : context.saves.EnterStage(stage, start);
    const Text problem = DescribeStationLoad(result);
    if (result == LoadResult::Unreadable) return AskToTryAgain(problem);
    ForgetNews();
    if (Succeeded(result)) {
        if (!wasSavedLast) context.unreadNews.WithdrawTowns();  // a town was just chosen
        FieldScreen& field = manager.GetFieldScreen();
        field.FadeFromCard();
        if (result == LoadResult::Started) field.SkipFrames(FieldScreen::CardFrames);  // then comes a speech
        manager.PushFieldScreen();
    } else {
        manager.PushTitleScreen();
        manager.PostOpen(CreateStageSelect(SaveFirst::No));
    }
    if (!problem.IsNull()) TellPlayer(ProblemTitle, problem);
}

void StageTransitionWindow::AskToTryAgain(const Text& problem) {
    phase = Phase::Asking;
    game::AskToTryAgain(ProblemTitle, problem, SaveFiles::OfStage(stage), [self = WeakSelf(this)](bool yes) {
        const auto window = self.lock();
        if (!window) return;
        if (yes)
            window->phase = Phase::FadingOut;
        else
            window->manager.PushTitleScreen();
    });
}

void StageTransitionWindow::DrawKind(vorel::Graphics2D& g) {
    if (fadeSteps == 0) return;
    const int alpha = IntCurveMath::EaseValue(0, 255, FadeSteps, fadeSteps, 0);
    DrawTownCard(g, context.tables.stages[stage], alpha);
    const vorel::DrawingGuard fade = SetAlpha(g, alpha);
    if (phase == Phase::FadingOut)
        DrawTextOutlined(g, Preparing, TownCardWidth / 2, TownCardHeight + 8, vorel::Anchor::HCenter);
}

vorel::Ref<StageTransitionWindow> CreateStageTransition(int stage, SaveFirst saveFirst, Saves::Start start) {
    return std::make_shared<StageTransitionWindow>(stage, saveFirst, start);
}

}  // namespace game
