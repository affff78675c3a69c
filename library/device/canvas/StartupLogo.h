#pragma once

#include <cstdint>

namespace vorel {

/// The maker's logo, shown for three seconds while the program starts. For so long it sets the engine's pace.
class StartupLogo {
public:
    StartupLogo();
    ~StartupLogo();
    StartupLogo(const StartupLogo&) = delete;
    StartupLogo& operator=(const StartupLogo&) = delete;

    void Draw();
    bool IsDone() const { return isDone; }

    // Nothing asks for these now

    void SetDone(bool done) { isDone = done; }

private:
    int64_t startTime = 0;  // milliseconds since 1970; 0: not yet drawn
    bool savedVerticalSync;
    int savedFrameRate;
    bool isDone = false;
};

}  // namespace vorel
