/*
 * Opens one text dialog on the first update and waits beneath it; the answer, which finds the
 * screen only if that still exists, replaces the text unless it is null.
 */
#include "game/online/TextEntryScreen.h"

#include "game/screens/dialogs/GameTextEntryDialog.h"

namespace game {

bool TextEntryScreen::Update() {
    ScreenBase::Update();
    if (std::exchange(hasAsked, true)) return true;
    vorel::MakeRef<GameTextEntryDialog>(caption, text, maxLength)
        ->Begin(device, [weak = WeakSelf(this)](const vorel::Text& answer) {
            if (const auto self = weak.lock()) self->TakeAnswer(answer);
        });
    return true;
}

void TextEntryScreen::TakeAnswer(const vorel::Text& answer) {
    wasEntered = !answer.IsNull();
    if (wasEntered) text = answer;
    CloseChildWindow();
}

}  // namespace game
