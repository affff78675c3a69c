#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <limits>

#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"

namespace vorel {

class ScreenStack;

/// The program as the engine's frame loop drives it: starts the library, steps the screens, and ends
/// everything in good order.
class AppHost {
public:
    AppHost();
    virtual ~AppHost();
    AppHost(const AppHost&) = delete;
    AppHost& operator=(const AppHost&) = delete;

    /// Null before the application is made: in tools and in many tests.
    static AppHost* GetInstance();
    static ScreenStack* GetCurrentScreenStack();

    /// Frames since the start; 0 without a host. Any thread.
    static int32_t GetFrameCount();

    /// The size, in units, that screens are made for.
    static IntPair GetBaseSize() { return baseSize; }
    static void SetBaseSize(int32_t width, int32_t height) { baseSize = {width, height}; }

    // The display, in pixels. The canvas is the part of the screen that the library draws on. Any thread.
    static int32_t GetCanvasWidth();
    static int32_t GetCanvasHeight();
    /// How many hundredths of a pixel a unit of the device takes; 100 without a host.
    static float GetLayoutScale(bool ignoreOverride = false);
    /// A fixed scale in place of the one that fits the canvas; NaN: none.
    void SetScaleOverride(float percent) { scaleOverride = percent; }
    /// Keeps the canvas of very wide screens at 5:2.
    static void SetCapCanvasWidth(bool on) { capCanvasWidth = on; }
    static bool GetCapCanvasWidth() { return capCanvasWidth; }
    /// In quarter turns; a desktop lies on its side.
    static int32_t GetScreenOrientation() { return 1; }
    static bool IsLandscape() { return true; }

    /// Whether keys come to this program. True where there is no window.
    static bool IsWindowActive();
    /// Whether the player has the Shift keys, with Q and E, press the first two commands.
    static bool ShiftKeysAsButtons();
    /// The same for the Control keys.
    static bool ControlKeysAsButtons();

    /// The host's own dialog: 0 when none is open, 1 for a text, 2 for a choice.
    static int32_t GetPromptMode() { return 0; }
    /// The player wants to leave that dialog. Returns its mode.
    int32_t BackOutOfDialog() { return GetPromptMode(); }
    /// The player has done something.
    void StampActivity();
    bool IsExiting() const { return false; }

    /// Waits until the condition holds, while work for the main thread goes on. False when the time (ms, 0:
    /// no limit) has passed.
    static bool WaitUntil(const std::function<bool()>& condition, int64_t pollMs, int64_t timeoutMs);
    /// Whether the main thread is inside `WaitUntil`.
    static bool IsWaiting();

    /// Sends what is queued for the server on a worker, if anything is.
    static void StartWebWorker();

private:
    std::atomic<int32_t> frameCount = 0;
    std::atomic<float> scaleOverride = std::numeric_limits<float>::quiet_NaN();  // percent
    int64_t activityTime = 0;                                                    // milliseconds
    static inline std::atomic<bool> capCanvasWidth = false;
    static inline IntPair baseSize = {240, 240};
};

}  // namespace vorel
