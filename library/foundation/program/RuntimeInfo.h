#pragma once

#include <cstdint>

namespace vorel {

/// The running process, as far as the device tells of it.
class RuntimeInfo {
public:
    // In bytes; 0 where the device has no figure, as here
    static int64_t GetFreeMemory() { return 0; }
    static int64_t GetTotalMemory() { return 0; }

    // Nothing asks for these now

    /// Ends the process at once: nothing is saved. The orderly way is `AppHost::BeginExit`.
    [[noreturn]] static void Exit(int32_t status);
    /// Gives memory that is no longer in use back to the system. Takes milliseconds: not for every frame.
    static void CollectGarbage();
};

}  // namespace vorel
