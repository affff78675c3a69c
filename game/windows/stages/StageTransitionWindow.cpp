#include "game/windows/stages/StageTransitionWindow.h"

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/FieldScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/menus/SaveNoticeWindow.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::IntCurveMath;
using vorel::Text;

namespace {

constexpr Text Preparing = u"Getting the station ready...";
constexpr Text ProblemTitle = u"Station";
constexpr int FadeSteps = 10;
constexpr vorel::IntRect Card = {0, 0, 240, 120};

}  // namespace

StageTransitionWindow::StageTransitionWindow(int stage, SaveFirst saveFirst, Saves::Start start)
    : GameWindow(WindowKind::StageTransition),
      stage(stage),
      start(start),
      phase(saveFirst == SaveFirst::Yes ? Phase::Saving : Phase::FadingOut) {
    if (saveFirst == SaveFirst::Yes) AddNews({News::Kind::StageSelect});  // until the player has arrived
}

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
        case Phase::Asking:
            return;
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
    const Text problem = DescribeStationLoad(result);
    if (result == LoadResult::Unreadable) return AskToTryAgain(problem);
    ForgetNews();
    if (Succeeded(result)) {
        context.unreadNews.WithdrawTowns();
        manager.PostOpenRelative(this, manager.GetFieldScreen().shared_from_this(), /*below=*/true);
        Begin(Phase::FadingIn);
    } else {
        manager.PushTitleScreen();
    }
    if (!problem.IsNull()) TellPlayer(ProblemTitle, problem);
}

void StageTransitionWindow::AskToTryAgain(const Text& problem) {
    Begin(Phase::Asking);
    game::AskToTryAgain(ProblemTitle, problem, SaveFiles::OfStage(stage), [self = WeakSelf(this)](bool yes) {
        const auto window = self.lock();
        if (!window) return;
        if (yes)
            window->Begin(Phase::Covered);
        else
            window->manager.PushTitleScreen();
    });
}

void StageTransitionWindow::DrawKind(vorel::Graphics2D& g) {
    switch (phase) {
        case Phase::Saving:
        case Phase::Staying:
            return;
        case Phase::FadingOut:
            return DrawTown(g, IntCurveMath::EaseValue(0, 255, FadeSteps, fadeSteps, -100));
        case Phase::Asking:
            return DrawTown(g, 255);
        case Phase::Covered:
            DrawTown(g, 255);
            return DrawTextOutlined(g, Preparing, Card.width / 2, Card.height + 8, vorel::Anchor::HCenter);
        case Phase::FadingIn:
            return DrawTown(g, IntCurveMath::EaseValue(255, 0, FadeSteps, fadeSteps, 80));
    }
}

/// A card of where the player moves to, on a ground that hides all else. Leaves the origin at the card.
void StageTransitionWindow::DrawTown(vorel::Graphics2D& g, int alpha) const {
    const StageDefinition& town = context.tables.stages[stage];
    FillView(g, Palette::Bottle, alpha);
    const vorel::DrawingGuard fade = SetAlpha(g, alpha);
    PlaceRegionAtBottom(g, {Card.width, Card.height});
    DrawLayeredFrame(g, Card, {Palette::Ink, Palette::Brass, Palette::Paper});
    DrawPanelPicture(g, 10, 10, PanelPicture::StageView, town.picture);
    DrawRectColor(g, {9, 9, 222, 87}, Palette::BrassShade);
    DrawTextColoured(g, town.name, Card.width / 2, 101, vorel::Anchor::HCenter, Palette::Ink);
}

vorel::Ref<StageTransitionWindow> CreateStageTransition(int stage, SaveFirst saveFirst, Saves::Start start) {
    return std::make_shared<StageTransitionWindow>(stage, saveFirst, start);
}

}  // namespace game
