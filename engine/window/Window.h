#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/drawing/Geometry.h"

union SDL_Event;

namespace engine {

class Renderer;
struct Image;

/// The program's window with all that belongs to the screen. Without a screen to show it on, it behaves as if
/// it had one.
class Window {
public:
    enum class State { Normal, Minimised, Maximised };

    /// Where a window is on the desktop, in the system's units.
    struct Placement {
        Box area;  // when it is neither maximised nor full screen
        bool isFullScreen = false, isMaximised = false;
        friend bool operator==(const Placement&, const Placement&) = default;
    };

    struct Options {
        std::string title = "Concourse";
        Size size = {1280, 720};     // in the system's units: on a dense screen the window gets more pixels
        Size smallest = {480, 360};  // likewise
        /// Where the last one was, in place of `size`. Where that is on no screen any more, only the size
        /// counts.
        std::optional<Placement> placement = std::nullopt;
        bool visible = true;  // false: no window is opened, and drawing is only recorded
    };

    /// Raises an `Error` in words for the player when there is no OpenGL 3.3.
    static std::unique_ptr<Window> Open(const Options& options);
    /// A box of the system, for faults that leave no window to show them in. Waits until the player closes
    /// it.
    static void ShowError(const std::string& message);
    /// The screen goes dark while nobody touches anything, unless this keeps it on.
    static void KeepScreenOn(bool on);
    /// Called when the screen's server has gone, which ends the program: the last chance to do anything.
    static inline void (*onScreenLost)() = nullptr;
    virtual ~Window() = default;

    virtual Renderer& GetRenderer() = 0;

    /// Pixels to draw on; the last size while the window is minimised, never 0.
    virtual Size GetSize() const = 0;
    /// Draws on fewer pixels than the window has: in percent of its width and height, 1 to 100. All sizes and
    /// places count these then.
    virtual void SetRenderScale(float percent) = 0;
    /// Leaves full screen. The window system may give another size, and later.
    virtual void SetSize(Size size) = 0;
    virtual Size GetDisplaySize() const = 0;

    virtual bool IsFullScreen() const = 0;
    virtual void SetFullScreen(bool full) = 0;
    virtual State GetState() const = 0;
    virtual void SetState(State state) = 0;
    virtual bool HasFocus() const = 0;
    virtual Placement GetPlacement() const = 0;

    virtual std::string GetTitle() const = 0;
    virtual void SetTitle(const std::string& title) = 0;
    virtual void SetIcon(const Image& icon) = 0;

    /// Where text is being typed, so that the system can show its own help there. An empty box ends it.
    virtual void SetTextInput(const Box& area) = 0;

    virtual void SetVerticalSync(bool on) = 0;
    virtual bool GetVerticalSync() const = 0;
    /// Shows what was drawn.
    virtual void Present() = 0;

    // For the frame loop
    virtual void Take(const SDL_Event& event) = 0;
    /// Pixels for each unit in which the system counts the window.
    virtual float GetScale() const = 0;
};

}  // namespace engine
