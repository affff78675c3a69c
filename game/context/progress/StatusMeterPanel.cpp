/*
 * Runs the building meter, the rush that a full meter allows, and the percentages paid of each
 * price. AddToMeter hands amounts to the meter, Step shows it while they are counted in, and
 * TryStartEvent turns a full meter into a rush that StepEvent carries to its end. Two counters
 * hold the state: Idle means that the meter is hidden or that no rush is on, and from 0 up they
 * count steps. The start of a rush is noted in the stage's record, from which ComputeObjectAmount
 * later works out how much building counts.
 */
#include "game/context/progress/StatusMeterPanel.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Notices.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/Mark.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/simulation/effects/DrawList.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

namespace {

constexpr int32_t FirstLength = 200, LengthPerRush = 50;
constexpr int32_t RecoveryHours = 48;  // after a rush, until building counts in full again
constexpr int32_t FirstRushHour = 6, EndOfRushHours = 18;
constexpr int32_t ConfettiY = 56;

int32_t ToHours(int32_t year, int32_t month, int32_t hour) {
    return YearsToHours(year) + DaysToHours(month) + hour;
}

}  // namespace

// The constructor calls this too, so it sets only the panel's own members and asks nothing of the
// context.
void StatusMeterPanel::Reset() {
    ResetPercentages();
    meter = ValueMeter(FirstLength, LengthPerRush);
    showCounter = eventCounter = Idle;
    showPhase = ShowPhase::SlidingIn;
    frameCounter = 0;
    developerSwitches = {};
}

int32_t StatusMeterPanel::ComputeObjectAmount(const ObjectDefinition& definition) const {
    // In 64 bits, because 30,000,000 at 100 percent is 3,000,000,000 before the division, too much
    // for 32. A recent object starts from 1, so at 50 percent it comes to 0, which AddToMeter
    // raises to 1.
    const int64_t full = context.stages.IsRecentId(definition.id) ? 1 : definition.GetNextPrice();
    const int32_t percent = vorel::IntCurveMath::EaseValue(1, 100, RecoveryHours, HoursSinceRush(), 0);
    return static_cast<int32_t>(full * percent / 100);
}

int32_t StatusMeterPanel::HoursSinceRush() const {
    const Calendar& now = context.calendar;
    const StageSummary last = context.profile.GetStage(context.stages.GetCurrentStageId());
    return ToHours(now.GetYearIndex(), now.GetMonthIndex(), now.CurrentHour()) -
           ToHours(last[StageInt::RushYear], last[StageInt::RushMonth], last[StageInt::RushHour]);
}

void StatusMeterPanel::AddToMeter(int32_t amount) {
    if (HasActiveIndex()) return;
    meter.AddChange(std::max(amount, 1));
    // A meter that is already showing isn't started again. What arrives while it slides out stays
    // pending, and Step brings the meter back for it once it is hidden.
    if (IsShowing()) return;
    showPhase = ShowPhase::SlidingIn;
    showCounter = 0;
}

void StatusMeterPanel::Step() {
    if (!IsShowing()) {
        if (meter.PendingCount() == 0) return;
        showPhase = ShowPhase::SlidingIn;
        showCounter = 0;
    }
    switch (showPhase) {
        case ShowPhase::SlidingIn:
            // The slide ends on the eleventh step. The counter then goes to 0 and not to Idle,
            // which would hide the meter; counting leaves it alone, so the slide out starts from 0
            // too.
            if (++showCounter <= SlideSteps) return;
            showCounter = 0;
            showPhase = ShowPhase::Counting;
            return;
        case ShowPhase::Counting:
            if (!meter.Step()) return;
            showPhase = ShowPhase::SlidingOut;
            if (meter.IsFull()) context.scripts.RunEventScript(ScriptId::MeterFull);
            return;
        case ShowPhase::SlidingOut:
            if (++showCounter > SlideSteps) showCounter = Idle;
            return;
    }
}

