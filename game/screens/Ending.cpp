#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/saving/Saves.h"
#include "game/screens/GameApp.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/program/SystemUtil.h"

// The program ends: the running game is saved, or the player is asked.

using vorel::LibraryMessageWindow;
using vorel::MessageDialog;
using vorel::Text;

namespace game {
namespace {

constexpr Text EndingTitle = u"Quit";
constexpr Text SaveQuestion = u"Save the game first?";

}  // namespace

bool GameApp::HasUnsavedGame() const {
    // After a crash the last save is the safer one
    return context && context->saves.IsGameStarted() && !isGameSettled && !HasCrashed();
}

bool GameApp::MayEnd() {
    constexpr int64_t Patience = 1000;  // ms: a log-out may ask twice at once
    if (!HasUnsavedGame()) return true;
    const vorel::Ref<MessageDialog> question = endQuestion.lock();
    if (question && question == MessageDialog::GetCurrent())
        return vorel::SystemUtil::CurrentTimeMillis() - askedAt >= Patience;
    context->settings.IsAutosaveOn() ? SaveAndEnd() : AskToSaveFirst();
    return false;
}

void GameApp::SaveAndEnd() {
    if (SaveLast()) return BeginExit();
    AskToLeaveUnsaved([this](bool yes) {
        if (yes) EndUnsaved();
    });
    NoteQuestion();
}

void GameApp::AskToSaveFirst() {
    const auto dialog = MessageDialog::Create(LibraryMessageWindow::YesNoOrCancel, EndingTitle);
    dialog->SetMessage(SaveQuestion);
    dialog->ShowWithListener([this](int32_t answer) {
        if (answer == LibraryMessageWindow::Yes) SaveAndEnd();
        if (answer == LibraryMessageWindow::No) EndUnsaved();
    });
    NoteQuestion();
}

void GameApp::NoteQuestion() {
    endQuestion = MessageDialog::GetCurrent();
    askedAt = vorel::SystemUtil::CurrentTimeMillis();
}

void GameApp::EndUnsaved() {
    isGameSettled = true;
    BeginExit();
}

bool GameApp::SaveLast() {
    if (!IsExiting()) vorel::RunAndLogErrors([this] { manager->SettleWindows(); });
    isGameSettled = context->saves.SaveGameWithRetry();
    return isGameSettled;
}

void GameApp::OnAppQuit() {
    if (!context) return;
    context->saves.FinishWriting();
    // Nobody can be asked any more, so Autosave doesn't count.
    if (HasUnsavedGame()) SaveLast();
}

}  // namespace game
