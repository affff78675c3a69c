#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "library/foundation/Text.h"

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
    /// How many hundredths of a pixel a unit of the device takes; 100 without a host. Any thread.
    static float GetLayoutScale();

    /// Waits until the condition holds, while work for the main thread goes on. False when the time (ms, 0:
    /// no limit) has passed.
    static bool WaitUntil(const std::function<bool()>& condition, int64_t pollMs, int64_t timeoutMs);
    /// Whether the main thread is inside `WaitUntil`.
    static bool IsWaiting();

    /// Sends what is queued for the server on a worker, if anything is.
    static void StartWebWorker();

private:
    std::atomic<int32_t> frameCount = 0;
    std::atomic<float> layoutScale = 100;
};

}  // namespace vorel
