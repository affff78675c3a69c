#pragma once

#include <cstdint>
#include <deque>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

/// A meter that is seen to fill: changes are counted in one after the other, and each fill makes it longer.
class ValueMeter {
public:
    ValueMeter(int32_t threshold, int32_t thresholdStep)
        : threshold(threshold), thresholdStep(thresholdStep) {}

    void AddChange(int32_t amount);
    /// True when no change is left afterwards. What doesn't fit is lost.
    bool Step();
    void LevelUp();  // only when it is full

    int32_t GetCurrent() const { return current; }
    int32_t GetThreshold() const { return threshold; }
    int32_t PendingCount() const { return static_cast<int32_t>(pending.size()); }
    int32_t PendingTotal() const;
    int32_t HeadRemaining() const { return pending.empty() ? 0 : pending.front().remaining; }
    bool IsFull() const { return current >= threshold; }
    bool WillBeFull() const { return current + PendingTotal() >= threshold; }
    int32_t Percent() const;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    // Nothing asks for these now

    void LevelDown();
    int32_t GetLevel() const { return level; }

private:
    struct Change {
        int32_t amount;
        int32_t remaining;  // not yet counted in
        int32_t ticks;
    };

    int32_t current = 0;
    int32_t threshold;
    int32_t thresholdStep;
    int32_t level = 0;           // fills so far
    std::deque<Change> pending;  // oldest first
};

}  // namespace game
