#pragma once

#include <cstdint>

#include "library/device/dialogs/TextEntryValidation.h"

namespace game {

/// Lets the player type a name.
class GameTextEntryDialog : public vorel::TextEntryValidation {
public:
    static constexpr int32_t UsualLength = 14;

    GameTextEntryDialog(const vorel::Text& caption, const vorel::Text& text, int32_t maxLength = UsualLength);

    // Nothing asks for these now

    // What other platforms do around their keyboard. Any thread: they wait for the main one.
    static void RunPlatformActionA();
    static void RunPlatformActionB();
    static int32_t QueryPlatformValue();
};

}  // namespace game
