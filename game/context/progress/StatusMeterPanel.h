#pragma once

#include <array>
#include <cstdint>

#include "game/context/progress/ValueMeter.h"
#include "game/data/tables/Vocabulary.h"

namespace game {

class GameContext;
struct ObjectDefinition;

/// The meter that building fills and that starts a rush, and the discounts of the staff.
class StatusMeterPanel {
public:
    static constexpr int32_t SlideSteps = 10;
    static constexpr int32_t RushSteps = 1000;

    enum class ShowPhase : int32_t { SlidingIn, Counting, SlidingOut };

    /// Set in the developer's menu, and not saved.
    struct DeveloperSwitches {
        bool unlimitedVisitors = false;
        bool fullCharters = false;
        bool guestsAlwaysCome = false;
    };

    explicit StatusMeterPanel(GameContext& context) : context(context) { Reset(); }
    void Reset();

    // What is paid of each kind of price

    int32_t GetPercentage(PriceKind kind) const { return percentages.at(static_cast<size_t>(kind)); }
    void SetPercentage(PriceKind kind, int32_t percent) {
        percentages.at(static_cast<size_t>(kind)) = percent;
    }
    void ResetPercentages() { percentages.fill(100); }

    // The meter. During a rush nothing is added.

    /// Little for what was built of late, and little soon after a rush.
    int32_t ComputeObjectAmount(const ObjectDefinition& definition) const;
    void AddToMeter(int32_t amount);
    void AddMeterPercent(int32_t percent) { AddToMeter(percent * meter.GetThreshold() / 100); }
    void Step();

    const ValueMeter& GetMeter() const { return meter; }
    int32_t PendingAmount() const { return meter.HeadRemaining(); }
    int32_t MeterPercent() const { return meter.Percent(); }
    bool IsMeterFull() const { return meter.IsFull(); }
    bool WillMeterFill() const { return meter.WillBeFull(); }
    bool IsShowing() const { return showCounter != Idle; }
    ShowPhase GetShowPhase() const { return showPhase; }
    int32_t GetShowCounter() const { return showCounter; }  // steps of a slide

    // The rush

    bool IsEventHour() const;
    bool HasActiveIndex() const { return eventCounter != Idle; }  // a rush is on
    int32_t GetEventCounter() const { return eventCounter; }      // its steps so far
    void TryStartEvent();
    void StepEvent();

    DeveloperSwitches& GetDeveloperSwitches() { return developerSwitches; }

    /// With the messages, the level-up cards and the charters that are ordered.
    void WriteGameState(vorel::OutputStream& output) const;
    void ReadGameState(vorel::InputStream& input);
    /// The mission.
    void WriteProfileState(vorel::OutputStream& output) const;
    void ReadProfileState(vorel::InputStream& input);

    // Nothing asks for these now

    void AddObjectToMeter(const ObjectDefinition& definition) { AddToMeter(ComputeObjectAmount(definition)); }
    void AdvanceFrameCounter() { frameCounter = (frameCounter + 1) % INT32_MAX; }
    int32_t GetFrameCounter() const { return frameCounter; }

private:
    static constexpr int32_t Idle = -1;

    int32_t HoursSinceRush() const;
    void NoteRushTime() const;
    void ThrowConfetti() const;

    GameContext& context;
    std::array<int32_t, PriceKindCount> percentages;
    ValueMeter meter{0, 0};
    int32_t showCounter = Idle;
    ShowPhase showPhase = ShowPhase::SlidingIn;
    int32_t eventCounter = Idle;
    int32_t frameCounter = 0;
    DeveloperSwitches developerSwitches;
};

}  // namespace game
