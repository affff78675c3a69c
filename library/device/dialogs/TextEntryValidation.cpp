/*
 * Runs a text entry that doesn't end until the text passes its checks or the player cancels.
 * `Begin` takes the command labels away from the device and shows the entry; `OnResult` cleans the
 * text and has `FindFault` judge it. A fault goes to `Refuse`, which shows a message and then the
 * same entry again; otherwise `End` restores the labels and calls back. The limit on length is a
 * width on the screen, not a count of letters.
 */
#include "library/device/dialogs/TextEntryValidation.h"

#include <algorithm>
#include <utility>

#include "engine/drawing/Font.h"
#include "engine/program/Utf16.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/TextDialog.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextMarkup.h"

namespace vorel {
namespace {

constexpr Text ForbiddenText = u"//";  // begins the address of a page

// The mark in front makes the typed text itself be measured, not a translation of it.
int32_t WidthAsTyped(const Text& text) {
    return TextStyle().MeasureWidthInt(TextMarkup::Untranslated + text);
}

/// The beginning of the text that is no wider.
Text FitWidth(const Text& text, int32_t maxWidth) {
    int32_t length = 0;
    for (int32_t next = 1; next <= text.Length(); ++next) {
        // An end between the two halves of a surrogate pair is skipped, so a letter made of two
        // units is taken whole or not at all. If even the first letter is too wide, the result is
        // empty.
        if (engine::SplitsPair(text.View(), static_cast<size_t>(next))) continue;
        if (WidthAsTyped(text.Substring(0, next)) > maxWidth) break;
        length = next;
    }
    return text.Substring(0, length);
}

}  // namespace

// The widest text allowed is as wide as `maxLength` letters W, so more letters than that fit if
// they are narrow. A negative length counts as 0.
TextEntryValidation::TextEntryValidation(const Text& title, const Text& text, int32_t maxLength, int32_t mode,
                                         const Text& wanted)
    : givenText(text),
      maxLength(maxLength),
      mode(mode),
      wanted(wanted.IsNull() ? Text(u"a text") : wanted),
      maxWidth(WidthAsTyped(Text(std::u16string(static_cast<size_t>(std::max(maxLength, 0)), u'W')))),
      keepSuffix(mode == NameMode),
      trim(mode != NameMode) {
    const Text present = text + u"";
    titleElement = TextEntryTitle(title);
    fieldElement = TextEntryField(TextResources::IsBaseLanguage() ? present : FitWidth(present, maxWidth));
    // Taken from the field and not from `text`, which may have been shortened for it. `OnResult`
    // compares with this to notice that the player changed nothing.
    initialText = fieldElement.text;
    confirmElement = TextEntryButton(u"OK");
    cancelElement = TextEntryButton(u"Cancel");
}

void TextEntryValidation::Begin(DeviceCanvas& newDevice, std::function<void(const Text&)> newCallback) {
    device = &newDevice;
    callback = std::move(newCallback);
    // The labels have to be saved before they are cleared below, as `End` puts back what is stored
    // here.
    for (int32_t i = 0; i < CommandLabels::CommandLabelCount; ++i)
        savedLabels[static_cast<size_t>(i)] = device->labels.GetCommandLabel(i);
    device->labels.SetCommandLabels(u"", u"", u"", u"");
    device->labels.ApplyCommandLabels();
    Show(TextSelection::All);
}

// Null means cancelled; an empty text is an answer and gets refused. Even an unchanged text is
// checked first. If it passes, the caller gets `givenText` back in full, without the shortening
// for the field and without another suffix.
void TextEntryValidation::OnResult() {
    if (fieldElement.text.IsNull()) {
        device->inputLock.LockInputFor(100);
        End(nullptr);
        return;
    }
    // A pasted text can have lines and columns.
    Text text = fieldElement.text.Replace(u"\n", u" ").Replace(u"\t", u" ");
    if (trim) text = text.Trim();

    if (const Text fault = FindFault(text); !fault.IsNull())
        Refuse(fault);
    else if (text == initialText)
        End(givenText);
    else
        End(keepSuffix ? text + TextMarkup::Untranslated : text);
}

// The checks run in order and the first fault is the one told.
Text TextEntryValidation::FindFault(const Text& text) const {
    constexpr Text Forbidden = u"These characters can't be used: {0}";
    if (!allowsAddresses && text.Contains(ForbiddenText))
        return TextResources::TranslateWithArgs(Forbidden, ForbiddenText);

    // Marks and blanks alone count as nothing typed.
    if (text.Replace(TextMarkup::Untranslated, u"").Trim().IsEmpty())
        return TextResources::TranslateWithArgs(u"Please enter {0}.", wanted);

    if (text.View().find_first_of(forbiddenChars) != std::u16string_view::npos) {
        std::u16string list;
        // Lists all forbidden characters, not just those found: by default "< > { }".
        for (const char16_t each : forbiddenChars) {
            if (!list.empty()) list += u' ';
            list += each;
        }
        return TextResources::TranslateWithArgs(Forbidden, Text(list));
    }

    if (const engine::Font* font = TextStyle().GetFont(); font && !font->CanShow(text.View()))
        return TextResources::Translate(u"This computer has no font for some of these characters.");

    // A text exactly as wide as the limit still passes.
    if (WidthAsTyped(text) <= maxWidth) return nullptr;
    if (GameConfig::DevelopmentMode && mode == CodeMode) {
        DebugLog::Log(u"text entry: a code that is too long for players is taken");
        return nullptr;
    }
    // Only the number told is halved, not the limit itself: for a `maxLength` of 12, a name in a
    // base language is said to have room for 6 letters.
    const bool countsWideLetters = mode == NameMode && TextResources::IsBaseLanguage();
    return TextResources::TranslateWithNumber(u"This text is too long. Letters that fit: {0}",
                                              countsWideLetters ? maxLength / 2 : maxLength);
}

// The entry comes back with what was typed still in the field, so the player can correct it.
void TextEntryValidation::Refuse(const Text& message) {
    const Ref<MessageDialog> dialog = MessageDialog::Create(1, u"Text entry");
    dialog->SetMessage(message);
    if (!GameConfig::PostHostActions) {  // nobody would tell that it has closed
        dialog->Show();
        Show(TextSelection::None);
        return;
    }
    // Only the message holds the entry until it closes.
    dialog->ShowWithListener([this, self = shared_from_this()](int32_t) { Show(TextSelection::None); });
}

void TextEntryValidation::End(const Text& result) {
    const auto& [first, second, third, fourth] = savedLabels;
    device->labels.SetCommandLabels(first, second, third, fourth);
    device->labels.ApplyCommandLabels();
    // Emptied before the call: if the callback begins another entry on this object, the callback
    // stored by that one is not wiped afterwards.
    const auto finished = std::exchange(callback, nullptr);
    if (finished) finished(result);  // may begin another entry, which saves these labels in its turn
}

}  // namespace vorel
