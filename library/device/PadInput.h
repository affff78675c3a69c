#pragma once

#include <array>
#include <cstdint>

#include "library/foundation/Ref.h"

namespace vorel {

class ImageTexture;
class Graphics2D;

/// One of the things that a pad can do, under the player's own arrangement of it.
class ControllerAction {
public:
    bool IsHeld() const { return held; }
    /// Whether it was pressed in this frame; answers once.
    bool TakePressed();
    // Of sticks, down positive
    float GetX() const { return x; }
    float GetY() const { return y; }
    /// The platform's picture of what the player has bound to it; null: there is none.
    Ref<ImageTexture> GetGlyph() const { return nullptr; }

private:
    friend class PadInput;
    void SetHeld(bool newHeld);

    bool held = false, pressed = false;
    float x = 0, y = 0;
};

/// The pad, as sixteen actions that the device reads its buttons and sticks from.
class PadInput {
public:
    enum Action : int32_t {
        Up,
        Down,
        Left,
        Right,
        LeftBumper,
        RightBumper,
        LeftTrigger,
        RightTrigger,
        Menu,
        View,
        A,
        B,
        X,
        Y,
        LeftStick,
        RightStick,
        ActionCount
    };
    static constexpr float LeftReach = 220, RightReach = 150;  // of the sticks, each way

    /// Once a frame, before the device.
    static void Update();
    static bool IsControllerConnected();
    static ControllerAction& GetAction(Action action) { return actions[action]; }
    /// Has the platform's client ask the player what the pad's buttons do; nothing without a client.
    static void ShowBindingPanel();
    /// The platform's picture of the connected pad; null: there is none.
    static Ref<ImageTexture> GetControllerIcon() { return nullptr; }
    /// That of any pad, from the common pictures.
    static Ref<ImageTexture> GetPadIconImage();

    // Small buttons of the desktop, at a place of the screen. They take clicks while a view is drawn that
    // gives their regions this type, and open a page of the web or the client's own settings. A button that
    // has nothing to open isn't drawn.

    static void DrawConfigButton(Graphics2D& g, int32_t x, int32_t y, int32_t regionType);
    static void DrawButtonGlyph(Graphics2D& g, int32_t x, int32_t y, int32_t regionType);  // help
    /// Gone for good once the player has used it.
    static void DrawLinkButton(Graphics2D& g, int32_t x, int32_t y, int32_t anchor, int32_t regionType,
                               float scale = 1);

private:
    static inline std::array<ControllerAction, ActionCount> actions;
};

}  // namespace vorel
