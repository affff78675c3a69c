#pragma once

#include <cstdint>

#include "game/screens/ScreenBase.h"

namespace game {

/// Asks the player for one line of text, and keeps it for whoever opened it.
class TextEntryScreen : public ScreenBase {
public:
    /// The tag is the opener's own.
    TextEntryScreen(int32_t tag, const vorel::Text& caption, const vorel::Text& initialText,
                    int32_t maxLength)
        : ScreenBase(ScreenId::TextEntry),
          tag(tag),
          caption(caption),
          maxLength(maxLength),
          text(initialText) {}

    int32_t GetTag() const { return tag; }
    bool WasEntered() const { return wasEntered; }
    const vorel::Text& GetText() const { return text; }  // else the initial one

private:
    bool Update() override;
    void TakeAnswer(const vorel::Text& answer);

    const int32_t tag;
    const vorel::Text caption;
    const int32_t maxLength;
    vorel::Text text;
    bool hasAsked = false, wasEntered = false;
};

}  // namespace game
