#pragma once

#include <atomic>
#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

class Graphics2D;

/// Has the platform's host carry out a request, and lets a worker wait for its end while the player sees a
/// small box over all screens.
class HostRequestWait {
public:
    // What the host answers; anything else means that no request is running.
    static constexpr int32_t NotReady = 0;  // the host itself
    static constexpr int32_t Active = 1;
    static constexpr int32_t InProgress = 2;

    /// For the screens, over everything. Main thread only.
    static void DrawOverlay(Graphics2D& g);

    // Nothing asks for these now

    /// Of "a@b", the first base language takes "a", all others "b".
    HostRequestWait& SetKey(const Text& text);
    const Text& GetKey() const { return key; }
    /// Raises a `NullError` without a key.
    void Start() const;
    /// Returns the status once the request has ended; a host that isn't ready gets 20 seconds. For workers,
    /// which the program's end releases as from any sleep.
    static int32_t Wait();
    static int32_t GetStatus();
    static bool IsActive();
    static void ClearWaiting();  // takes the box away
    /// Whether the player sees how long a build for phones still waits before it asks.
    static void SetCountdownEnabled(bool on) { countdownEnabled = on; }

private:
    enum class Box { None, Waiting, Countdown };
    class ShownBox;

    static void DrawCountdown(Graphics2D& g, float scale);
    static void DrawWaiting(Graphics2D& g, float scale);

    static inline std::atomic<Box> box = Box::None;
    static inline std::atomic<int64_t> countdownStart = 0;  // steady milliseconds
    static inline std::atomic<bool> countdownEnabled = true;

    Text key;
};

}  // namespace vorel
