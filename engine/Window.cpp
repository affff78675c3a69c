/*
 * Opens the program's window through SDL, in one of two forms behind the same interface.
 * Window::Open starts SDL's parts and hands them to the window, which owns them until its end.
 * ScreenWindow passes requests on to the real window and learns its size from the events given to
 * Take; ScreenlessWindow keeps the state itself and changes it at once. Callers count in pixels,
 * whereas SDL counts in units of the desktop, so ScreenWindow converts between them.
 */
#include "engine/Window.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

#include "engine/Error.h"
#include "engine/GlRenderer.h"
#include "engine/Log.h"
#include "engine/RecordingRenderer.h"

namespace engine {

namespace {

constexpr const char* DesktopFile = "concourse";  // without this name the window has no icon on Wayland

/// The parts of SDL that a window and its input need.
class SdlParts {
public:
    // Environment and hints come before the start, as SDL reads some of them only then. When the
    // first part fails to start, the constructor throws and the destructor doesn't run, which is
    // right as there is nothing to quit yet.
    explicit SdlParts(uint32_t parts) : parts(parts) {
        // The last argument 0 keeps a value that the environment already has.
        SDL_setenv("SDL_VIDEO_WAYLAND_WMCLASS", DesktopFile, 0);
        SDL_setenv("SDL_VIDEO_X11_WMCLASS", DesktopFile, 0);
        SDL_SetHint(SDL_HINT_APP_NAME, "Concourse");
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");         // a tap would also come as a click
        SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");  // the host decides
        // Buttons are told apart by where they sit on the pad, not by the letter printed on them.
        SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
        SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
        // Long compositions then come as SDL_TEXTEDITING_EXT, whose text the receiver must free
        // with SDL_free.
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
        if (SDL_InitSubSystem(parts) != 0)
            throw Error(std::string("There is no screen to open a window on: ") + SDL_GetError());
        hasPads = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
        if (!hasPads) Log(std::string("Gamepads can't be used: ") + SDL_GetError());
    }
    ~SdlParts() {
        // One by one: SDL counts what they have in common for each call.
        if (hasPads) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
        SDL_QuitSubSystem(parts);
    }
    SdlParts(const SdlParts&) = delete;
    SdlParts& operator=(const SdlParts&) = delete;

private:
    uint32_t parts;
    bool hasPads;
};

/// An SDL window that OpenGL draws into.
class Surface {
public:
    Surface(const std::string& title, Size size, uint32_t flags) {
        // SDL chooses the window's pixel format by these, so they must be set before the window is
        // created.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        window.reset(SDL_CreateWindow(title.c_str(),
                                      SDL_WINDOWPOS_CENTERED,
                                      SDL_WINDOWPOS_CENTERED,
                                      size.width,
                                      size.height,
                                      flags | SDL_WINDOW_OPENGL));
        if (window) context.reset(SDL_GL_CreateContext(window.get()));
        // Also true when there is no window, since then no context was asked for. The throw closes
        // a window that did open, because the members are complete by then.
        if (!context)
            throw Error(
                std::string(
                    "Concourse draws with OpenGL 3.3, which this computer doesn't offer.\n"
                    "Please install the newest driver for its graphics card;\n"
                    "on Debian and Ubuntu the package libgl1-mesa-dri will do.\n\nThe system says: ") +
                SDL_GetError());
    }

    SDL_Window* Get() const { return window.get(); }

private:
    struct Deleter {
        void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
        void operator()(void* context) const { SDL_GL_DeleteContext(context); }
    };

    std::unique_ptr<SDL_Window, Deleter> window;
    // Declared after the window, so that it is deleted before it.
    std::unique_ptr<void, Deleter> context;
};

/// A window that the player sees.
class ScreenWindow : public Window {
public:
    ScreenWindow(std::unique_ptr<SdlParts> sdl, const Options& options)
        : sdl(std::move(sdl)),
          surface(options.title, options.size, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI),
          window(surface.Get()) {
        // First, as ToUnits divides by the scale that is found here.
        ReadSize();
        SDL_SetWindowMinimumSize(window, ToUnits(options.smallest.width), ToUnits(options.smallest.height));
        SetVerticalSync(true);
        SDL_StopTextInput();  // else an input method takes the keys that steer the game
    }

    Renderer& GetRenderer() override { return renderer; }

