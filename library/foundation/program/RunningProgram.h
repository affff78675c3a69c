#pragma once

#include <atomic>
#include <cstdint>

namespace vorel {

/// What everybody may ask of the program while it runs. The host keeps it. Any thread.
class RunningProgram {
public:
    /// Frames since the start, without those of a pause; 0 without a host.
    static int32_t GetFrameCount() { return frameCount; }
    /// False in tools and in many tests.
    static bool HasHost() { return hosted; }
    /// Whether the end has begun. False without a host.
    static bool IsExiting() { return exiting; }
    /// Has the host end the program, as `AppHost::BeginExit` does; nothing without one.
    static void BeginExit() {
        if (beginExit) beginExit();
    }
    /// The player wants the program to end. False: the application sees to that itself, and may ask first.
    static bool MayEnd() { return !mayEnd || mayEnd(); }
    /// From now on the program pauses while another window has the focus: for a page of the web that is read.
    static void PauseWithFocus() { pausesWithFocus = true; }

private:
    friend class AppHost;

    static inline std::atomic<bool> hosted = false;
    static inline std::atomic<int32_t> frameCount = 0;
    static inline std::atomic<bool> exiting = false;
    static inline std::atomic<bool> pausesWithFocus = false;
    static inline void (*beginExit)() = nullptr;
    static inline bool (*mayEnd)() = nullptr;
};

}  // namespace vorel
