#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string_view>

namespace vorel {

/// Keys that the player has put on buttons of the pad, by hand in a file: lines such as "confirm = 3", which
/// count the buttons from 1.
class KeyBindings {
public:
    KeyBindings();  // the player's own
    explicit KeyBindings(const std::filesystem::path& file);

    /// Whether the button for the key of this code is held.
    bool IsHeld(int32_t keyCode) const;

private:
    static constexpr size_t Count = 18;

    void ReadLine(std::string_view line);

    std::array<int32_t, Count> buttons;  // -1: none
};

}  // namespace vorel
