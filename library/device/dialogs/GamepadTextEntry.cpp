/*
 * Runs one text entry at a time, from Show to the frame in which Poll finds it ended. The answer
 * may come from the host's dialog or from the keyboard of the platform's client, whose callback
 * only leaves a note for the next Poll. Both ways meet in Finish, which puts the text into the
 * field and calls OnResult.
 */
#include "library/device/dialogs/GamepadTextEntry.h"

#include <utility>

#include "engine/program/PlatformClient.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextMarkup.h"

namespace vorel {
namespace {

/// A dialog of the platform takes time that no screen is to catch up on.
void SkipTime() {
    if (ScreenStack* const stack = ScreenStack::GetInstance()) stack->ClearCatchUp();
}

}  // namespace

TextEntryTitle::TextEntryTitle(const Text& text) : text(TextResources::Translate(text)) {}

int32_t TextEntryTitle::DisplayWidth(const Text& text) {
    int32_t width = 0;
    // A plain letter counts 1 and others 2, so "A" and one kana of full width make 3.
    for (const char16_t letter : text.View()) width += IsHalfWidth(letter) ? 1 : 2;
    return width;
}

bool TextEntryTitle::IsHalfWidth(char16_t letter) {
    // The printable ASCII signs, and the block of half-width katakana and its punctuation.
    return (letter >= u' ' && letter <= u'~') || (letter >= u'\uFF61' && letter <= u'\uFF9F');
}

TextEntryField::TextEntryField(const Text& text) : text(text.Replace(TextMarkup::Untranslated, u"")) {}

TextEntryButton::TextEntryButton(const Text& label)
    : text(TextResources::TranslateFromTable(TextResources::Translate(label))) {}

void GamepadTextEntry::Show(TextSelection selection) {
    // Needs an object that a shared pointer already owns; otherwise this throws. From here on it
    // is kept alive even if its maker lets go.
    current = shared_from_this();
    isNew = true;
    // An answer left over from an earlier entry would otherwise end this one at once.
    keyboardDismissed = false;
    if (GameConfig::SteamEnabled) engine::PlatformClient::Get().onKeyboardDismissed = OnKeyboardDismissed;
    PlatformFacade::BeginGamepadTextInput(
        titleElement.text, fieldElement.text, confirmElement.text, cancelElement.text, selection);
}

void GamepadTextEntry::ShowModal() const {
    DebugLog::Write(u"text entry: waits for " + titleElement.text);
    SkipTime();
    PlatformFacade::BeginGamepadTextInputModal();
}

Text GamepadTextEntry::InputNative(const Text& text) {
    SkipTime();
    return text;
}

bool GamepadTextEntry::Poll() {
    if (!current) return false;
    // The key that opened the dialog must not close it.
    if (std::exchange(current->isNew, false) && GameConfig::DesktopMode) return false;

    // Asked before the host's dialog, which is cancelled so that it can't give a second answer for
    // the same entry.
    if (std::exchange(keyboardDismissed, false)) {
        PlatformFacade::CancelGamepadTextInput();
        current->Finish(enteredText);
        return true;
    }
    if (!PlatformFacade::IsGamepadTextInputDone()) return false;
    current->Finish(PlatformFacade::GetGamepadTextInputResult());
    return true;
}

void GamepadTextEntry::Finish(const Text& entered) {
    // Also keeps the object alive through OnResult, now that current no longer holds it.
    const Ref<GamepadTextEntry> self = std::exchange(current, nullptr);  // the result may open the next one
    fieldElement.text = entered;
    OnResult();
}

void GamepadTextEntry::OnKeyboardDismissed(bool submitted) {
    keyboardDismissed = true;
    // The text is fetched now and kept until Poll. Null marks a cancelled entry, which differs
    // from an empty text that was submitted.
    enteredText = submitted ? Text::FromUtf8(engine::PlatformClient::Get().GetEnteredText()) : nullptr;
}

}  // namespace vorel
