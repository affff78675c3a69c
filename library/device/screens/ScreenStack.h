#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "library/device/screens/LibraryScreen.h"
#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/foundation/values/ScopedValue.h"

namespace vorel {

class Graphics2D;
class InputEvents;
class ScreenshotJob;
using ScreenshotReport = std::function<void(const Array<Text>& files)>;

struct ScreenshotOptions {
    bool plain = false;      // into the folder for all languages, not that of the present one
    bool fullScreen = true;  // else the window stays as it is
};

/// The open screens and windows, from the bottom to the top. Steps the one on top, draws those that can be
/// seen, and lets them in and out between the steps. The newest stack is the program's.
///
/// Main thread only, where nothing else is said.
class ScreenStack {
public:
    ScreenStack();
    virtual ~ScreenStack();
    ScreenStack(const ScreenStack&) = delete;
    ScreenStack& operator=(const ScreenStack&) = delete;

    /// Null before the first stack is made. Any thread.
    static ScreenStack* GetInstance();

    // Opening and closing. Any thread: others than the main one wait for it. A screen is listed at once, but
    // entered and left only at the next change, between two steps. Once the program exits, nothing opens.

    enum class ChangeOn { MainThread, Worker };
    /// Closes all others. A screen that lies further down comes to the top as it is; the one that is running
    /// starts anew. `Worker`: the next change runs there, while a loading indicator is shown.
    void Push(const Ref<LibraryScreen>& screen, ChangeOn thread = ChangeOn::MainThread);
    void PostOpen(const Ref<LibraryScreen>& screen) { PostOpenChild(nullptr, screen); }
    /// Directly above the parent; on top without one, or when it isn't live.
    void PostOpenChild(const LibraryScreen* parent, const Ref<LibraryScreen>& screen);
    /// With `below` directly under the parent, or at the bottom.
    void PostOpenRelative(const LibraryScreen* parent, const Ref<LibraryScreen>& screen, bool below);
    void PostClose(const Ref<LibraryScreen>& screen);  // null: the top one
    void CloseTop() { PostClose(nullptr); }

    void OnLabelsSet(const LibraryScreen& screen) const;  // by a screen that is listed

    // At the next change
    void CloseAll();  // but for the library's messages

    int32_t GetCount() const { return static_cast<int32_t>(screens.size()); }
    Ref<LibraryScreen> GetAt(int32_t index) const;
    int32_t IndexOf(const LibraryScreen* screen) const;  // -1: not listed
    // Null when no screen is open
    Ref<LibraryScreen> GetTop() const { return screens.empty() ? nullptr : screens.back(); }
    Ref<LibraryScreen> GetBottom() const { return screens.empty() ? nullptr : screens.front(); }
    /// The screen that is being called right now, else the top one.
    Ref<LibraryScreen> GetCurrent() const { return current ? current : GetTop(); }

    // A frame, for the host: first the one, then the other. A screen steps again only after `Paint`.

    /// Changes screens and steps the top one. An error of a screen's step reaches the caller; the next frame
    /// goes on.
    void RunFrame();
    /// False: nothing was drawn. Errors as in `RunFrame`.
    virtual bool Paint();
    /// Frames a second that the top screen wants, from 1 to 1000. For the engine's frame loop, each frame.
    int32_t GetFrameRate() const;
    void SetDefaultFrameRate(int32_t rate);
    int32_t GetMeasuredFps() const { return measuredFps; }
    /// Nobody catches up on the time since the last frame: the program was away.
    void ClearCatchUp() { catchUpScreen.reset(); }

    // Changes of screens
    bool HasPendingChanges() const;
    /// Enters and leaves the screens that wait for it, here or on a worker. Raises the errors of the latter.
    void ProcessChanges();
    /// A worker changes the stack, or is about to.
    bool IsBusy() const { return IsWorking() || changesOnWorker; }
    void StopWorker();

    // Drawing

    /// Draws the screens. For the view that they appear in.
    void DrawAll(Graphics2D& g);
    /// Draws in place of the library's loading indicator; null: that one.
    using LoadingDrawer = std::function<void(Graphics2D& g, int64_t elapsedMs)>;
    void RequestRepaint() { repaintAll = true; }  // of covered screens too; lost while drawing
    void SkipNextPaint() { skipPaint = true; }

    // Events

