#include "engine/window/Window.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <pthread.h>
#include <sys/prctl.h>

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/drawing/GlRenderer.h"
#include "engine/drawing/RecordingRenderer.h"
#include "engine/files/Folders.h"
#include "engine/pictures/ImageFile.h"
#include "engine/program/Clock.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"

namespace engine {

namespace {

constexpr const char* DesktopFile = "concourse";  // without this name the window has no icon on Wayland

/// The end of the terminal is a request to end as well, unless the program was started to outlive it.
void HearClosedTerminal() {
    struct sigaction present {};
    sigaction(SIGHUP, nullptr, &present);
    if (present.sa_handler == SIG_DFL) std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
}

[[noreturn]] void EndWithTheScreen() {
    Log("The screen is gone, and the program ends with it");
    if (const auto last = std::exchange(Window::onScreenLost, nullptr)) last();
    std::_Exit(EXIT_FAILURE);
}

template <typename Function>
Function* FindInXlib(const char* name) {
    return reinterpret_cast<Function*>(SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), name));  // SDL's own
}

/// When its server goes, Xlib ends the program by `exit`, which takes down what a save would need.
void HearLostScreen() {
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return;
    const auto setHandler = FindInXlib<decltype(XSetIOErrorHandler)>("XSetIOErrorHandler");
    if (setHandler) setHandler([](Display*) -> int { EndWithTheScreen(); });
}

/// On X11, SDL leaves it to the window manager to make a window fill the screen. Where there is none, this
/// does.
void PlaceWithoutManager(SDL_Window* window, const Box& area) {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return;
    const auto getAttributes = FindInXlib<decltype(XGetWindowAttributes)>("XGetWindowAttributes");
    const auto place = FindInXlib<decltype(XMoveResizeWindow)>("XMoveResizeWindow");
    if (!getAttributes || !place) return;

    Display* const display = system.info.x11.display;
    XWindowAttributes root;
    const bool isKnown = getAttributes(display, DefaultRootWindow(display), &root) != 0;
    if (!isKnown || root.all_event_masks & SubstructureRedirectMask) return;  // what a manager listens to
    place(display,
          system.info.x11.window,
          area.left,
          area.top,
          static_cast<unsigned>(area.Width()),
          static_cast<unsigned>(area.Height()));
}

/// Whether the window's Wayland server has gone. Of that, SDL tells only by a request to end.
bool HasLostWayland(SDL_Window* window) {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_WAYLAND) return false;
    void* const wayland = SDL_LoadObject("libwayland-client.so.0");  // SDL's own
    const auto getError =
        reinterpret_cast<int (*)(wl_display*)>(SDL_LoadFunction(wayland, "wl_display_get_error"));
    return getError && getError(system.info.wl.display) != 0;
}

/// Mesa's drivers keep what they compile in a file that they map and fill as they go. Where the disk has no
/// room for it, that ends the program.
void SpareAFullDisk() {
    constexpr uintmax_t Room = 16 * 1024 * 1024;
    std::error_code ignored;
    std::filesystem::path folder = Folders::Cache();
    while (!std::filesystem::exists(folder, ignored)) folder = folder.parent_path();
    if (std::filesystem::space(folder, ignored).available < Room)
        SDL_setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
}

/// The parts of SDL that a window and its input need.
class SdlParts {
public:
    explicit SdlParts(uint32_t parts) : parts(parts) {
        if (parts & SDL_INIT_VIDEO) SpareAFullDisk();
        SDL_setenv("SDL_VIDEO_WAYLAND_WMCLASS", DesktopFile, 0);
        SDL_setenv("SDL_VIDEO_X11_WMCLASS", DesktopFile, 0);
        SDL_SetHint(SDL_HINT_APP_NAME, "Concourse");
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");         // a tap would also come as a click
        SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");  // the host decides
        SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");  // see `KeepScreenOn`
        SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
        if (SDL_InitSubSystem(parts) != 0)
            throw Error(std::string("There is no screen to open a window on: ") + SDL_GetError());
        HearClosedTerminal();
        if (parts & SDL_INIT_VIDEO) HearLostScreen();
        hasPads = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
        if (!hasPads) Log(std::string("Gamepads can't be used: ") + SDL_GetError());
    }
    ~SdlParts() {
        // One by one: SDL counts what they have in common for each call.
        if (hasPads) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
        SDL_QuitSubSystem(parts);
        // Sound may keep the queue, and the next window is not to hear how this one ended.
        SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
    }
    SdlParts(const SdlParts&) = delete;
    SdlParts& operator=(const SdlParts&) = delete;

private:
    uint32_t parts;
    bool hasPads;
};