    Size GetSize() const override { return size; }
    // The size is meant for the normal window, so full screen, maximised and minimised end first.
    // GetSize tells the new size once a window event has come to Take.
    void SetSize(Size asked) override {
        SetFullScreen(false);
        if (GetState() != State::Normal) SDL_RestoreWindow(window);
        SDL_SetWindowSize(window, ToUnits(asked.width), ToUnits(asked.height));
    }
    Size GetDisplaySize() const override {
        SDL_DisplayMode mode;
        // A negative index means that SDL can't tell the display; the first one is taken then.
        if (SDL_GetDesktopDisplayMode(std::max(SDL_GetWindowDisplayIndex(window), 0), &mode) != 0)
            return size;
        return {ToPixels(mode.w), ToPixels(mode.h)};
    }

    // SDL_WINDOW_FULLSCREEN_DESKTOP contains this bit, so it is found too.
    bool IsFullScreen() const override { return SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }
    void SetFullScreen(bool full) override {
        if (full != IsFullScreen()) SDL_SetWindowFullscreen(window, full ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    }
    State GetState() const override {
        const uint32_t flags = SDL_GetWindowFlags(window);
        if (flags & SDL_WINDOW_MINIMIZED) return State::Minimised;
        return flags & SDL_WINDOW_MAXIMIZED ? State::Maximised : State::Normal;
    }
    void SetState(State state) override {
        if (state == State::Minimised) SDL_MinimizeWindow(window);
        if (state == State::Maximised) SDL_MaximizeWindow(window);
        if (state == State::Normal) SDL_RestoreWindow(window);
    }
    bool HasFocus() const override { return SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS; }

    std::string GetTitle() const override { return SDL_GetWindowTitle(window); }
    void SetTitle(const std::string& title) override { SDL_SetWindowTitle(window, title.c_str()); }

    void SetTextInput(const Box& area) override {
        if (area.Width() <= 0 || area.Height() <= 0) {
            SDL_StopTextInput();
            return;
        }
        const SDL_Rect units = {
            ToUnits(area.left), ToUnits(area.top), ToUnits(area.Width()), ToUnits(area.Height())};
        // Before the start, so that the input method opens at the right place. Later calls with
        // another area only move it.
        SDL_SetTextInputRect(&units);
        if (!SDL_IsTextInputActive()) SDL_StartTextInput();
    }

    // True only when it was asked for and the driver agreed.
    void SetVerticalSync(bool on) override { verticalSync = SDL_GL_SetSwapInterval(on) == 0 && on; }
    bool GetVerticalSync() const override { return verticalSync; }
    void Present() override { SDL_GL_SwapWindow(window); }

    void Take(const SDL_Event& event) override {
        if (event.type == SDL_WINDOWEVENT) ReadSize();
    }
    float GetScale() const override { return scale; }

private:
    // For a window of 800 units and 1600 pixels the scale is 2. When SDL reports no size, the last
    // size and scale stay, which also keeps ToUnits from dividing by zero. A minimised window
    // keeps its former size too, unless none has been read yet.
    void ReadSize() {
        Size units, pixels;
        SDL_GetWindowSize(window, &units.width, &units.height);
        SDL_GL_GetDrawableSize(window, &pixels.width, &pixels.height);
        if (units.width <= 0 || pixels.width <= 0 || pixels.height <= 0) return;
        if (GetState() == State::Minimised && size != Size()) return;
        size = pixels;
        scale = static_cast<float>(pixels.width) / static_cast<float>(units.width);
    }
    // To the nearest unit, so the way there and back can be off by a pixel: at a scale of 1.5, 100
    // pixels are 67 units, and these are 101 pixels.
    int ToUnits(int pixels) const {
        return static_cast<int>(std::lround(static_cast<float>(pixels) / scale));
    }
    int ToPixels(int units) const { return static_cast<int>(std::lround(static_cast<float>(units) * scale)); }

    // The order matters: members end from the last to the first, so the renderer goes while its
    // context is there, and SDL's parts go last.
    std::unique_ptr<SdlParts> sdl;
    Surface surface;
    SDL_Window* window;
    GlRenderer renderer;
    Size size;
    float scale = 1;
    bool verticalSync = false;
};

/// Stands in where there is no screen, or none is wanted. Obeys at once, and follows events that are posted.
class ScreenlessWindow : public Window {
public:
    // The display has at least 1920 x 1080 pixels, each side for itself: a window of 2560 x 900
    // gives 2560 x 1080. A visible window comes here only with the offscreen driver and gets a
    // surface for OpenGL; without one a RecordingRenderer takes the drawing.
    ScreenlessWindow(std::unique_ptr<SdlParts> sdl, const Options& options)
        : sdl(std::move(sdl)),
          display{std::max(options.size.width, 1920), std::max(options.size.height, 1080)},
          smallest(options.smallest),
          title(options.title) {
        if (options.visible) {
            surface = std::make_unique<Surface>(title, display, 0);  // can't grow later
            renderer = std::make_unique<GlRenderer>();
        } else {
            renderer = std::make_unique<RecordingRenderer>();
        }
        ScreenlessWindow::SetSize(options.size);
    }