    /// Tells every live screen, from the top down, until one takes the event. The exit is told only once.
    void DeliverAppEvent(const AppEvent& event);
    static void PostAppEvent(const AppEvent& event);  // to the program's stack, if there is one
    /// The player wants to go back. When no screen takes it, `quit` leads to the end of the program.
    void HandleBackKey(bool quit = true);
    /// The player wants to end the program, which asks first.
    void RequestBack();
    /// What it asks then, translated. It begins with `LibraryMessageWindow::ExitQuestion`.
    virtual Text GetExitQuestion() const;
    /// The pad moves a pointer from now on. The first time, that is explained.
    virtual void OnCursorShown();

    enum class Phase { Enter, Step, Draw, Resume, Pause, Leave };
    /// Calls the screen's hook for the phase, whose answer it returns; true where there is none. `g` is for
    /// drawing.
    virtual bool CallScreen(LibraryScreen& screen, Phase phase, Graphics2D* g = nullptr);

    // Standing still: the screens are drawn, but take no steps
    void SetSuspended(bool on);
    bool IsSuspended() const { return suspended; }
    void WakeForOnePass();
    void ReleaseFreeze();  // a pass less of a freeze
    bool IsFrozen() const { return frozenPasses > 0; }

    /// Takes a picture for each step while the screens stand still, and keeps them for the player. A step is
    /// the size of the picture, in whose proportions the screens are laid out, and perhaps an addition to its
    /// name: "1280:720,title"; an empty one takes what the view shows. Null: the usual ones.
    ///
    /// `report` gets the files, fewer if something went wrong. While pictures are being taken, it gets none.
    void RequestScreenshots(const Ref<InputEvents>& area, const Array<Text>& steps = nullptr,
                            ScreenshotReport report = nullptr, ScreenshotOptions options = {});
    bool IsScreenshotRunning() const { return screenshots != nullptr; }

    // Nothing asks for these now

    // At the next change
    void CloseDownToBase();  // the windows above the first screen that is drawn when covered

    // Opening and closing
    void BringToTop(const Ref<LibraryScreen>& screen);
    void SendToBottom(const Ref<LibraryScreen>& screen);
    /// The top screen gets an `OnResume`, and no input from before.
    void RestartTop();

    // A frame, for the host

    /// Milliseconds, higher in each pass. Any thread.
    int64_t GetFrameClock() const { return frameClock; }
    /// Gives the pointer to the views, unless the top screen has had it in this frame.
    void PollInput();
    /// Whether a screen takes its second or a later step in a frame.
    bool IsExtraStep() const { return extraStep; }
    /// Has the device vibrate briefly at the end of this frame, and counts as pulsing for so long.
    void StartPulse(int32_t milliseconds);
    void StopPulse() { pulseEnd = 0; }
    bool IsPulsing() const;

    // Drawing

    /// Over what is there, darkened by `alpha`.
    void DrawLoadingIndicator(Graphics2D& g, int32_t alpha, ColorArgb color, const Text& message);
    void SetLoadingDrawer(LoadingDrawer drawer) { loadingDrawer = std::move(drawer); }
    void RequestRepaintNextPaint() { repaintRequested = true; }
    bool IsPaintSkipped() const { return skipPaint; }

    // Events
    bool IsBackRequested() const { return backRequested; }
    /// A screen that is drawn over all others, entered and left at once. Null: none.
    void SetFocus(const Ref<LibraryScreen>& screen);

    // Standing still

    /// For so many passes; nothing above the present screen is shown, and none takes touches.
    void StartFreeze(int32_t passes);
    Ref<LibraryScreen> GetFrozenScreen() const { return IsFrozen() ? frozenScreen : nullptr; }
    /// Steps only in every twentieth pass. For developers.
    void SetThrottled(bool on);
    bool IsThrottled() const { return throttled; }

    // For workers that need the screens to stand still. Any thread.
    /// From now on no new pass begins, until as many calls of `EndBackgroundWork` have come.
    void BeginBackgroundWork();
    /// Returns for how many milliseconds the last of several held a pass up, else 0.
    int64_t EndBackgroundWork();
    /// Waits until no pass runs: the present one has ended, or the next one is held up. False when the main
    /// thread is itself waiting inside a pass.
    bool WaitForPassEnd();

protected:
    // Hooks around the parts of a frame
    virtual void OnPreUpdate();  // reads all input; once a frame, unless another screen comes to the top
    virtual void OnPassEnd() {}  // after the steps
    virtual void OnPaintBegin() {}
    virtual void OnPaintEnd() {}
    virtual void OnUnfreeze() {}
    virtual void OnAppEvent(const AppEvent& /*event*/) {}  // before any screen
    /// The player wants to end the program. True: at once. Asks the player, and goes on.
    virtual bool ShouldExitOnBack();

