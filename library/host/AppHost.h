#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <exception>
#include <functional>
#include <limits>
#include <memory>
#include <span>
#include <string>

#include "engine/Application.h"
#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"
#include "library/host/HostDialog.h"
#include "library/host/HostTimer.h"

namespace vorel {

class DeviceCanvas;
class ScreenStack;
class StartupLogo;
struct Setting;

/// The program as the engine's frame loop drives it: starts the library, steps and draws the screens, and
/// ends everything in good order. An application derives from it and fills in the hooks.
///
/// An error that reaches it is told to the player, once, and ends the program.
class AppHost : public engine::Host {
public:
    AppHost();
    ~AppHost() override;
    AppHost(const AppHost&) = delete;
    AppHost& operator=(const AppHost&) = delete;

    /// Null before the application is made: in tools and in many tests.
    static AppHost* GetInstance();
    static ScreenStack* GetCurrentScreenStack();

    // Hooks of the application

    /// Null: none, which ends the program.
    virtual ScreenStack* GetScreenStack() { return GetCurrentScreenStack(); }
    /// What it sets in `GameConfig`.
    virtual std::span<const Setting> GetConfigSource() const { return {}; }
    virtual void OnPrepare() {}   // with the settings, before the device
    virtual void OnAppStart() {}  // opens the first screen
    /// The step of a frame: that of the screens, which also say how many frames a second they want.
    virtual void OnFrame();
    /// Draws the frame. False: nothing was drawn, and the last one stays on the screen.
    virtual bool OnGuiDraw();
    virtual void OnFocusGained() {}
    virtual void OnPause() {}
    virtual void OnResume() {}
    virtual void OnAppQuit() {}  // the last chance to save; the preferences are written after it

    /// Frames since the start; 0 without a host. Any thread.
    static int32_t GetFrameCount();

    // Size and scale

    /// The size, in units, that screens are made for.
    static IntPair GetBaseSize() { return baseSize; }
    static void SetBaseSize(int32_t width, int32_t height) { baseSize = {width, height}; }
    // The display, in pixels. The canvas is the part of the screen that the library draws on. Any thread.
    static int32_t GetCanvasWidth();
    static int32_t GetCanvasHeight();
    /// How many hundredths of a pixel a unit of the device takes; 100 without a host.
    static float GetLayoutScale(bool ignoreOverride = false);
    /// A scale in place of the one that fits the canvas, for a window drawn on all its pixels; NaN: none.
    void SetScaleOverride(float percent) { scaleOverride = percent; }
    /// Keeps the canvas of very wide screens at 5:2.
    static void SetCapCanvasWidth(bool on) { capCanvasWidth = on; }
    static bool GetCapCanvasWidth() { return capCanvasWidth; }
    /// Draws on fewer pixels than the window has, in percent of its width and height. Any thread.
    void SetRenderScale(float percent);
    float GetRenderScale() const { return renderScale; }
    /// In quarter turns; a desktop lies on its side.
    static int32_t GetScreenOrientation() { return 1; }
    static void SetScreenOrientation(int32_t /*quarterTurns*/) {}
    static bool IsLandscape() { return true; }

    // Window and keys

    /// How the window is to be opened: as it was left.
    static engine::Window::Options GetWindowOptions();
    /// Whether keys come to this program. True where there is no window.
    static bool IsWindowActive();
    /// Whether the player has the Shift keys, with Q and E, press the first two commands.
    static bool ShiftKeysAsButtons();
    /// The same for the Control keys.
    static bool ControlKeysAsButtons();

    HostDialog& GetDialog() { return dialog; }
    /// The `HostDialog::Mode` of that dialog.
    static int32_t GetPromptMode();
    /// The player wants to leave it. Returns its mode.
    int32_t BackOutOfDialog() { return dialog.BackOutOfDialog(); }

    // Pause and end

    /// The screens are told and stand still, or go on.
    void SetPaused(bool on);
    /// From now on the program pauses while another window has the focus: for a page of the web that is read.
    void PauseWithFocus() { pausesWithFocus = true; }
    /// Closes all screens and lets sleeping threads end. The program itself ends in one of the next frames.
    /// Any thread.
    void BeginExit();
    bool IsExiting() const { return exitStarted; }
    /// Whether an error ends the program.
    bool HasFailed() const { return failed; }
    /// Tells the player, the first time, and begins the exit.
    void ReportFatalError(const std::exception& error);
    /// No screen catches up on the time that something else took, such as a dialog of the system.
    void ResetStackTiming();

    /// Waits until the condition holds, while work for the main thread goes on. False when the time (ms, 0:
    /// no limit) has passed.
    static bool WaitUntil(const std::function<bool()>& condition, int64_t pollMs, int64_t timeoutMs);
    /// Whether the main thread is inside `WaitUntil`.
    static bool IsWaiting();

    HostTimer& GetTimer() { return timer; }
    /// Sends what is queued for the server on a worker, if anything is.
    static void StartWebWorker();

protected:
    /// For what the program's own windows can't tell: a box of the system.
    virtual void ShowMessage(const std::string& message);

private:
    using RealTime = std::chrono::steady_clock::time_point;  // goes on while a test stops the clock

    // From the engine
    void OnStart() final;
    void OnUpdate() final;
    void OnLateUpdate() final;
    void OnTouch() final;
    bool OnRepaint() final;
    void OnQuit() final;
    void OnFocus(bool gained) final;
    void OnStateChange(engine::Window::State state) final;
    void OnCloseRequest() final;

    // Startup.cpp
    void Start();
    void CheckFolders();

    // FrameLoop.cpp
    void Step();
    bool Draw();

    // DrawReports.cpp
    static void WriteDrawReports();

    // HostWindow.cpp
    void DressWindow();
    void WatchScreenSize();
    void ToggleFullScreen();
    static void StorePlacement();

    // Ending.cpp
    bool CheckExitWhenEmpty();
    void EndOnRequest();
    static bool EndThreads();
    [[noreturn]] static void Abandon();

    HostTimer timer;
    std::unique_ptr<DeviceCanvas> device;
    HostDialog dialog;
    std::unique_ptr<StartupLogo> startupLogo;  // while it is shown
    std::atomic<int32_t> frameCount = 0;
    bool paused = false;
    bool pausesWithFocus = false;

    IntPair screenSize;                                                          // pixels, as last seen
    std::atomic<float> renderScale = 100;                                        // percent
    std::atomic<float> scaleOverride = std::numeric_limits<float>::quiet_NaN();  // percent

    std::atomic<RealTime> exitTime = RealTime();  // when the exit began
    std::atomic<bool> exitStarted = false;
    bool failed = false;

    static inline std::atomic<bool> capCanvasWidth = false;
    static inline IntPair baseSize = {240, 240};
};

}  // namespace vorel
