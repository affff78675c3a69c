#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "library/foundation/Ref.h"
#include "library/host/LibraryScreen.h"

namespace vorel {

/// The open screens and windows, from the bottom to the top. The newest stack is the program's.
class ScreenStack {
public:
    ScreenStack();
    virtual ~ScreenStack();
    ScreenStack(const ScreenStack&) = delete;
    ScreenStack& operator=(const ScreenStack&) = delete;

    /// Null before the first stack is made.
    static ScreenStack* GetInstance();

    /// Makes the screen the only open one.
    void Push(const Ref<LibraryScreen>& screen);

    int32_t GetCount() const { return static_cast<int32_t>(screens.size()); }
    const Ref<LibraryScreen>& GetAt(int32_t index) const;
    /// Null when no screen is open.
    Ref<LibraryScreen> GetTop() const;
    /// The screen that is being called right now, else the top one.
    Ref<LibraryScreen> GetCurrent() const;

    /// Tells every live screen, from the top down, until one takes the event.
    static void PostAppEvent(const AppEvent& event);
    /// The player wants to go back. When no screen takes it, `quit` leads to the end of the program.
    void HandleBackKey(bool quit);
    /// The pad moves a pointer from now on.
    virtual void OnCursorShown() {}

    /// A worker changes the stack, or is about to.
    bool IsBusy() const { return false; }
    bool IsSuspended() const { return false; }
    bool IsScreenshotRunning() const { return false; }
    /// Milliseconds, higher in each pass. Any thread.
    int64_t GetFrameClock() const { return frameClock; }

    // For workers that need the screens to stand still

    /// From now on no new pass begins, until as many calls of `EndBackgroundWork` have come.
    void BeginBackgroundWork();
    /// Returns for how many milliseconds the last of several held a pass up, else 0.
    int64_t EndBackgroundWork();
    /// Waits until no pass runs: the present one has ended, or the next one is held up. False when the main
    /// thread is itself waiting inside a pass.
    bool WaitForPassEnd();

protected:
    // What every pass does first and last

    /// Waits for background work to end, and steps the frame clock.
    void BeginPass();
    void EndPass();

private:
    bool IsHeldUp();

    std::vector<Ref<LibraryScreen>> screens;
    Ref<LibraryScreen> current;

    std::atomic<int64_t> frameClock = 0;
    std::atomic<int64_t> endedPasses = 0;
    std::mutex workMutex;  // guards the two below
    int32_t backgroundWorkCount = 0;
    int64_t heldUpSince = 0;  // steady milliseconds; 0: no pass is held up
    bool backRequested = false;  // by the player, and no screen took it
};

}  // namespace vorel