    Renderer& GetRenderer() override { return *renderer; }

    Size GetSize() const override { return size; }
    void SetSize(Size asked) override {
        // The smallest size must not exceed the display, as std::clamp needs its bounds in order.
        normalSize = {std::clamp(asked.width, smallest.width, display.width),
                      std::clamp(asked.height, smallest.height, display.height)};
        Arrange(false, State::Normal);
    }
    Size GetDisplaySize() const override { return display; }

    bool IsFullScreen() const override { return fullScreen; }
    void SetFullScreen(bool full) override { Arrange(full, state); }
    State GetState() const override { return state; }
    void SetState(State asked) override { Arrange(fullScreen, asked); }
    bool HasFocus() const override { return focused; }

    std::string GetTitle() const override { return title; }
    void SetTitle(const std::string& text) override { title = text; }
    void SetTextInput(const Box&) override {}

    void SetVerticalSync(bool on) override { verticalSync = on; }
    bool GetVerticalSync() const override { return verticalSync; }
    void Present() override {
        if (surface) SDL_GL_SwapWindow(surface->Get());
    }

    void Take(const SDL_Event& event) override {
        if (event.type != SDL_WINDOWEVENT) return;
        switch (event.window.event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                return SetSize({event.window.data1, event.window.data2});
            case SDL_WINDOWEVENT_MINIMIZED:
                return SetState(State::Minimised);
            case SDL_WINDOWEVENT_MAXIMIZED:
                return SetState(State::Maximised);
            case SDL_WINDOWEVENT_RESTORED:
                return SetState(State::Normal);
            case SDL_WINDOWEVENT_FOCUS_GAINED:
            case SDL_WINDOWEVENT_FOCUS_LOST:
                focused = event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED;
        }
    }
    float GetScale() const override { return 1; }

private:
    // Full screen wins over the state. The normal size is kept aside: 1280 x 720, maximised to
    // 1920 x 1080, is 1280 x 720 again when restored. Minimising leaves the size as it was.
    void Arrange(bool full, State newState) {
        fullScreen = full;
        state = newState;
        if (state == State::Minimised) return;
        size = fullScreen || state == State::Maximised ? display : normalSize;
    }

    std::unique_ptr<SdlParts> sdl;
    // Before the renderer, which thus ends while the context still exists.
    std::unique_ptr<Surface> surface;
    std::unique_ptr<Renderer> renderer;
    Size display, smallest, normalSize, size;
    std::string title;
    State state = State::Normal;
    bool fullScreen = false;
    bool focused = true;
    bool verticalSync = true;
};

}  // namespace

std::unique_ptr<Window> Window::Open(const Options& options) {
    auto sdl = std::make_unique<SdlParts>(options.visible ? SDL_INIT_VIDEO : SDL_INIT_EVENTS);
    // Returns before the driver is asked for: without the video part SDL_GetCurrentVideoDriver
    // gives null, from which no string_view can be made.
    if (!options.visible) return std::make_unique<ScreenlessWindow>(std::move(sdl), options);
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen")
        return std::make_unique<ScreenWindow>(std::move(sdl), options);

    Log("There is no screen: the window can't be seen");
    // No window has the focus there, and without it pads would not be heard.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    return std::make_unique<ScreenlessWindow>(std::move(sdl), options);
}

void Window::ShowError(const std::string& message) {
    // Needs no window and no started SDL, so it can also tell why Open failed.
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Concourse", message.c_str(), nullptr);
}

}  // namespace engine
