/*
 * Walks a start-up through its stages and ends by pushing the follow-up screen or closing. Each
 * step raises `stepsInStage` and then either lets `StepStage` act or, once a window has closed,
 * turns its answer into the next stage. `OnEnter` starts with `Loading`, which by itself leads
 * straight to `Finished`; the other routes begin when `SetStage` is called from outside. Stages
 * change through `SetStage`, so that timing and stage stay in step.
 */
#include "library/host/PlatformStartScreen.h"

#include <optional>
#include <utility>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/host/ServiceLists.h"
#include "library/services/notices/AchievementManager.h"

namespace vorel {
namespace {

// Counted in calls of `OnStep`, not in milliseconds.
constexpr int32_t DarkSteps = 3, LoadingSteps = 60, FadeSteps = 8, MessageSteps = 120;
constexpr Text StartTitle = u"Concourse", StopWaitingLabel = u"Cancel";
constexpr ColorArgb LogoLight(255, 255, 255), LogoShade(30, 30, 30);

}  // namespace

// Setting the stage that is already current also restarts its count.
void PlatformStartScreen::SetStage(Stage newStage) {
    stage = newStage;
    stepsInStage = 0;
    // `CheckVersion` finds the key by this same label, so both must use the one constant.
    if (stage == Stage::CheckingVersion) SetCommandLabels(u"", StopWaitingLabel, nullptr, nullptr);
}

// Once a failure is seen in development mode, a later good count doesn't clear it. Outside that
// mode the flag stays false, and the sync is requested even after -1.
void PlatformStartScreen::OnPlatformResult(int32_t count) {
    AchievementManager::CreateStatItems(count);
    failureSeen = GameConfig::DevelopmentMode && (failureSeen || count == -1);
}

bool PlatformStartScreen::OnEnter() {
    WidgetScreen::OnEnter();
    SetCommandLabels(nullptr, nullptr, nullptr, nullptr);
    SetStage(Stage::Loading);
    return true;
}

// The stage stays as it is. The answer goes to whichever stage is current when the window has
// closed.
void PlatformStartScreen::Ask(int32_t kind, const Text& text) {
    dialog = MakeRef<LibraryMessageWindow>(kind, StartTitle, text);
    OpenChild(dialog);
}

bool PlatformStartScreen::OnStep() {
    WidgetScreen::OnStep();
    ++stepsInStage;
    if (!dialog) {
        StepStage();
        return true;
    }
    // Emptied before the answer is handled, so that the next step runs the stage again instead of
    // reading an old answer.
    const int32_t answer = std::exchange(dialog, nullptr)->GetResult();  // it steps only once that has closed
    // This answer closes screens instead of choosing a stage, so it can't go through
    // `GetStageAfter`.
    if (stage == Stage::CheckingVersion)
        AnswerVersion(answer);
    else
        SetStage(GetStageAfter(answer));
    return true;
}

// Changes the stage at most once per call, so even a stage that goes on at once lasts until the
// next step.
void PlatformStartScreen::StepStage() {
    switch (stage) {
        case Stage::Loading:
            // The count was raised just before, so the 60th step after entry ends the stage.
            if (stepsInStage >= LoadingSteps) SetStage(Stage::Finished);
            return;
        case Stage::FadingIn:
            if (stepsInStage >= FadeSteps) SetStage(Stage::Syncing);
            return;
        case Stage::Syncing:
            // Nothing waits for the result of the sync; the stage changes in the same step.
            if (!failureSeen) ProgressList::RequestSync();
            return SetStage(Stage::OfferingSignIn);
        case Stage::AskingToGoOn:
            return Ask(LibraryMessageWindow::YesOrNo,
                       u"You are not signed in. Do you want to play all the same?");
        case Stage::ExplainingSignIn:
            return Ask(LibraryMessageWindow::Notice, u"Please sign in with the platform's own program.");
        case Stage::TellingOfLoss:
            if (stepsInStage >= MessageSteps) SetStage(Stage::Finished);
            return;
        case Stage::AwaitingPlatform:
            if (HostBridge::Get().IsReady()) SetStage(Stage::Ready);
            return;
        case Stage::OfferingSignIn:
        case Stage::SigningIn:
        case Stage::Ready:
            return SetStage(Stage::Finished);
        case Stage::CheckingVersion:
            return CheckVersion();
        case Stage::Finished:
            return Finish();
    }
}

// Any answer but `Yes` counts as a no. A no in `AskingToGoOn` leads to `ExplainingSignIn` and from
// there back to the question, so the two take turns until the player says yes.
PlatformStartScreen::Stage PlatformStartScreen::GetStageAfter(int32_t answer) const {
    const bool isYes = answer == LibraryMessageWindow::Yes;
    switch (stage) {
        case Stage::OfferingSignIn:
            return isYes ? Stage::SigningIn : Stage::AskingToGoOn;
        case Stage::AskingToGoOn:
            return isYes ? Stage::Finished : Stage::ExplainingSignIn;
        case Stage::SigningIn:
        case Stage::ExplainingSignIn:
            return Stage::AskingToGoOn;
        default:
            // The stage stays but its count restarts: a window asked for at step 40 of `Loading`
            // is followed by another 60 steps.
            return stage;
    }
}

// Asked anew in each step of the stage while no window is open. An empty result means that the
// answer isn't known yet, and the player may stop waiting; false closes the screen; true opens the
// question.
void PlatformStartScreen::CheckVersion() {
    const std::optional<bool> hasNewer = HostBridge::Get().HasNewerVersion();
    if (!hasNewer) {
        if (IsCommandKeyPressed(StopWaitingLabel)) Close();
        return;
    }
    if (!*hasNewer) return Close();

    const Text question = u"There is a newer version. Do you want to quit, and get it?";
    // Built here and not by `Ask`, because it needs button labels of its own. It must still be
    // kept in `dialog`, or `OnStep` would never fetch the answer.
    dialog = MakeRef<LibraryMessageWindow>(LibraryMessageWindow::YesOrNo,
                                           StartTitle,
                                           question,
                                           u"Quit" + LibraryMessageWindow::LabelSeparator + u"Later",
                                           true);
    dialog->SetDimBackground(false);
    OpenChild(dialog);
}

void PlatformStartScreen::AnswerVersion(int32_t answer) {
    if (answer == LibraryMessageWindow::Yes)
        GetOwner()->CloseAll();
    else
        Close();
}

// The outline width is set through a static method, not on one `Graphics2D`, so it is set for the
// drawing that follows this screen.
void PlatformStartScreen::Finish() {
    Graphics2D::SetOutlineWidth(0.5f);
    if (followUp)
        GetOwner()->Push(followUp);
    else
        Close();
}

void PlatformStartScreen::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 255);
    const FloatVector2 view = GetViewSize(g).ToFloatVector2();
    // Leaves the screen black for the counts 0 to 2, before the picture and the text appear.
    if (stage == Stage::Loading && stepsInStage < DarkSteps) return;
    if (stage == Stage::CheckingVersion) {
        const DrawingGuard half = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
        return AnchoredImageDrawing::DrawWaitIndicator(g, view.x / 2, view.y / 2 + 12, false);
    }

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
    // Drawn last, so that it covers the picture and the text. The darkness falls from 255 at count
    // 0 through 128 at 4 to 32 at 7. Multiplying before dividing matters: `stepsInStage /
    // FadeSteps` alone would be 0 throughout the fade.
    if (stage == Stage::FadingIn) Darken(g, 255 - 255 * stepsInStage / FadeSteps);
}

}  // namespace vorel
