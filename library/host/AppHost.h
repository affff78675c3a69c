#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <exception>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/program/Application.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/screens/HostTimer.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/host/FrameListeners.h"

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
    using Asker = engine::Asker;
    /// Somebody wants the program to end, and the screens are still open. False: not yet. The application
    /// saves or asks first, and then calls `BeginExit` itself.
    virtual bool MayEnd(Asker /*asker*/) { return true; }
    virtual void OnAppQuit() {}  // the last chance to save; the preferences are written after it
    /// The player has held the pad's left bumper or trigger for four seconds on the screen that `IsTitle`.
    /// Opens what its menu doesn't offer.
    virtual void OnTitleShortcut() {}

    // Frames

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

    // Size and scale

    /// Draws on fewer pixels than the window has, in percent of its width and height. Any thread.
    void SetRenderScale(float percent);
    /// In quarter turns; a desktop lies on its side.
    static int32_t GetScreenOrientation() { return 1; }
    static void SetScreenOrientation(int32_t /*quarterTurns*/) {}

    // Window and keys

    /// How the window is to be opened: as it was left.
    static engine::Window::Options GetWindowOptions();
    static Text GetWindowTitle();  // null: there is no window
    static void SetWindowTitle(const Text& title);
    /// The title that the window was opened with, in the player's language.
    void ApplyTranslatedTitle();
    /// Whether the screen stays on while the player only looks; not while the window is minimised. Told in
    /// each frame.
    static void KeepScreenOn(bool on);
    /// The player wants to leave the host's dialog. Returns its mode.
    int32_t BackOutOfDialog() { return dialog.BackOutOfDialog(); }

    // Pause and end

    /// The screens are told and stand still, or go on.
    void SetPaused(bool on);
    /// Closes all screens and lets sleeping threads end. The program itself ends in one of the next frames.
    /// Any thread.
    void BeginExit();
    /// How long the end waits for threads that still run: first while the main thread works for them, then
    /// without it. Together less than the two seconds that a player waits for a program to end.
    static inline std::chrono::milliseconds threadsPatience{1000}, lastPatience{400};
    bool IsExiting() const { return RunningProgram::IsExiting(); }
    /// Whether the exit begins by itself once the last screen has closed.
    static void SetExitWhenEmpty(bool on) { exitWhenEmpty = on; }
    /// Whether an error ends the program.
    bool HasFailed() const { return failed; }
    /// Tells the player, the first time, and begins the exit.
    void ReportFatalError(const std::exception& error);
    /// No screen catches up on the time that something else took, such as a dialog of the system.
    void ResetStackTiming();

    /// Sends what is queued for the server on a worker, if anything is.
    static void StartWebWorker();

    // Nothing asks for these now

    // Hooks of the application

    /// What the platform's host has started the program with.
    static std::vector<Text> GetLaunchArguments();
    /// All files and folders in it; nothing when there is no such folder. A file that is in the target
    /// already raises an `IoError`.
    static void CopyDirectory(const std::filesystem::path& source, const std::filesystem::path& target);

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

    /// The size that the canvas would have without the render scale.
    int32_t GetLogicalCanvasWidth() const { return WithoutRenderScale(Display::GetCanvasWidth()); }
    int32_t GetLogicalCanvasHeight() const { return WithoutRenderScale(Display::GetCanvasHeight()); }
    /// The smallest render scale from 50 on at which the shorter side has a multiple of 240 pixels.
    float GetPixelPerfectScale() const;
    /// Whether the screen's height changed in the first 20 frames, as when a phone hides its bars.
    bool GetStartupResized() const { return startupResized; }
    void SetStartupResized(bool on) { startupResized = on; }
    static bool IsLandscape() { return true; }

    // Window and keys

    /// For whatever covers the program for a while: what the player presses for that is not for the screens.
    void LockInputOnFocusLoss(bool active);
    HostDialog& GetDialog() { return dialog; }

    // Pause and end

    static bool GetExitWhenEmpty() { return exitWhenEmpty; }
    /// Sleeps for so long at least, in steps of 50 ms, and keeps the views laid out.
    static void SleepWithInput(int32_t milliseconds);
    HostTimer& GetTimer() { return timer; }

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
    void OnEndRequest(Asker asker) final;
    void OnScreenLost() final;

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
    void ComeForward();

    // Ending.cpp
    bool CheckExitWhenEmpty();
    void SaveAll();
    void EndOnRequest();
    static bool EndThreads();
    [[noreturn]] static void Abandon();

    HostTimer timer;
    std::unique_ptr<DeviceCanvas> device;
    HostDialog dialog;
    std::unique_ptr<StartupLogo> startupLogo;  // while it is shown
    FrameListeners frameListeners;
    bool inFrame = false, inNestedFrame = false, inGuiPass = false;
    bool paused = false;
    Text untranslatedTitle;  // of the window

    // In steady milliseconds
    int64_t updateStart = 0, activityTime = 0;
    int64_t updateMillis = 0, guiPassMillis = 0;
    std::optional<int64_t> holdStart;  // of a pad's button with a shortcut

    Ref<ImageTexture> overlayImage;
    bool overlayOn = false, overlayFileExpected = false;

    IntPair screenSize;  // pixels, as last seen
    bool startupResized = false;
    bool togglesFullScreen = false;  // when the keys for it are let go

    std::atomic<RealTime> exitTime = RealTime();  // when the exit began
    int32_t exitFrames = 0;                       // that have been waited for a page of the web
    bool failed = false;

    static inline std::atomic<bool> exitWhenEmpty = true;
};

}  // namespace vorel
