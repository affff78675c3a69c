#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace game {

class Random;

/// Lets some frames take twice their steps on a machine that can't keep the frame rate, so that the station's
/// clock loses less time.
class FramePacer {
public:
    /// Forgets what it has measured.
    void Reset();
    /// Once a frame.
    void MeasureFrameRate(int64_t nowMillis, Random& random);
    /// By how much the steps of this frame are multiplied.
    int TakeStepFactor();

private:
    void ChoosePattern(int framesPerSecond, Random& random);

    int64_t secondEnd = 0;  // milliseconds
    int framesInSecond = 0;
    std::array<int, 5> history = {};  // frames of the last seconds; 0: not measured
    size_t nextInHistory = 0;
    std::vector<int> pattern = {1};
    size_t placeInPattern = 0;
};

}  // namespace game
