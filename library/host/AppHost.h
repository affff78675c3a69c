#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <exception>
#include <filesystem>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/Application.h"
#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"
#include "library/host/FrameListeners.h"
#include "library/host/HostDialog.h"
#include "library/host/HostTimer.h"

namespace vorel {

class DeviceCanvas;
class ImageTexture;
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
    /// The content of a `RenderLayer` could not be drawn, and its last picture stays. Told once, until that
    /// layer has been drawn again; called while the frame is drawn.
    virtual void OnLayerError(std::exception_ptr /*error*/) {}
    virtual void OnFocusGained() {}
    virtual void OnFocusLost() {}  // not in `GameConfig::DesktopMode`
    virtual void OnPause() {}
    virtual void OnResume() {}
    virtual void OnAppQuit() {}  // the last chance to save; the preferences are written after it
    /// The player has held the pad's left bumper or trigger for four seconds on the screen that `IsTitle`.
    /// Opens what its menu doesn't offer.
    virtual void OnTitleShortcut() {}

    /// What the platform's host has started the program with.
    static std::vector<Text> GetLaunchArguments();
    /// All files and folders in it; nothing when there is no such folder. A file that is in the target
    /// already raises an `IoError`.
    static void CopyDirectory(const std::filesystem::path& source, const std::filesystem::path& target);

    // Frames

    /// Frames since the start, without those of a pause; 0 without a host. Any thread.
    static int32_t GetFrameCount();
    /// Has it called after the step of each frame, once for each owner. Any thread, like the next.
    void AddFrameListener(const void* owner, FrameListeners::Listener listener) {
        frameListeners.Add(owner, std::move(listener));
    }
    void RemoveFrameListener(const void* owner) { frameListeners.Remove(owner); }
    /// Runs the work at once during the step of a frame. False: it waits for the next one.
    bool RunInFrame(std::function<void()> work);
    /// A whole frame from within the step of another, for code that can't return until a window has closed:
    /// events, queued work, the screens' step (without the application's `OnFrame`) and the drawing. A screen
    /// that waits so is drawn, but not stepped. False: the program ends, so stop waiting. Not while drawing.
    [[nodiscard]] bool RunNestedFrame();
    /// Whether the frame is being drawn, or a layer.
    bool IsInGuiPass() const;

    // For developers
    int64_t GetUpdateMillis() const { return updateMillis; }    // that the last step took
    int64_t GetGuiPassMillis() const { return guiPassMillis; }  // from the stamp to the last drawing
    void StampActivity();
    static std::vector<Ref<ImageTexture>> GetLiveTextures();
    /// While it is on and there is a picture, that is shown in place of the screens, which stand still.
    void SetOverlay(bool on) { overlayOn = on; }
    /// Another program will put the picture into "overlay.png" in the cache's folder, from where it is taken.
    void ExpectOverlayFile() { overlayFileExpected = true; }

    // Size and scale

    /// The size, in units, that screens are made for.
    static IntPair GetBaseSize() { return baseSize; }
    static void SetBaseSize(int32_t width, int32_t height) { baseSize = {width, height}; }
    // The display, in pixels. The canvas is the part of the screen that the library draws on. Any thread.
    static int32_t GetCanvasWidth();
    static int32_t GetCanvasHeight();
    /// The size that the canvas would have without the render scale.
    int32_t GetLogicalCanvasWidth() const { return WithoutRenderScale(GetCanvasWidth()); }
    int32_t GetLogicalCanvasHeight() const { return WithoutRenderScale(GetCanvasHeight()); }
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
    /// The smallest render scale from 50 on at which the shorter side has a multiple of 240 pixels.
    float GetPixelPerfectScale() const;
    /// Whether the screen's height changed in the first 20 frames, as when a phone hides its bars.
    bool GetStartupResized() const { return startupResized; }
    void SetStartupResized(bool on) { startupResized = on; }
    /// In quarter turns; a desktop lies on its side.
    static int32_t GetScreenOrientation() { return 1; }
    static void SetScreenOrientation(int32_t /*quarterTurns*/) {}
    static bool IsLandscape() { return true; }

