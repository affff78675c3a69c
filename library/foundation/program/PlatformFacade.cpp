/*
 * Passes the library's requests on to the platform client, the host bridge, the log and the text
 * dialog. Calls to the host are run through `MainThreadInvoker`, and their result is returned to
 * the calling thread. A text entry begins with `BeginGamepadTextInput`, is polled with
 * `IsGamepadTextInputDone` until that is true, and ends with `GetGamepadTextInputResult`.
 */
#include "library/foundation/program/PlatformFacade.h"

#include <string>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/PlatformClient.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/TextDialog.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"

namespace vorel {

void PlatformFacade::LogOnMainThread(const Text& line) {
    DebugLog::WriteToConsoleAndViewer(line);
}

bool PlatformFacade::IsDesktop() {
    return GameConfig::DesktopMode;
}

Text PlatformFacade::GetClientLanguage() {
    const std::string language = engine::PlatformClient::Get().GetLanguage();
    // The client's empty text becomes null, so callers have one sign for an unknown language.
    return language.empty() ? nullptr : Text::FromUtf8(language);
}
uint64_t PlatformFacade::GetUserId() {
    return engine::PlatformClient::Get().GetUserId();
}

Text PlatformFacade::GetHostText() {
    return MainThreadInvoker::RunWithResult([] { return HostBridge::Get().GetHostText(); });
}
Text PlatformFacade::GetEnvironmentText() {
    return MainThreadInvoker::RunWithResult([] { return HostBridge::Get().GetEnvironmentText(); });
}
Array<Text> PlatformFacade::ExchangeWithHost(const Text& record, int32_t number) {
    // The lambda may hold the arguments by reference because this call returns only with its
    // result, when it has already run.
    return MainThreadInvoker::RunWithResult([&] { return HostBridge::Get().Exchange(record, number); });
}

void PlatformFacade::WritePlatformFile(const Text& name, const Bytes&) {
    // The bytes are dropped and only the name is logged; `ReadPlatformFile` accordingly finds no
    // file.
    DebugLog::Write(u"this platform has no storage of its own for " + name);
}

void PlatformFacade::DeleteReportFolder() {
    if (GameConfig::DesktopMode) engine::Files::DeleteTree(engine::Folders::Data() / "reports");
}

void PlatformFacade::BeginGamepadTextInput(const Text& title, const Text& text, const Text& confirmLabel,
                                           const Text& cancelLabel, TextSelection selection) {
    if (GameConfig::TextDialogEnabled && textDialog)
        textDialog->OpenTextDialog(title, text, confirmLabel, cancelLabel, selection);
}
void PlatformFacade::BeginGamepadTextInputModal() {
    // Throws in either case; the setting only decides which message is given.
    throw Error(GameConfig::TextDialogEnabled ? "text entry: the program can't wait for its own dialog"
                                              : "text entry: this platform has no dialog to wait for");
}
bool PlatformFacade::IsGamepadTextInputDone() {
    // Polling also takes the keys, so this is no plain query: call it once a frame. Without a
    // dialog it is true at once, which ends the caller's wait, and the result is then null.
    return GameConfig::TextDialogEnabled && (!textDialog || textDialog->PollDialog());
}
Text PlatformFacade::GetGamepadTextInputResult() {
    // False without a dialog too, so the next line never reaches through a null pointer.
    const bool confirmed = textDialog && textDialog->GetDialogResult() == TextDialog::Confirmed;
    return confirmed ? textDialog->GetDialogText() : nullptr;
}
void PlatformFacade::CancelGamepadTextInput() {
    if (GameConfig::TextDialogEnabled && textDialog) textDialog->CancelDialog();
}

}  // namespace vorel
