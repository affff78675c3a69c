#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace game {

/// What the two command keys can be labelled with. The numbers between these have placeholders for texts.
enum class CommandLabel {
    None = 0,  // a key that does nothing
    Quit = 2,
    Back = 3,
    Save = 7,
    Menu = 8,
    Loading = 10,
    Website = 11,  // shown as `None` while there is no address to open
    AllTime = 12,
    Recent = 13,
    Rename = 16,
    Rotate = 17,
    Remove = 18,
    View = 19,
    Cancel = 20,
    Next = 21,
    Done = 22,
};

/// Not yet translated. A command is known by this text.
const vorel::Text& GetLabelText(CommandLabel label);

/// Whether the player presses the command key that shows this label. Takes the press away.
bool InputPressed(CommandLabel label);
/// Whether the player presses that key or one of these virtual keys.
bool InputPressedOrKey(CommandLabel label, uint32_t keys);

}  // namespace game
