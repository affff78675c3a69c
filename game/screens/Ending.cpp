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

bool IsOpen(const vorel::Weak<MessageDialog>& question) {
    const vorel::Ref<MessageDialog> asked = question.lock();
    return asked && asked == MessageDialog::GetCurrent();
}

}  // namespace

bool GameApp::HasUnsavedGame() const {
    // After a crash the last save is the safer one
    return context && context->saves.IsGameStarted() && !isGameSettled && !HasCrashed();
}

/// The system ends a program that waits for an answer, so it gets a save whether Autosave is on or off.
bool GameApp::MayEnd(Asker asker) {
    constexpr int64_t Patience = 1000;  // ms: a log-out may ask twice at once
    if (!HasUnsavedGame()) return true;
    const bool insists = vorel::SystemUtil::CurrentTimeMillis() - askedAt >= Patience;
    if (IsOpen(leaveQuestion)) return insists;

    const bool isAsked = IsOpen(saveQuestion);
    if (asker == Asker::System || context->settings.IsAutosaveOn() || (isAsked && insists))
        SaveAndEnd();
    else if (!isAsked)
        AskToSaveFirst();
    return false;
}

void GameApp::SaveAndEnd() {
    if (SaveLast()) return BeginExit();
    AskToLeaveUnsaved([this](bool yes) {
        if (yes) EndUnsaved();
    });
    NoteQuestion(leaveQuestion);
}

void GameApp::AskToSaveFirst() {
    const auto dialog = MessageDialog::Create(LibraryMessageWindow::YesNoOrCancel, EndingTitle);
    dialog->SetMessage(SaveQuestion);
    dialog->ShowWithListener([this](int32_t answer) {
        if (answer == LibraryMessageWindow::Yes) SaveAndEnd();
        if (answer == LibraryMessageWindow::No) EndUnsaved();
    });
    NoteQuestion(saveQuestion);
}

void GameApp::NoteQuestion(vorel::Weak<MessageDialog>& question) {
    question = MessageDialog::GetCurrent();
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
    // Nobody can be asked any more, so Autosave doesn't count here either.
    if (HasUnsavedGame()) SaveLast();
}

}  // namespace game