/// SDL shows a message box in a process of its own, and turns signals into events that nobody reads
/// meanwhile. As long as this lives, a signal ends the program, and that process ends with it.
class InterruptibleWait {
public:
    InterruptibleWait() {
        [[maybe_unused]] static const int once = pthread_atfork(nullptr, nullptr, [] {
            if (isWaiting) prctl(PR_SET_PDEATHSIG, SIGKILL);
        });
        struct sigaction usual {};
        usual.sa_handler = SIG_DFL;
        sigaction(SIGINT, &usual, &onInterrupt);
        sigaction(SIGTERM, &usual, &onTermination);
        isWaiting = true;
    }
    ~InterruptibleWait() {
        isWaiting = false;
        sigaction(SIGINT, &onInterrupt, nullptr);
        sigaction(SIGTERM, &onTermination, nullptr);
    }
    InterruptibleWait(const InterruptibleWait&) = delete;
    InterruptibleWait& operator=(const InterruptibleWait&) = delete;

private:
    static inline thread_local bool isWaiting = false;
    struct sigaction onInterrupt {
    }, onTermination{};
};

/// An SDL window that OpenGL draws into.
class Surface {
public:
    Surface(const std::string& title, const Box& area, uint32_t flags) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        window.reset(SDL_CreateWindow(
            title.c_str(), area.left, area.top, area.Width(), area.Height(), flags | SDL_WINDOW_OPENGL));
        if (window) context.reset(SDL_GL_CreateContext(window.get()));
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
    std::unique_ptr<void, Deleter> context;
};

/// Whether the player can take hold of the window's title there.
bool IsWithinReach(const Box& area, const Box& screen) {
    constexpr int Grip = 64;
    const int visible = std::min(area.right, screen.right) - std::max(area.left, screen.left);
    return visible >= Grip && area.top >= screen.top && area.top + Grip <= screen.bottom;
}

/// Where the window opens: in the middle of the first screen, unless the place that it had still exists. It
/// lies within one screen, since others may have gone.
Box FindArea(const Window::Options& options, std::span<const Box> screens) {
    const Box last =
        options.placement ? options.placement->area : Box{0, 0, options.size.width, options.size.height};
    const auto home = std::find_if(
        screens.begin(), screens.end(), [&](const Box& screen) { return IsWithinReach(last, screen); });
    const bool isKept = options.placement && home != screens.end();
    const Box& screen = isKept ? *home : screens.front();

    const Size smallest = options.smallest;
    const int width = std::clamp(last.Width(), smallest.width, std::max(smallest.width, screen.Width()));
    const int height = std::clamp(last.Height(), smallest.height, std::max(smallest.height, screen.Height()));
    int left = screen.left + (screen.Width() - width) / 2;
    int top = screen.top + (screen.Height() - height) / 2;
    if (isKept) {
        left = std::max(std::min(last.left, screen.right - width), screen.left);
        top = std::max(std::min(last.top, screen.bottom - height), screen.top);
    }
    return {left, top, left + width, top + height};
}

/// Without panels and docks.
std::vector<Box> FindScreens() {
    std::vector<Box> screens;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
        SDL_Rect area;
        if (SDL_GetDisplayUsableBounds(i, &area) == 0)
            screens.push_back({area.x, area.y, area.x + area.w, area.y + area.h});
    }
    if (screens.empty()) screens.push_back({0, 0, 1920, 1080});
    return screens;
}

Size Scaled(Size size, float percent) {
    const auto scaled = [&](int side) {
        return std::max(1, static_cast<int>(static_cast<float>(side) * percent / 100 + 0.01f));
    };
    return {scaled(size.width), scaled(size.height)};
}

