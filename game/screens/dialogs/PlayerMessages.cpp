/*
 * Shows notices and questions in the library's dialogs and passes the answer to a callback.
 * TellPlayer, AskPlayer and AskBeforeLoss differ in their buttons and in which one comes first;
 * the questions about saves build on the same helpers. Callbacks are moved or copied into the
 * dialog's listener, since the answer arrives there and not as a return value. DescribeStationLoad
 * shows nothing itself: it only turns a result into a text.
 */
#include "game/screens/dialogs/PlayerMessages.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/values/Formatting.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/dialogs/MessageDialog.h"

using vorel::LibraryMessageWindow;
using vorel::MessageDialog;
using vorel::Text;

namespace game {
namespace {

constexpr Text UnsavedTitle = u"Saving";
constexpr Text UnsavedQuestion = u"The game could not be saved. Leave it all the same?";
constexpr Text TryAgain = u"Try again", LoadCopy = u"Load a copy", Cancel = u"Cancel";
constexpr Text CopyHint = u"A copy may be older. The files that can't be read are kept.";
constexpr Text NoCopy = u"There is no copy that can be loaded.";

vorel::Ref<MessageDialog> CreateDialog(int32_t kind, const Text& title, const Text& text) {
    const auto dialog = MessageDialog::Create(kind, title);
    dialog->SetMessage(text);
    return dialog;
}

// Only Yes counts as a yes. Every other result, whatever closed the dialog, is passed on as false.
void Ask(vorel::MessageDialog& question, std::function<void(bool yes)> onAnswer) {
    question.ShowWithListener(
        [onAnswer = std::move(onAnswer)](int32_t result) { onAnswer(result == LibraryMessageWindow::Yes); });
}

}  // namespace

void TellPlayer(const Text& title, const Text& text, std::function<void()> then) {
    CreateDialog(LibraryMessageWindow::Notice, title, text)
        ->ShowWithListener([then = std::move(then)](int32_t) {
            // `then` is null by default, and calling an empty std::function would throw.
            if (then) then();
        });
}

void AskPlayer(const Text& title, const Text& text, std::function<void(bool yes)> onAnswer) {
    Ask(*CreateDialog(LibraryMessageWindow::YesOrNo, title, text), std::move(onAnswer));
}

void AskBeforeLoss(const Text& title, const Text& text, std::function<void(bool yes)> onAnswer) {
    const auto dialog = CreateDialog(LibraryMessageWindow::YesOrNo, title, text);
    // Must be set before Ask, which shows the dialog.
    dialog->firstButton = 1;  // No
    Ask(*dialog, std::move(onAnswer));
}

void AskToLeaveUnsaved(std::function<void(bool yes)> onAnswer) {
    // Taken before the question is shown, so the failure counts as reported whatever the answer
    // is.
    GameContext::Instance().saves.TakeWriteFailure();  // by this, the player is told
    AskBeforeLoss(UnsavedTitle, UnsavedQuestion, std::move(onAnswer));
}

void AskToTryAgain(const Text& title, const Text& problem, const SaveFiles& save,
                   std::function<void(bool yes)> onAnswer) {
    const auto dialog = CreateDialog(
        LibraryMessageWindow::YesNoOrCancel, title, Localize(problem) + u"\n" + Localize(CopyHint));
    // The labels replace those of yes, no and cancel in that order, so a result of No means "Load
    // a copy".
    dialog->buttons = {TryAgain, LoadCopy, Cancel};
    // Copies the title and `save` along with the callback, because the caller's references may be
    // gone when the player answers.
    dialog->ShowWithListener([=, onAnswer = std::move(onAnswer)](int32_t result) {
        const bool wantsCopy = result == LibraryMessageWindow::No;
        // The files are set aside only if a copy is wanted. If that fails, the player first reads
        // that there is no copy, and `onAnswer` gets false once that notice is closed.
        if (wantsCopy && !SetUnreadableAside(save))
            return TellPlayer(title, NoCopy, [onAnswer] { onAnswer(false); });
        // Yes for a new try and for a copy alike: in both cases the caller loads again. Cancel
        // gives false.
        onAnswer(wantsCopy || result == LibraryMessageWindow::Yes);
    });
}

// Each result has its own case and there is no default, so a compiler can point out a new one that
// lacks a text.
Text DescribeStationLoad(LoadResult result) {
    switch (result) {
        case LoadResult::Loaded:
        case LoadResult::Started:
            return nullptr;
        case LoadResult::Restored:
            return u"Part of your save can't be used. The last good copy of the station has been loaded.";
        case LoadResult::Missing:
            return u"The saved station is gone, and there is no copy of it.";
        case LoadResult::Damaged:
            return u"The saved station is damaged, and so are its copies.";
        case LoadResult::Unreadable:
            return u"The saved station can't be read just now. Nothing has been changed.";
        case LoadResult::NoMap:
            return u"This town's map is missing. Please install the game again.";
    }
    return nullptr;
}

}  // namespace game
