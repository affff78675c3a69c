/*
 * Shows the player notices and yes-or-no questions in library dialogs, both through Show, and
 * words the outcome of loading a station.
 */
#include "game/screens/PlayerMessages.h"

#include "game/context/SaveFiles.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/dialogs/MessageDialog.h"

using vorel::LibraryMessageWindow;
using vorel::Text;

namespace game {
namespace {

// Any result other than Yes arrives as false. The answer function is called unchecked, and an
// empty one would throw std::bad_function_call.
void Show(int32_t kind, const Text& title, const Text& text, std::function<void(bool yes)> onAnswer) {
    const auto dialog = vorel::MessageDialog::Create(kind, title);
    dialog->SetMessage(text);
    dialog->ShowWithListener(
        [onAnswer = std::move(onAnswer)](int32_t result) { onAnswer(result == LibraryMessageWindow::Yes); });
}

}  // namespace

void TellPlayer(const Text& title, const Text& text, std::function<void()> then) {
    // The wrapper lets callers leave out the follow-up, since Show itself needs a function that
    // can be called.
    Show(LibraryMessageWindow::Notice, title, text, [then = std::move(then)](bool) {
        if (then) then();
    });
}

void AskPlayer(const Text& title, const Text& text, std::function<void(bool yes)> onAnswer) {
    Show(LibraryMessageWindow::YesOrNo, title, text, std::move(onAnswer));
}

Text DescribeStationLoad(LoadResult result) {
    // Null means that there is nothing to tell. A value without a case also ends in null, so a new
    // failure stays silent until it gets its text here.
    switch (result) {
        case LoadResult::Loaded:
        case LoadResult::Started:
            return nullptr;
        case LoadResult::Restored:
            return u"The saved station was damaged. Its last good copy has been loaded.";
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
