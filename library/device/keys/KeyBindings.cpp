/*
 * Lets buttons of the pad stand for keys. The constructor reads lines from a file into
 * `buttonNames`, which runs parallel to `Bindings`; `IsHeld` finds a key's place in that table and
 * asks `NamedKeyInput` about the button there. That one turns the name back into a number and
 * reads the pad through `KeyPoll`. The player's choices about Shift and Control come from
 * `PrefsStore` instead and are looked up when asked for.
 */
#include "library/device/keys/KeyBindings.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"
#include "library/device/keys/KeyPoll.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/Lines.h"
#include "library/storage/files/PrefsStore.h"

namespace vorel {
namespace {

using engine::Key, engine::Keypad, engine::Pad;

struct Binding {
    std::string_view name;
    Key key;
};

// The keys are the codes under which `KeyGroups` reports its groups, as `IsHeld` is asked with
// those: `Keypad(1)` is found, `Digit(1)` is not.
constexpr Binding Bindings[] = {
    {"up", Key::Up},
    {"right", Key::Right},
    {"down", Key::Down},
    {"left", Key::Left},
    {"confirm", Key::KeypadEnter},
    {"back", Key::Backspace},
    {"soft1", Key::LeftShift},
    {"soft2", Key::RightShift},
    {"digit0", Keypad(0)},
    {"digit1", Keypad(1)},
    {"digit2", Keypad(2)},
    {"digit3", Keypad(3)},
    {"digit4", Keypad(4)},
    {"digit5", Keypad(5)},
    {"digit6", Keypad(6)},
    {"digit7", Keypad(7)},
    {"digit8", Keypad(8)},
    {"digit9", Keypad(9)},
};

std::optional<uint32_t> ParseNumber(std::string_view text) {
    uint32_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    // The whole text must be a number: "3x", "-1", an empty text or one too large for 32 bits
    // gives none.
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

std::optional<Pad::Button> FindButton(std::string_view name) {
    const std::optional<uint32_t> number = ParseNumber(name);
    if (!number || *number >= static_cast<uint32_t>(Pad::Button::Count)) return std::nullopt;
    return static_cast<Pad::Button>(*number);
}

}  // namespace

bool NamedKeyInput::Pressed(std::string_view name) {
    const std::optional<Pad::Button> button = FindButton(name);
    return button && KeyPoll::GetInput().WentDown(*button);
}
bool NamedKeyInput::Released(std::string_view name) {
    const std::optional<Pad::Button> button = FindButton(name);
    return button && KeyPoll::GetInput().WentUp(*button);
}
bool NamedKeyInput::Held(std::string_view name) {
    const std::optional<Pad::Button> button = FindButton(name);
    return button && KeyPoll::GetInput().GetPad().held[static_cast<size_t>(*button)];
}

KeyBindings::KeyBindings() : KeyBindings(engine::Folders::Config() / "buttons.txt") {}

KeyBindings::KeyBindings(const std::filesystem::path& file) {
    static_assert(std::size(Bindings) == Count);
    try {
        const auto bytes = engine::Files::Read(file);
        if (!bytes) return;
        std::string_view rest(reinterpret_cast<const char*>(bytes->data()), bytes->size());
        while (!rest.empty()) ReadLine(TakeLine(rest));
    } catch (const engine::IoError& error) {
        // A file that cannot be read leaves the keys without buttons, and the constructor still
        // succeeds.
        engine::Log(error.what());
    }
}

void KeyBindings::ReadLine(std::string_view line) {
    const size_t separator = line.find('=');
    if (separator == line.npos) return;
    const std::string_view name = TrimBlanks(line.substr(0, separator));
    const std::optional<uint32_t> number = ParseNumber(TrimBlanks(line.substr(separator + 1)));
    if (!number) return;
    // "confirm = 3" stores "2", as the pad counts from 0. A 0 wraps round to 4294967295, which
    // `FindButton` turns down, so that key is never held. The last line for a name wins.
    for (size_t i = 0; i < Count; ++i)
        if (Bindings[i].name == name) buttonNames[i] = std::to_string(*number - 1);
}

bool KeyBindings::IsHeld(int32_t keyCode) const {
    for (size_t i = 0; i < Count; ++i)
        if (static_cast<int32_t>(Bindings[i].key) == keyCode) return NamedKeyInput::Held(buttonNames[i]);
    return false;
}

bool KeyBindings::ShiftKeysAsButtons() {
    // On without asking outside desktop mode; within it, any stored text but "on" turns it off.
    return !GameConfig::DesktopMode || PrefsStore::GetString(u"ShiftKeys", u"on") == u"on";
}
bool KeyBindings::ControlKeysAsButtons() {
    return GameConfig::DesktopMode && PrefsStore::GetString(u"ControlKeys", u"off") == u"on";
}
bool KeyBindings::ThirdKeyLayoutSwitch() {
    return GameConfig::DesktopMode && PrefsStore::GetString(u"ThirdKeyLayout", u"on") == u"on";
}

}  // namespace vorel