/// A window that the player sees.
class ScreenWindow : public Window {
public:
    ScreenWindow(std::unique_ptr<SdlParts> sdl, const Options& options)
        : sdl(std::move(sdl)),
          normalArea(FindArea(options, FindScreens())),
          surface(options.title, normalArea, SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI),
          window(surface.Get()) {
        ReadSize();
        SDL_SetWindowMinimumSize(window, options.smallest.width, options.smallest.height);
        // Wayland makes a window that nobody sees wait for long. It never tears a picture anyway.
        SetVerticalSync(!isOnWayland);
        SwitchTextInput();
        const Placement placement = options.placement.value_or(Placement());
        comesBackMaximised = placement.isFullScreen && placement.isMaximised;
        if (placement.isMaximised && !placement.isFullScreen) SDL_MaximizeWindow(window);
        // Not earlier: a window that is created so can't leave it.
        if (placement.isFullScreen) ScreenWindow::SetFullScreen(true);
    }

    Renderer& GetRenderer() override { return renderer; }

    Size GetSize() const override { return size; }
    void SetRenderScale(float percent) override {
        renderScale = std::clamp(percent, 1.0f, 100.0f);
        ScaleSize();
    }
    void SetSize(Size asked) override {
        comesBackMaximised = false;
        SetFullScreen(false);
        if (GetState() != State::Normal) SDL_RestoreWindow(window);
        SDL_SetWindowSize(window, ToUnits(asked.width), ToUnits(asked.height));
    }
    Size GetDisplaySize() const override {
        SDL_DisplayMode mode;
        if (SDL_GetDesktopDisplayMode(std::max(SDL_GetWindowDisplayIndex(window), 0), &mode) != 0)
            return size;
        return {ToPixels(mode.w), ToPixels(mode.h)};
    }

