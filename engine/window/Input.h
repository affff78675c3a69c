#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/drawing/Geometry.h"

struct SDL_KeyboardEvent;
union SDL_Event;
struct _SDL_GameController;

namespace engine {

/// Keys by the numbers that stored key settings use. Letters and digits have the number of their character.
enum class Key : int16_t {
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Escape = 27,
    Space = 32,
    Hash = 35,  // these two where they need no Shift
    Asterisk = 42,
    Plus = 43,
    Minus = 45,
    Digit0 = 48,
    A = 97,
    Z = 122,
    Delete = 127,
    Keypad0 = 256,
    KeypadPeriod = 266,
    KeypadDivide,
    KeypadMultiply,
    KeypadMinus,
    KeypadPlus,
    KeypadEnter,
    Up = 273,
    Down,
    Right,
    Left,
    Insert,
    Home,
    End,
    PageUp,
    PageDown,
    F1 = 282,
    F6 = 287,
    F11 = 292,
    F12,
    RightShift = 303,
    LeftShift,
    RightControl,
    LeftControl,
    RightAlt,
    LeftAlt,
    Count = 512
};

constexpr Key Letter(char small) {
    return static_cast<Key>(small);
}
constexpr Key Digit(int digit) {
    return static_cast<Key>(static_cast<int>(Key::Digit0) + digit);
}
constexpr Key Keypad(int digit) {
    return static_cast<Key>(static_cast<int>(Key::Keypad0) + digit);
}

struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Cancelled };

    int finger;
    Phase phase;
    float x, y;     // pixels
    float dx, dy;   // moved since the last frame
    float seconds;  // from the last change to this frame
};

/// What was typed, in the order in which it came: text, or a key that edits it.
struct Typed {
    std::string text;  // UTF-8; empty for a key
    Key key;
};

/// Buttons and sticks of a gamepad, named for where they lie.
struct Pad {
    enum class Button {
        South,
        East,
        West,
        North,
        Up,
        Down,
        Left,
        Right,
        LeftShoulder,
        RightShoulder,
        LeftStick,
        RightStick,
        Menu,
        View,
        Count
    };

    /// What is printed on the buttons `South`, `East`, `West` and `North`.
    enum class Signs {
        Letters,         // A B X Y
        CrossedLetters,  // B A Y X
        Shapes           // cross, circle, square, triangle
    };

    bool connected = false;
    Signs signs = Signs::Letters;                                    // of the one that came last
    std::array<bool, static_cast<size_t>(Button::Count)> held = {};  // the shortest press too, for one frame
    Point leftStick, rightStick;                                     // down positive, length 0 to 1
    float leftTrigger = 0, rightTrigger = 0;                         // 0 to 1
};

/// What the player holds, moved and typed, as it stands in this frame. Loses everything held when the window
/// loses the focus. What is pressed and let go within one frame shows as both, and a finger's short tap takes
/// two frames.
class Input {
public:
    enum class Button { Left, Right, Middle, Count };

    bool IsHeld(Key key) const { return keys[static_cast<size_t>(key)].held; }
    bool WentDown(Key key) const { return keys[static_cast<size_t>(key)].wentDown; }
    bool WentUp(Key key) const { return keys[static_cast<size_t>(key)].wentUp; }
    bool IsHeld(Button button) const { return buttons[static_cast<size_t>(button)].held; }
    bool WentDown(Button button) const { return buttons[static_cast<size_t>(button)].wentDown; }
    bool WentUp(Button button) const { return buttons[static_cast<size_t>(button)].wentUp; }
    bool WentDown(Pad::Button button) const { return padButtons[static_cast<size_t>(button)].wentDown; }
    bool WentUp(Pad::Button button) const { return padButtons[static_cast<size_t>(button)].wentUp; }
    // What was pressed in this frame counts, even when it is let go again
    bool IsAnyKeyHeld() const;
    bool IsAnythingHeld() const;  // a key or a mouse button
    bool IsAnythingHeldBeside(Key key) const;

    Point GetPointer() const { return pointer; }
    bool IsPointerInside() const { return pointerInside; }
    /// Notches turned since the last frame, away from the player positive; parts of one from touch pads.
    float GetWheel() const { return wheel; }

    const std::vector<Touch>& GetTouches() const { return touches; }
    const std::vector<Typed>& GetTyped() const { return typed; }
    /// Text that the system's input method still works on; empty else.
    const std::string& GetComposition() const { return composition; }
    const Pad& GetPad() const { return pad; }
    /// Sets both motors of every pad, until the next call; 0: off.
    void Rumble(uint16_t strength) const;

    // For the frame loop
    void BeginFrame();
    /// `scale`: pixels for each unit in which the system counts the window.
    void Take(const SDL_Event& event, Size window, float scale);
    void ReleaseAll();

private:
    struct Switch {
        bool held = false, wentDown = false, wentUp = false;
        void Set(bool on);
        bool CountsAsHeld() const { return held || wentDown; }
    };
    struct Contact {
        int64_t device, finger;  // the system's numbers
        int64_t changed;         // when the frame of the last change began
        bool lifted;             // to end in the next frame
    };

    void TakeKey(const SDL_KeyboardEvent& event);
    void TakeSign(Key sign);
    void TakeTouch(const SDL_Event& event, Size window);
    void TakePad(const SDL_Event& event);
    void ReleasePad();
    void DescribePad();

    std::array<Switch, static_cast<size_t>(Key::Count)> keys;
    int lastPlace = 0;           // on the keyboard, of what was pressed last
    std::optional<Key> lastKey;  // its name
    int signPlace = 0;           // where `sign` is held, which needs Shift there
    std::optional<Key> sign;
    std::array<Switch, static_cast<size_t>(Button::Count)> buttons;
    Point pointer;
    bool pointerInside = false;
    float wheel = 0;
    std::vector<Touch> touches;
    std::vector<Contact> contacts;  // one for each of `touches`
    int64_t frameStart = 0;         // in `Clock::SteadyNanoseconds`
    std::vector<Typed> typed;
    std::string composition;
    Pad pad;                      // all that are connected act as one
    Point leftPlace, rightPlace;  // of the sticks, which rarely come to rest in the middle
    std::array<Switch, static_cast<size_t>(Pad::Button::Count)> padButtons;
    std::vector<std::shared_ptr<_SDL_GameController>> controllers;
};

}  // namespace engine
