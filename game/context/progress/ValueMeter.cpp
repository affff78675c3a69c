#include "game/context/progress/ValueMeter.h"

#include <algorithm>
#include <array>

#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Numbers.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

// A change is shown, then counted in, then stays a while.
constexpr int32_t WaitSteps = 10;
constexpr int32_t CountingSteps = 20;
constexpr int32_t LifeSteps = 50;
constexpr int32_t CountingBend = 80;

}  // namespace

void ValueMeter::AddChange(int32_t amount) {
    if (amount != 0) pending.push_back({.amount = amount, .remaining = amount, .ticks = 0});
}

bool ValueMeter::Step() {
    if (pending.empty()) return true;

    Change& change = pending.front();
    const int32_t remaining = vorel::IntCurveMath::EaseValue(
        change.amount, 0, CountingSteps, change.ticks - WaitSteps, CountingBend);
    current = std::min(current + change.remaining - remaining, threshold);
    change.remaining = remaining;
    if (++change.ticks > LifeSteps) pending.pop_front();
    return pending.empty();
}

void ValueMeter::LevelUp() {
    if (!IsFull()) return;
    ++level;
    current -= threshold;
    threshold += thresholdStep;
}

void ValueMeter::LevelDown() {
    level = std::max(level - 1, 0);
}

int32_t ValueMeter::PendingTotal() const {
    return Sum(pending, &Change::remaining);
}

int32_t ValueMeter::Percent() const {
    return IsFull() ? 100 : PercentOfLongs(current, threshold);
}

void ValueMeter::Write(vorel::OutputStream& output) const {
    for (const int32_t value : {current, threshold, thresholdStep, level})
        BinarySerializer::WriteInt32(output, value);
    WriteCount(output, pending.size());
    for (const Change& change : pending)
        WriteIntArrayBare(output, std::array{change.amount, change.remaining, change.ticks});
}

void ValueMeter::Read(vorel::InputStream& input) {
    for (int32_t* value : {&current, &threshold, &thresholdStep, &level})
        *value = BinarySerializer::ReadInt32(input);
    pending.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        std::array<int32_t, 3> stored;
        ReadIntArrayBareInto(input, stored);
        const auto [amount, remaining, ticks] = stored;
        pending.push_back({amount, remaining, ticks});
    }
}

}  // namespace game