    bool IsFullScreen() const override { return SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }
    void SetFullScreen(bool full) override {
        if (full == IsFullScreen()) return;
        const bool isMaximised = GetState() == State::Maximised;
        if (full && isMaximised) comesBackMaximised = true;
        // On Wayland, a maximised window comes back from full screen larger than the screen, and some
        // desktops end the program for that.
        if (full && isMaximised && isOnWayland) SDL_RestoreWindow(window);
        SDL_SetWindowFullscreen(window, full ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
        PlaceWithoutManager(window, full ? GetArea() : normalArea);
        // Not all window managers remember it.
        if (!full && std::exchange(comesBackMaximised, false)) SDL_MaximizeWindow(window);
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
    Placement GetPlacement() const override {
        const bool isMaximised = comesBackMaximised || SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED;
        return {normalArea, IsFullScreen(), isMaximised};
    }

    std::string GetTitle() const override { return SDL_GetWindowTitle(window); }
    void SetTitle(const std::string& title) override { SDL_SetWindowTitle(window, title.c_str()); }
    void SetIcon(const Image& icon) override {
        constexpr int BytesPerPixel = 4;
        SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(icon.pixels.data()),
                                                                  icon.size.width,
                                                                  icon.size.height,
                                                                  8 * BytesPerPixel,
                                                                  BytesPerPixel * icon.size.width,
                                                                  SDL_PIXELFORMAT_RGBA32);
        SDL_SetWindowIcon(window, picture);
        SDL_FreeSurface(picture);
    }

    void SetTextInput(const Box& area) override {
        isTyping = area.Width() > 0 && area.Height() > 0;
        if (isTyping) {
            const SDL_Rect units = {
                ToUnits(area.left), ToUnits(area.top), ToUnits(area.Width()), ToUnits(area.Height())};
            SDL_SetTextInputRect(&units);
        }
        SwitchTextInput();
    }

    void SetVerticalSync(bool on) override { verticalSync = SDL_GL_SetSwapInterval(on) == 0 && on; }
    bool GetVerticalSync() const override { return verticalSync; }
    void Present() override {
        constexpr int64_t LongestStill = 1'000'000'000;
        const int64_t now = Clock::SteadyNanoseconds();
        // In case the window has lost its picture and nobody told.
        if (now - lastShown >= LongestStill) renderer.ForgetShownFrame();
        if (renderer.EndFrame()) {
            if (size != pixels) renderer.Enlarge(pixels);
            SDL_GL_SwapWindow(window);
            lastShown = now;
        }
        WatchArea();
    }

    void Take(const SDL_Event& event) override {
        if (event.type == SDL_QUIT && HasLostWayland(window)) EndWithTheScreen();
        if (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP) SwitchTextInput();
        if (event.type != SDL_WINDOWEVENT) return;
        ReadSize();
        renderer.ForgetShownFrame();
        KeepMaximised(event.window.event);
    }
    float GetScale() const override { return scale; }

private:
    /// Only text tells which sign a key makes with Shift. Else it's off, since an input method would take the
    /// keys that steer the game.
    void SwitchTextInput() {
        const bool isWanted = isTyping || (SDL_GetModState() & KMOD_SHIFT) != 0;
        if (isWanted == (SDL_IsTextInputActive() == SDL_TRUE)) return;
        isWanted ? SDL_StartTextInput() : SDL_StopTextInput();
    }
    /// SDL forgets it while the window is minimised.
    void KeepMaximised(uint8_t change) {
        if (change == SDL_WINDOWEVENT_MINIMIZED && wasMaximised) comesBackMaximised = true;
        const bool isBack = change == SDL_WINDOWEVENT_RESTORED && !IsFullScreen();
        if (isBack && std::exchange(comesBackMaximised, false)) SDL_MaximizeWindow(window);
        if (GetState() != State::Minimised) wasMaximised = GetState() == State::Maximised;
    }
    void ReadSize() {
        Size newUnits, newPixels;
        SDL_GetWindowSize(window, &newUnits.width, &newUnits.height);
        SDL_GL_GetDrawableSize(window, &newPixels.width, &newPixels.height);
        if (newUnits.width <= 0 || newPixels.width <= 0 || newPixels.height <= 0) return;
        if (GetState() == State::Minimised && size != Size()) return;
        units = newUnits;
        pixels = newPixels;
        ScaleSize();
    }
    void ScaleSize() {
        size = Scaled(pixels, renderScale);
        scale = static_cast<float>(size.width) / static_cast<float>(units.width);
    }
    /// As SDL knows it.
    Box GetArea() const {
        Box area;
        SDL_GetWindowPosition(window, &area.left, &area.top);
        SDL_GetWindowSize(window, &area.right, &area.bottom);
        return {area.left, area.top, area.left + area.right, area.top + area.bottom};
    }
    /// An area counts only once it has stood for a frame: some window managers enlarge a window before they
    /// say that it is maximised.
    void WatchArea() {
        if (IsFullScreen() || GetState() != State::Normal) return;
        const Box area = GetArea();
        if (std::exchange(lastArea, area) != area) return;

        // A window is opened by the corner of its frame.
        int top = 0, left = 0;
        SDL_GetWindowBordersSize(window, &top, &left, nullptr, nullptr);
        normalArea = {area.left - left, area.top - top, area.right - left, area.bottom - top};
    }
    int ToUnits(int pixels) const {
        return static_cast<int>(std::lround(static_cast<float>(pixels) / scale));
    }
    int ToPixels(int units) const { return static_cast<int>(std::lround(static_cast<float>(units) * scale)); }

    std::unique_ptr<SdlParts> sdl;
    const bool isOnWayland = std::string_view(SDL_GetCurrentVideoDriver()) == "wayland";
    Box normalArea, lastArea;   // in the system's units
    bool wasMaximised = false;  // when last seen
    bool isTyping = false;
    bool comesBackMaximised = false;  // from full screen, or from being minimised
    Surface surface;
    SDL_Window* window;
    GlRenderer renderer;
    Size units, pixels;       // of the window, as the system counts it and as it is
    Size size;                // that is drawn on
    float renderScale = 100;  // percent
    float scale = 1;
    bool verticalSync = false;
    int64_t lastShown = 0;  // in `Clock::SteadyNanoseconds`
};

/// Stands in where there is no screen, or none is wanted. Obeys at once, and follows events that are posted.
class ScreenlessWindow : public Window {
public:
    ScreenlessWindow(std::unique_ptr<SdlParts> sdl, const Options& options)
        : sdl(std::move(sdl)),
          display{std::max(options.size.width, 1920), std::max(options.size.height, 1080)},
          smallest(options.smallest),
          title(options.title) {
        if (options.visible) {
            const Box whole = {0, 0, display.width, display.height};
            surface = std::make_unique<Surface>(title, whole, 0);  // can't grow later
            renderer = std::make_unique<GlRenderer>();
        } else {
            renderer = std::make_unique<RecordingRenderer>();
        }
        const Box screens[] = {{0, 0, display.width, display.height}};
        normalArea = FindArea(options, screens);
        const Placement placement = options.placement.value_or(Placement());
        Arrange(placement.isFullScreen, placement.isMaximised ? State::Maximised : State::Normal);
    }

