#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>

#include "engine/window/Input.h"
#include "engine/window/Window.h"

namespace engine {

/// Who wants the program to end. Of the two, only the player is sure to be there for a question.
enum class Asker { Player, System };

/// What the frame loop drives, in this order: `OnStart` once; then for each frame `OnUpdate`, `OnLateUpdate`,
/// `OnTouch` if fingers moved, and `OnRepaint`; at last `OnQuit` once.
class Host {
public:
    virtual ~Host() = default;
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnTouch() {}
    /// False: nothing was drawn, and the last frame stays on the screen.
    virtual bool OnRepaint() { return true; }
    virtual void OnQuit() {}

    virtual void OnFocus(bool /*gained*/) {}
    virtual void OnStateChange(Window::State /*state*/) {}
    /// The player wants to close the window. Quits; a host that asks first keeps the window open meanwhile.
    virtual void OnCloseRequest();
    /// The player has pressed Ctrl+C, or the system wants the program to end: a log-out, a closed terminal.
    /// Quits; hosts may save or ask first.
    virtual void OnEndRequest(Asker asker);
    /// The screen is gone, and the program ends when this returns. Nothing can be drawn or asked any more.
    virtual void OnScreenLost() {}
};

/// The running program: its window, its input and its frame loop. There is one at a time; tests may have one
/// after another.
class Application {
public:
    explicit Application(const Window::Options& options);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    /// Null before one is made: in tools and in many tests.
    static Application* Get();

    Window& GetWindow() { return *window; }
    const Input& GetInput() const { return input; }

    /// Frames a second; 0 for as many as there can be. After a late frame the next ones keep their distance.
    void SetFrameRate(int rate) { frameRate = rate; }
    int GetFrameRate() const { return frameRate; }

    /// Writes the next frame that is drawn to a PNG file. A failure is only logged.
    void SaveNextFrame(const std::filesystem::path& file) { frameFile = file; }

    /// Runs until `Quit`, at most for so many frames (-1: for ever).
    void Run(Host& host, int frames = -1);
    /// Ends the loop after this frame.
    void Quit() { quitting = true; }
    bool IsQuitting() const { return quitting; }
    /// Whether anybody has asked for the end in this frame. For those who keep the loop waiting.
    bool IsAskedToQuit() const;
    bool IsRunning() const { return host != nullptr; }

    // The steps of `Run`, for tests; a host may also step a frame within its `OnUpdate`
    void Start(Host& host);
    void StepFrame();  // waits until the frame is due
    void End();

private:
    void AwaitFrame();
    void TakeEvents();
    void SaveFrame(const std::filesystem::path& file);

    std::unique_ptr<Window> window;
    void (*formerInterrupt)(int);  // what Ctrl+C did before
    Input input;
    Host* host = nullptr;  // while running
    int frameRate = 60;
    int64_t nextFrame = 0;  // when it is due, in `Clock::SteadyNanoseconds`
    bool focused = false;   // as the host knows it, like `state`
    Window::State state = Window::State::Normal;
    bool fullScreen = false;
    bool quitting = false;
    std::filesystem::path frameFile;  // empty: the frame isn't saved
};

}  // namespace engine
