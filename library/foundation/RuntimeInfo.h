#pragma once

#include <cstdint>
#include <cstdlib>

namespace vorel {

/// The running process, as far as the device tells of it.
class RuntimeInfo {
public:
    [[noreturn]] static void Exit(int32_t status) { std::exit(status); }

    // In bytes; 0 where the device has no figure, as here
    static int64_t GetFreeMemory() { return 0; }
    static int64_t GetTotalMemory() { return 0; }
};

}  // namespace vorel