    // Window and keys

    /// How the window is to be opened: as it was left.
    static engine::Window::Options GetWindowOptions();
    /// Whether keys come to this program. True where there is no window.
    static bool IsWindowActive();
    static Text GetWindowTitle();  // null: there is no window
    static void SetWindowTitle(const Text& title);
    /// The title that the window was opened with, in the player's language.
    void ApplyTranslatedTitle();
    /// The device's hover point; nothing while the pointer is outside the window.
    static std::optional<FloatVector2> GetPointerPosition();
    /// For whatever covers the program for a while: what the player presses for that is not for the screens.
    void LockInputOnFocusLoss(bool active);
    /// Whether the player has the Shift keys, with Q and E, press the first two commands.
    static bool ShiftKeysAsButtons();
    /// The same for the Control keys.
    static bool ControlKeysAsButtons();
    /// One more stored choice about keys, whose meaning is the application's. On at first.
    static bool ThirdKeyLayoutSwitch();

    /// On while an input method has the keys, which are then not for the host's dialog. That of the system
    /// turns it on by itself.
    static bool GetNavigationSwitch();
    static void SetNavigationSwitch(bool on) { navigationSwitch = on; }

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
    /// Whether the exit begins by itself once the last screen has closed.
    static bool GetExitWhenEmpty() { return exitWhenEmpty; }
    static void SetExitWhenEmpty(bool on) { exitWhenEmpty = on; }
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
    /// Sleeps for so long at least, in steps of 50 ms, and keeps the views laid out.
    static void SleepWithInput(int32_t milliseconds);
    /// Keeps the work of a `BackgroundWorkerJob` on the thread that starts it: for looking for faults.
    static inline bool SingleThreadSwitch = false;

    HostTimer& GetTimer() { return timer; }
    /// Sends what is queued for the server on a worker, if anything is.
    static void StartWebWorker();

protected:
    /// For what the program's own windows can't tell: a box of the system.
    virtual void ShowMessage(const std::string& message);

    float requestedScale = 100;  // the render scale at the start, and the highest one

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
    void PaceFrame();

    // PadShortcuts.cpp
    void WatchHeldButtons();

    // OverlayPicture.cpp
    void TakeOverlayFile();
    bool DrawOverlay();

    // DrawReports.cpp
    static void WriteDrawReports();

    // HostWindow.cpp
    void DressWindow();
    int32_t WithoutRenderScale(int32_t pixels) const;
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
    FrameListeners frameListeners;
    bool inFrame = false, inNestedFrame = false, inGuiPass = false;
    bool paused = false;
    bool pausesWithFocus = false;
    Text untranslatedTitle;  // of the window

    // In steady milliseconds
    int64_t updateStart = 0, activityTime = 0;
    int64_t updateMillis = 0, guiPassMillis = 0;
    std::optional<int64_t> holdStart;  // of a pad's button with a shortcut

    Ref<ImageTexture> overlayImage;
    bool overlayOn = false, overlayFileExpected = false;

    IntPair screenSize;  // pixels, as last seen
    bool startupResized = false;
    std::atomic<float> renderScale = 100;                                        // percent
    std::atomic<float> scaleOverride = std::numeric_limits<float>::quiet_NaN();  // percent

    std::atomic<RealTime> exitTime = RealTime();  // when the exit began
    std::atomic<bool> exitStarted = false;
    int32_t exitFrames = 0;  // that have been waited for a page of the web
    bool failed = false;

    static inline std::atomic<bool> capCanvasWidth = false;
    static inline std::atomic<bool> exitWhenEmpty = true;
    static inline bool navigationSwitch = false;
    static inline IntPair baseSize = {240, 240};
};

}  // namespace vorel