bool StatusMeterPanel::IsEventHour() const {
    const int32_t hour = context.calendar.CurrentHour();
    return hour >= FirstRushHour && hour < EndOfRushHours;
}

void StatusMeterPanel::TryStartEvent() {
    if (HasActiveIndex() || !meter.IsFull()) return;
    // Hours 6 to 17 count, 18 no longer does. The meter isn't touched here, so it stays full for a
    // later try.
    if (!IsEventHour()) {
        context.scripts.RunEventScript(ScriptId::RushOutOfHours);
        return;
    }
    // Set before the script runs, so that HasActiveIndex already tells it that a rush is on.
    eventCounter = 0;
    meter.LevelUp();
    context.scripts.RunEventScript(ScriptId::RushBegun);
    NoteRushTime();
}

void StatusMeterPanel::NoteRushTime() const {
    const StageSummary summary = context.profile.GetStage(context.stages.GetCurrentStageId());
    summary[StageInt::RushYear] = context.calendar.GetYearIndex();
    summary[StageInt::RushMonth] = context.calendar.GetMonthIndex();
    summary[StageInt::RushHour] = context.calendar.CurrentHour();
    summary[StageInt::RushMinute] = context.calendar.CurrentMinute();
}

void StatusMeterPanel::StepEvent() {
    if (!HasActiveIndex()) return;
    // Even steps throw, from 0 to 1000, so a whole rush makes 501 scraps in 1001 calls.
    if (eventCounter % 2 == 0) ThrowConfetti();
    if (++eventCounter > RushSteps) eventCounter = Idle;
}

void StatusMeterPanel::ThrowConfetti() const {
    Random& random = context.random;
    const auto drawSpeed = [&random] {
        const int32_t speed = random.RandomRange(1, 3);
        return ChanceSelect(random, 50, speed, -speed);
    };
    FlyingSprite scrap{.sheet = Sheet::Marks,
                       .sprite = ChanceSelect<int32_t>(random, 50, Mark::Confetti, Mark::Streamer),
                       .x = context.presenter.GetViewSize().x / 2,
                       .y = ConfettiY,
                       .dx = drawSpeed(),
                       .dy = drawSpeed(),
                       .angle = random.RandomInt(360)};
    // The spin follows the flight: speeds of 3 and 2 give 45, while 2 and -2 cancel out to 0.
    scrap.spin = (scrap.dx + scrap.dy) * 9;
    context.drawList.Add(scrap);
}

void StatusMeterPanel::WriteGameState(vorel::OutputStream& output) const {
    WriteIntArrayBare(output, percentages);
    meter.Write(output);
    for (const int32_t value : {showCounter, ToIndex(showPhase), eventCounter})
        vorel::BinarySerializer::WriteInt32(output, value);
    context.messages.Write(output);
    context.notices.Write(output);
    context.services.Write(output);
}

void StatusMeterPanel::ReadGameState(vorel::InputStream& input) {
    ReadIntArrayBareInto(input, percentages);
    meter.Read(input);
    // The fields must be read in the order in which WriteGameState puts them. Idle is a valid
    // value here, and SlideSteps is the highest that Step leaves behind, since one more ends the
    // slide.
    showCounter = ReadInRange(input, Idle, SlideSteps, "the meter's slide");
    showPhase =
        static_cast<ShowPhase>(ReadInRange(input, 0, ToIndex(ShowPhase::SlidingOut), "the meter's phase"));
    eventCounter = ReadInRange(input, Idle, RushSteps, "the step of a rush");
    context.messages.Read(input);
    context.notices.Read(input);
    context.services.Read(input);
}

void StatusMeterPanel::WriteProfileState(vorel::OutputStream& output) const {
    context.missions.Write(output);
}

void StatusMeterPanel::ReadProfileState(vorel::InputStream& input) {
    context.missions.Read(input);
}

}  // namespace game
