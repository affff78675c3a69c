/*
 * Shows a message in the library's message window and hands the answer back once that window has
 * closed. Showing runs on the main thread, which puts the message in `current` and tries to open
 * its window. `Poll` opens the window if there were no screens before, waits for it to close, then
 * tells the listener and opens the link if the player agreed.
 */
#include "library/device/dialogs/MessageDialog.h"

#include <utility>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

Ref<MessageDialog> MessageDialog::Create(int32_t kind, const Text& title) {
    auto dialog = MakeRef<MessageDialog>();
    dialog->kind = kind;
    dialog->title = TextResources::Translate(title);
    return dialog;
}

// Only the part before the separator is translated, so the link is no part of the key. Line breaks
// are put in afterwards, since the translation may hold them as a backslash and an n.
void MessageDialog::SetMessage(const Text& text) {
    const Array<Text> parts = TextTools::SplitText(text, LinkSeparator);
    message = TextResources::Translate(parts.Length() > 0 ? parts[0] : u"").Replace(u"\\n", u"\n");
    link = parts.Length() > 1 ? parts[1] : nullptr;
}

void MessageDialog::ShowWithListener(Listener newListener) {
    const auto show = [self = shared_from_this(), newListener = std::move(newListener)] {
        self->listener = newListener;
        current = self;
        self->OpenWindow();
    };
    MainThreadInvoker::Run(show, Wait::No);
}

int32_t MessageDialog::ShowModal() {
    const auto resetInput = [] {
        if (DeviceCanvas* device = DeviceCanvas::GetInstance()) device->ReleaseInput();
    };
    if (GameConfig::PostHostActions)
        Show();
    else
        MainThreadInvoker::Run(resetInput, Wait::No);
    return LibraryMessageWindow::Cancelled;
}

void MessageDialog::OpenWindow() {
    if (!ScreenStack::GetInstance()) return;
    const Text labels =
        buttons.IsNull() ? nullptr : TextTools::Join(LibraryMessageWindow::LabelSeparator, buttons);
    window = LibraryMessageWindow::Show(kind, title, message, labels);
    window->SetFirstButton(firstButton);
}

bool MessageDialog::Poll() {
    if (!window) OpenWindow();
    if (!window || window->IsOpen()) return false;

    // `self` also keeps this object alive: `current` may have held the last reference, and the
    // listener and the link are still to be read.
    const Ref<MessageDialog> self = std::exchange(current, nullptr);  // the listener may show the next one
    // A window that closed without an answer counts as cancelled, so the listener gets -1 and not
    // -99.
    const bool isAnswered = window->GetResult() != LibraryMessageWindow::Open;
    const int32_t result = isAnswered ? window->GetResult() : LibraryMessageWindow::Cancelled;
    if (const Listener told = std::exchange(listener, nullptr)) told(result);

    const bool agrees = result == LibraryMessageWindow::Confirmed || result == LibraryMessageWindow::Yes;
    if (agrees && !link.IsNull()) DeviceCanvas::GetInstance()->webPages.OpenUrl(link);
    return true;
}

}  // namespace vorel