    /// Takes the screen off the stack at once, without a call of its hooks.
    void Unlist(Ref<LibraryScreen> screen);

private:
    /// Marks a screen as the current one, and holds it: it may close itself meanwhile.
    struct Call : ScopedValue<Ref<LibraryScreen>> {
        [[nodiscard]] Call(ScreenStack& stack, Ref<LibraryScreen> screen)
            : ScopedValue(stack.current, std::move(screen)) {}
    };
    /// What the web client was set to when a screen was pushed first.
    struct ClientSwitch {
        Weak<LibraryScreen> screen;
        bool enabled;
    };
    using Screens = std::vector<Ref<LibraryScreen>>;
    static constexpr int32_t HighestRate = 1000;  // of frames and steps, a second

    // ScreenStack.cpp
    void Open(const LibraryScreen* parent, const Ref<LibraryScreen>& screen, bool below);
    void Close(const Ref<LibraryScreen>& screen);
    LibraryScreen* FindTopOpen() const;  // null: none
    void RestoreClientSwitch(const Ref<LibraryScreen>& screen);
    static void ShowLabels(const LibraryScreen* screen);  // null: none

    // ScreenChanges.cpp
    bool IsWorking() const { return worker && worker.IsRunning(); }
    void ApplyChanges();
    Ref<LibraryScreen> FindChanged(LibraryScreen::State from, const Screens& asked) const;
    bool Change(const Ref<LibraryScreen>& screen, Phase phase);
    void ReportRefusal(const LibraryScreen& screen, Phase phase);
    bool DropScreensAtExit();

    // FramePass.cpp
    bool RunPass();
    void BeginPass();
    void ResumeTop();
    bool AnswerBackRequest();
    bool TakeSteps();
    bool IsBlocked();
    bool StepTop();
    bool PrepareStep(LibraryScreen& top);
    void Step(const Ref<LibraryScreen>& top);
    int32_t CountSteps(const LibraryScreen& top);

    // FramePacing.cpp
    void EndPass();
    bool IsHeldUp();

    // ScreenshotJob.cpp
    void TakeScreenshots();

    // ScreenEvents.cpp
    void AskToExit();
    void Exit();

    // ScreenPainting.cpp
    bool PaintFrame();
    void EndPaint();
    void DrawFocused(Graphics2D& g);
    void DrawScreens(Graphics2D& g, const Screens& drawn);
    void DrawWorkerIndicator(Graphics2D& g);

    Screens screens;
    Ref<LibraryScreen> current;  // is being called
    Ref<LibraryScreen> focused;
    std::vector<ClientSwitch> clientSwitches;
    bool exiting = false;

    // Changes
    bool changing = false;         // on the main thread
    bool changesOnWorker = false;  // the next ones
    ThreadWrapper worker;
    std::exception_ptr workerFailure;  // the worker's until it has ended
    bool refusalReported = false;

    // Steps
    bool layerPlaced = false;  // before its first poll
    bool resumePending = false;
    bool backRequested = false;  // by the player, and no screen took it
    bool exitTold = false;
    bool cursorExplained = false;  // to the player
    bool clientCalled = false;     // in this frame
    bool extraStep = false;
    Weak<LibraryScreen> catchUpScreen;  // on top at the end of the last frame
    int64_t lastFrameEnd = 0;           // steady milliseconds
    int32_t carriedSteps = 0;           // in parts of a step, as many as there are frames a second
    std::atomic<int64_t> frameClock = 0;
    std::atomic<int64_t> endedFrames = 0;

    // Standing still
    bool suspended = false, wokenForOnePass = false;
    int32_t frozenPasses = 0;
    Ref<LibraryScreen> frozenScreen;
    bool throttled = false;
    int32_t throttledPasses = 0;
    std::unique_ptr<ScreenshotJob> screenshots;  // while they are being taken

    // Pace, in steady milliseconds
    int32_t defaultFrameRate = 20;
    int32_t measuredFps = 0, framesInSecond = 0;
    int64_t secondStart = 0;
    int64_t pulseEnd = 0;
    bool pulseRequested = false;
    bool labelsSettled = true;  // else they are shown a pass later

    // Drawing
    bool repaintAll = true;  // covered screens too
    bool repaintRequested = false, skipPaint = false;
    Screens drawnScreens;  // keeps its memory from frame to frame
    LoadingDrawer loadingDrawer;
    int64_t loadingStart = 0;  // steady milliseconds; 0: not yet drawn

    std::mutex workMutex;  // guards the two below
    int32_t backgroundWorkCount = 0;
    int64_t heldUpSince = 0;  // steady milliseconds; 0: no pass is held up
};

}  // namespace vorel
