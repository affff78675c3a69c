#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace vorel {

/// The buttons of the pad by their names, which are their numbers from "0" on. Any other name is never down.
class NamedKeyInput {
public:
    static bool Held(std::string_view name);

    // Nothing asks for these now

    static bool Pressed(std::string_view name);   // in this frame
    static bool Released(std::string_view name);  // in this frame
};

/// Keys that the player has put on buttons of the pad, by hand in a file: lines such as "confirm = 3", which
/// count the buttons from 1.
class KeyBindings {
public:
    KeyBindings();  // the player's own
    explicit KeyBindings(const std::filesystem::path& file);

    /// Whether the button for the key of this code is held.
    bool IsHeld(int32_t keyCode) const;

    // What the player has chosen for all keyboards

    /// Whether the Shift keys, with Q and E, press the first two commands.
    static bool ShiftKeysAsButtons();
    /// Whether the Control keys press the first two commands.
    static bool ControlKeysAsButtons();

    // Nothing asks for these now

    // What the player has chosen for all keyboards

    /// One more stored choice about keys, whose meaning is the application's. On at first.
    static bool ThirdKeyLayoutSwitch();

private:
    static constexpr size_t Count = 18;

    void ReadLine(std::string_view line);

    std::array<std::string, Count> buttonNames;  // empty: none
};

}  // namespace vorel
