#include "library/host/PlatformStartScreen.h"

#include <utility>

#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/LibraryMessageWindow.h"
#include "library/host/ScreenStack.h"
#include "library/presentation/KeyframeSpriteAnimation.h"
#include "library/presentation/TextBox.h"
#include "library/services/AchievementManager.h"

namespace vorel {
namespace {

constexpr int32_t DarkSteps = 3, LoadingSteps = 60, FadeSteps = 8, MessageSteps = 120;
constexpr ColorArgb LogoLight(255, 255, 255), LogoShade(30, 30, 30);

}  // namespace

void PlatformStartScreen::SetStage(Stage newStage) {
    stage = newStage;
    stepsInStage = 0;
}

void PlatformStartScreen::OnPlatformResult(int32_t count) {
    AchievementManager::CreateStatItems(count);
}

bool PlatformStartScreen::OnEnter() {
    WidgetScreen::OnEnter();
    SetCommandLabels(nullptr, nullptr, nullptr, nullptr);
    SetStage(Stage::Loading);
    return true;
}

int32_t PlatformStartScreen::AskPlayer(int32_t kind, const Text& text) {
    if (dialog)
        return std::exchange(dialog, nullptr)->GetResult();  // it steps again only once that has closed
    dialog = MakeRef<LibraryMessageWindow>(kind, Text(u"Concourse"), text);
    OpenChild(dialog);
    return LibraryMessageWindow::Open;
}

bool PlatformStartScreen::OnStep() {
    ++stepsInStage;
    switch (stage) {
        case Stage::Loading:
            if (stepsInStage >= LoadingSteps) SetStage(Stage::Finished);
            break;
        case Stage::FadingIn:
            if (stepsInStage >= FadeSteps) SetStage(Stage::Finished);
            break;
        case Stage::AskingToGoOn: {
            const int32_t answer = AskPlayer(LibraryMessageWindow::YesOrNo,
                                             u"You are not signed in. Do you want to play all the same?");
            if (answer == LibraryMessageWindow::Open) break;
            SetStage(answer == LibraryMessageWindow::Yes ? Stage::Finished : Stage::ExplainingSignIn);
            break;
        }
        case Stage::ExplainingSignIn:
            if (AskPlayer(LibraryMessageWindow::Notice, u"Please sign in with the platform's own program.") !=
                LibraryMessageWindow::Open)
                SetStage(Stage::AskingToGoOn);
            break;
        case Stage::TellingOfLoss:
            if (stepsInStage >= MessageSteps) SetStage(Stage::Finished);
            break;
        case Stage::Finished:
            Finish();
            break;
    }
    return true;
}

void PlatformStartScreen::Finish() {
    Graphics2D::SetOutlineWidth(0.5f);
    if (followUp)
        GetOwner()->Push(followUp);
    else
        Close();
}

void PlatformStartScreen::OnDraw(Graphics2D& g) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 255);
    const FloatVector2 view = GetViewSize(g).ToFloatVector2();
    if (stage == Stage::Loading && stepsInStage < DarkSteps) return;

    const DrawingGuard plain = g.PushMarkupFlag(false);
    AnchoredImageDrawing::GetPattern(CommonPattern::Train)->Draw(g, view.x - 40, view.y - 28);
    g.SetColor(LogoLight);
    g.DrawStringOutlined(u"Loading ...", view.x - 76, view.y - 14, LogoShade, Anchor::Right | Anchor::Bottom);
    if (stage == Stage::TellingOfLoss)
        TextBox::DrawTextInBox(g,
                               u"Without the platform your achievements can't be kept.",
                               20,
                               view.y / 2 - 24,
                               view.x - 40,
                               24,
                               LogoLight,
                               0,
                               Anchor::Center);
    if (stage == Stage::FadingIn) Darken(g, 255 - 255 * stepsInStage / FadeSteps);
}

}  // namespace vorel
