/*
 * Sets up the entry of a name by passing the limits to the library's validation and forbidding
 * some characters. The static functions merely pass a trivial task to the main thread.
 */
#include "game/screens/dialogs/GameTextEntryDialog.h"

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/threads/MainThreadInvoker.h"

using vorel::MainThreadInvoker;

namespace game {

GameTextEntryDialog::GameTextEntryDialog(const vorel::Text& caption, const vorel::Text& text,
                                         int32_t maxLength)
    : TextEntryValidation(caption, text, maxLength, NameMode) {
    SetForbiddenChars(u"<>{}|");  // they mark up texts, and separate their pages
}

void GameTextEntryDialog::RunPlatformActionA() {
    MainThreadInvoker::Run([] { vorel::DebugLog::Log(u"text entry: a desktop has no keyboard to show"); });
}

void GameTextEntryDialog::RunPlatformActionB() {
    MainThreadInvoker::Run([] {});
}

int32_t GameTextEntryDialog::QueryPlatformValue() {
    // The answer is a constant, yet the caller gets it only by way of the main thread.
    return MainThreadInvoker::RunWithResult([] { return 0; });
}

}  // namespace game
