#include "game/field/FramePacer.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "game/context/values/Random.h"

namespace game {
namespace {

constexpr int WantedRate = 20;
constexpr int GoodRate = 18;  // and more: nothing is made up for
constexpr int PoorRate = 12;  // and less: every frame counts twice

constexpr int64_t SecondMillis = 1000;
/// A second that ends later than this was cut short by a window, and tells nothing of the machine.
constexpr int64_t LongestLateness = 500;

}  // namespace

void FramePacer::Reset() {
    secondEnd = 0;
    framesInSecond = 0;
    history = {};
    nextInHistory = 0;
}

void FramePacer::MeasureFrameRate(int64_t nowMillis, Random& random) {
    if (nowMillis <= secondEnd) {
        ++framesInSecond;
        return;
    }
    const int frames = std::exchange(framesInSecond, 1);
    const int64_t lateness = nowMillis - std::exchange(secondEnd, nowMillis + SecondMillis);
    if (frames == 0 || lateness > LongestLateness) return;

    history[nextInHistory] = frames;
    nextInHistory = (nextInHistory + 1) % history.size();
    const auto seconds = std::ranges::count_if(history, [](int count) { return count > 0; });
    ChoosePattern(std::accumulate(history.begin(), history.end(), 1) / static_cast<int>(seconds), random);
}

void FramePacer::ChoosePattern(int framesPerSecond, Random& random) {
    placeInPattern = 0;
    if (framesPerSecond >= GoodRate || framesPerSecond <= PoorRate) {
        pattern.assign(1, framesPerSecond >= GoodRate ? 1 : 2);
        return;
    }
    pattern.assign(framesPerSecond, 1);
    std::fill_n(pattern.begin(), (WantedRate - framesPerSecond) / 2, 2);
    for (int& factor : pattern) std::swap(factor, pattern[random.RandomBelow(framesPerSecond)]);
}

int FramePacer::TakeStepFactor() {
    placeInPattern = (placeInPattern + 1) % pattern.size();
    return pattern[placeInPattern];
}

}  // namespace game
