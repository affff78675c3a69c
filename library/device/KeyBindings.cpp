/*
 * Reads which pad buttons stand in for which keys and answers whether such a button is held. The
 * constructor goes through the file line by line, and ReadLine stores each valid pair in buttons,
 * at the position its name has in Bindings. IsHeld finds the same position by key code, so both
 * depend on that one table.
 */
#include "library/device/KeyBindings.h"

#include <algorithm>
#include <charconv>

#include "engine/Error.h"
#include "engine/Files.h"
#include "engine/Folders.h"
#include "engine/Log.h"
#include "library/device/Win32KeyPoll.h"

namespace vorel {
namespace {

using engine::Key;

struct Binding {
    std::string_view name;
    Key key;
};

// Relies on the keypad digits having consecutive codes.
constexpr Key Digit(int digit) {
    return static_cast<Key>(static_cast<int>(Key::Keypad0) + digit);
}

constexpr Binding Bindings[] = {
    {"up", Key::Up},
    {"right", Key::Right},
    {"down", Key::Down},
    {"left", Key::Left},
    {"confirm", Key::KeypadEnter},
    {"back", Key::Backspace},
    {"soft1", Key::LeftShift},
    {"soft2", Key::RightShift},
    {"digit0", Digit(0)},
    {"digit1", Digit(1)},
    {"digit2", Digit(2)},
    {"digit3", Digit(3)},
    {"digit4", Digit(4)},
    {"digit5", Digit(5)},
    {"digit6", Digit(6)},
    {"digit7", Digit(7)},
    {"digit8", Digit(8)},
    {"digit9", Digit(9)},
};

// Dropping \r lets files with Windows line ends work. Text of blanks alone becomes empty.
std::string_view Trim(std::string_view text) {
    constexpr std::string_view Space = " \t\r";
    const size_t first = text.find_first_not_of(Space);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(Space) - first + 1);
}

}  // namespace

KeyBindings::KeyBindings() : KeyBindings(engine::Folders::Config() / "buttons.txt") {}

KeyBindings::KeyBindings(const std::filesystem::path& file) {
    static_assert(std::size(Bindings) == Count);
    // Filled before reading, so a missing or unreadable file just leaves the keys without buttons.
    buttons.fill(-1);
    try {
        const auto bytes = engine::Files::Read(file);
        if (!bytes) return;
        std::string_view rest(reinterpret_cast<const char*>(bytes->data()), bytes->size());
        while (!rest.empty()) {
            // Without a newline, find gives npos, the largest size, and min turns it into the end
            // of the text; the last line needs no line end.
            const size_t end = std::min(rest.find('\n'), rest.size());
            ReadLine(rest.substr(0, end));
            rest.remove_prefix(std::min(end + 1, rest.size()));
        }
    } catch (const engine::IoError& error) {
        engine::Log(error.what());
    }
}

void KeyBindings::ReadLine(std::string_view line) {
    const size_t separator = line.find('=');
    if (separator == line.npos) return;
    const std::string_view name = Trim(line.substr(0, separator));
    const std::string_view value = Trim(line.substr(separator + 1));

    int32_t number = 0;
    // Lines without a leading number are skipped; text after the number is ignored.
    if (std::from_chars(value.data(), value.data() + value.size(), number).ec != std::errc()) return;
    if (number < 1 || number > static_cast<int32_t>(engine::Pad::Button::Count)) return;
    // The file counts from 1, the pad from 0: "confirm = 3" stores 2 at position 4. An unknown
    // name changes nothing, and a repeated one takes the last value.
    for (size_t i = 0; i < Count; ++i)
        if (Bindings[i].name == name) buttons[i] = number - 1;
}

bool KeyBindings::IsHeld(int32_t keyCode) const {
    for (size_t i = 0; i < Count; ++i)
        if (static_cast<int32_t>(Bindings[i].key) == keyCode)
            return buttons[i] >= 0 && Win32KeyPoll::GetInput().GetPad().held[static_cast<size_t>(buttons[i])];
    return false;
}

}  // namespace vorel
