#pragma once

#include <cstdint>

namespace vorel {

class LibraryScreen;

/// Records the player's input and plays it back.
class InputRecordReplay {
public:
    /// Not 0 while a recording is played back, which leaves the stored files alone.
    static int32_t GetActiveMode() { return 0; }
    static void OnScreenPushed(const LibraryScreen&) {}
};

}  // namespace vorel