    Renderer& GetRenderer() override { return *renderer; }

    Size GetSize() const override { return size; }
    void SetRenderScale(float percent) override {
        renderScale = std::clamp(percent, 1.0f, 100.0f);
        size = Scaled(pixels, renderScale);
    }
    void SetSize(Size asked) override { Resize(Scaled(asked, 100 * 100 / renderScale)); }
    Size GetDisplaySize() const override { return Scaled(display, renderScale); }

    bool IsFullScreen() const override { return fullScreen; }
    void SetFullScreen(bool full) override { Arrange(full, state); }
    State GetState() const override { return state; }
    void SetState(State asked) override { Arrange(fullScreen, asked); }
    bool HasFocus() const override { return focused; }
    Placement GetPlacement() const override { return {normalArea, fullScreen, state == State::Maximised}; }

    std::string GetTitle() const override { return title; }
    void SetTitle(const std::string& text) override { title = text; }
    void SetIcon(const Image&) override {}
    void SetTextInput(const Box&) override {}

    void SetVerticalSync(bool on) override { verticalSync = on; }
    bool GetVerticalSync() const override { return verticalSync; }
    void Present() override {
        if (renderer->EndFrame() && surface) SDL_GL_SwapWindow(surface->Get());
    }

    void Take(const SDL_Event& event) override {
        if (event.type != SDL_WINDOWEVENT) return;
        switch (event.window.event) {
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                return Resize({event.window.data1, event.window.data2});
            case SDL_WINDOWEVENT_MOVED:
                return Move(event.window.data1, event.window.data2);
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
    float GetScale() const override { return renderScale / 100; }

private:
    void Resize(Size asked) {
        normalArea.right = normalArea.left + std::clamp(asked.width, smallest.width, display.width);
        normalArea.bottom = normalArea.top + std::clamp(asked.height, smallest.height, display.height);
        Arrange(false, State::Normal);
    }
    void Move(int left, int top) {
        normalArea = {left, top, left + normalArea.Width(), top + normalArea.Height()};
    }
    void Arrange(bool full, State newState) {
        fullScreen = full;
        state = newState;
        if (state == State::Minimised) return;
        const bool fills = fullScreen || state == State::Maximised;
        pixels = fills ? display : Size{normalArea.Width(), normalArea.Height()};
        size = Scaled(pixels, renderScale);
    }

    std::unique_ptr<SdlParts> sdl;
    std::unique_ptr<Surface> surface;
    std::unique_ptr<Renderer> renderer;
    Size display, smallest;
    Box normalArea;
    Size pixels;              // of the window
    Size size;                // that is drawn on
    float renderScale = 100;  // percent
    std::string title;
    State state = State::Normal;
    bool fullScreen = false;
    bool focused = true;
    bool verticalSync = true;
};

}  // namespace

std::unique_ptr<Window> Window::Open(const Options& options) {
    auto sdl = std::make_unique<SdlParts>(options.visible ? SDL_INIT_VIDEO : SDL_INIT_EVENTS);
    if (!options.visible) return std::make_unique<ScreenlessWindow>(std::move(sdl), options);
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen")
        return std::make_unique<ScreenWindow>(std::move(sdl), options);

    if (!SDL_GetHint(SDL_HINT_VIDEODRIVER))  // it falls back to this one by itself
        throw Error("There is no screen to open a window on. Please start Concourse from a desktop.");
    // No window has the focus there, and without it pads would not be heard.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    return std::make_unique<ScreenlessWindow>(std::move(sdl), options);
}

void Window::KeepScreenOn(bool on) {
    on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void Window::ShowError(const std::string& message) {
    const InterruptibleWait wait;
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Concourse", message.c_str(), nullptr);
}

}  // namespace engine
