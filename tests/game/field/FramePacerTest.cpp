#include <gtest/gtest.h>

#include "game/context/values/Random.h"
#include "game/field/FramePacer.h"

namespace game {
namespace {

struct Machine {
    /// Answers the steps that were taken.
    int RunFor(int seconds, int framesPerSecond) {
        int steps = 0;
        for (int second = 0; second < seconds; ++second, now += 1001)
            for (int frame = 0; frame < framesPerSecond; ++frame) {
                pacer.MeasureFrameRate(now + frame * 1000 / framesPerSecond, random);
                steps += pacer.TakeStepFactor();
            }
        return steps;
    }

    FramePacer pacer;
    Random random;
    int64_t now = 1'000'000;
};

TEST(FramePacer, MakesUpForPartOfTheLostFrames) {
    const struct {
        int frames, steps;
    } cases[] = {{20, 20}, {18, 18}, {17, 18}, {14, 17}, {13, 16}, {12, 24}, {5, 10}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.frames);
        Machine machine;
        machine.RunFor(6, c.frames);
        EXPECT_EQ(machine.RunFor(1, c.frames), c.steps);
    }
}

TEST(FramePacer, TakesNoWindowForASlowMachine) {
    Machine machine;
    for (int frame = 0; frame < 3; ++frame)
        machine.pacer.MeasureFrameRate(machine.now + 50 * frame, machine.random);
    machine.now += 10'000;

    EXPECT_EQ(machine.RunFor(3, 20), 60);
}

}  // namespace
}  // namespace game
