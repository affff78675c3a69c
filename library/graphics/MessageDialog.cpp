/*
 * Prepares a message box and follows it from showing to answer. ShowWithListener hands the opening
 * to the main thread invoker, which also makes the dialog the current one. Poll then watches the
 * window and, once it has closed, passes the result to the listener and opens the link if there is
 * one and the player agreed.
 */
#include "library/graphics/MessageDialog.h"

#include <utility>

#include "library/device/DeviceCanvas.h"
#include "library/host/LibraryMessageWindow.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"
#include "library/text/TextResources.h"

namespace vorel {

Ref<MessageDialog> MessageDialog::Create(int32_t kind, const Text& title) {
    auto dialog = MakeRef<MessageDialog>();
    dialog->kind = kind;
    dialog->title = TextResources::Translate(title);
    return dialog;
}

void MessageDialog::SetMessage(const Text& text) {
    // With the separator at index 5, characters 0 to 4 become the translated message and those
    // from 6 on the untranslated link. Without a separator, an earlier link is cleared.
    const int32_t separator = text.IndexOf(LinkSeparator);
    message = TextResources::Translate(separator < 0 ? text : text.Substring(0, separator));
    link = separator < 0 ? nullptr : text.Substring(separator + 1);
}

void MessageDialog::ShowWithListener(Listener newListener) {
    const auto show = [self = shared_from_this(), newListener = std::move(newListener)] {
        self->listener = newListener;
        current = self;
        self->OpenWindow();
    };
    MainThreadInvoker::Run(show, Wait::No);
}

void MessageDialog::OpenWindow() {
    if (ScreenStack::GetInstance()) window = LibraryMessageWindow::Show(kind, title, message);
}

bool MessageDialog::Poll() {
    // Opening does nothing while there is no screen stack, so each poll tries again until there is
    // a window.
    if (!window) OpenWindow();
    if (!window || window->IsOpen()) return false;

    const Ref<MessageDialog> self = std::exchange(current, nullptr);  // the listener may show the next one
    // A window that closed without a choice still has the result Open, which is reported as
    // cancelled.
    const bool isAnswered = window->GetResult() != LibraryMessageWindow::Open;
    const int32_t result = isAnswered ? window->GetResult() : LibraryMessageWindow::Cancelled;
    if (const Listener told = std::exchange(listener, nullptr)) told(result);

    const bool agrees = result == LibraryMessageWindow::Confirmed || result == LibraryMessageWindow::Yes;
    if (agrees && !link.IsNull()) DeviceCanvas::GetInstance()->OpenUrl(link);
    return true;
}

}  // namespace vorel
