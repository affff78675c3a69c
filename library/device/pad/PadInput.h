#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string_view>

#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;
class Graphics2D;

/// One of the things that a pad can do, under the player's own arrangement of it.
class ControllerAction {
public:
    enum class Kind { Digital, Analog };

    /// The platform's client knows it by the name. `standardButton`: the client's number for its usual place.
    ControllerAction(std::string_view name, Kind kind, std::optional<int32_t> standardButton = {})
        : name(name), kind(kind), standardButton(standardButton) {}

    bool IsHeld() const { return held; }
    // Of sticks, down positive
    float GetX() const { return x; }
    float GetY() const { return y; }

    // Until the next frame
    void SetHeld(bool newHeld);
    void SetX(float newX) { x = newX; }
    void SetY(float newY) { y = newY; }
    void Clear();

    /// The client's picture of what the player has bound to it; null: there is none. A file that can't be
    /// read raises an error.
    Ref<ImageTexture> GetGlyph();

    // Nothing asks for these now

    std::string_view GetName() const { return name; }
    /// Whether it was pressed in this frame; answers once.
    bool TakePressed();
    /// Makes a picture that is all but white as dark; leaves any other as it is.
    static void InvertLightGlyph(ImageTexture& image);

private:
    friend class PadInput;

    /// A picture of the client's, read once for as long as its file stays the same.
    struct Glyph {
        const Ref<ImageTexture>& Load(const std::filesystem::path& newFile);  // empty: keeps what it has

        std::filesystem::path file;
        Ref<ImageTexture> image;
    };

    std::string_view name;
    Kind kind;
    std::optional<int32_t> standardButton;
    Glyph glyph;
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
    /// At the program's end: stops the motors and lets go of the pictures.
    static void Shutdown();
    static bool IsControllerConnected();
    static ControllerAction& GetAction(Action action) { return actions[action]; }

    static void Vibrate();  // until it is stopped
    static void VibrateFor(int64_t milliseconds);
    static void StopVibration();

    /// Has the platform's client ask the player what the pad's buttons do; nothing without a client.
    static void ShowBindingPanel();
    /// The platform's picture of the connected pad; null: there is none.
    static Ref<ImageTexture> GetControllerIcon();
    /// The icon of any pad, from the common pictures.
    static Ref<ImageTexture> GetPadIconImage();

    // Small buttons of the desktop, at a place of the screen. They take clicks while a view is drawn that
    // gives their regions this type, and open a page of the web or the client's own settings. A button that
    // has nothing to open isn't drawn.

    /// Developers hold it for three seconds to test the achievements.
    static void DrawConfigButton(Graphics2D& g, int32_t x, int32_t y, int32_t regionType);
    static void DrawButtonGlyph(Graphics2D& g, int32_t x, int32_t y, int32_t regionType);  // help
    /// Gone for good once the player has used it.
    static void DrawLinkButton(Graphics2D& g, int32_t x, int32_t y, int32_t anchor, int32_t regionType,
                               float scale = 1);
    static void RestoreLinkButton();  // for developers

private:
    static std::array<ControllerAction, ActionCount> actions;
    static inline ControllerAction::Glyph controllerIcon;
    static inline std::optional<int64_t> vibrationEnd;  // steady milliseconds
};

}  // namespace vorel
