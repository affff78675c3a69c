/*
 * Plays out the use of an object by a passenger and settles what it costs and brings. DoUseObject
 * is called step by step; UseObjectStep looks up the object afresh and runs the phase kept in the
 * head command, from entering through the use script to leaving. When the script is complete, the
 * passenger pays and may gain satisfaction, which UpdateEarnings later pays out over several
 * steps. Once the use is finished or the object is no longer usable, the passenger steps out and
 * picks the next goal.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/Remark.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/scripts/StoryEnd.h"
#include "game/map/GridMap.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/program/DebugLog.h"

namespace game {
namespace {

using vorel::IntCurveMath;
using vorel::IntPair;

constexpr vorel::Text GuestWonText = u"{0} loves this station!";

constexpr int Opaque = 255;
constexpr int FadeSteps = 4;
constexpr int RemarkPercent = 50;
constexpr int DisappointmentPercent = 40;
constexpr int InterestPercent = 150, DwellPercent = 20;  // of what a facility of one's interest gives
constexpr int RushPercent = 125;
constexpr int GainShownSteps = 50;
constexpr int GoodwillShownSteps = 40;

int32_t TopUp(int32_t value, int32_t full, int percent) {
    // Never goes above full: with full 80 and 25 percent, 30 becomes 50, while 70 would become 90
    // and is cut to 80.
    return std::min(value + full * percent / 100, full);
}

}  // namespace

/// The object that is being used, as one step of the use sees it.
struct Agent::Use {
    bool HidesUser() const { return definition.HasFlag(ObjectFlag::HidesUsers); }
    /// A gate is passed straight through.
    int CountApproachPoints() const {
        // The count of 0 makes a gate's user skip Approach and StepBack, and LeaveObject then
        // finishes at once.
        return definition.kind == ObjectKind::Gate ? 0 : definition.GetApproachCount(object.GetOrientation());
    }
    IntPair GetApproachPoint(int index) const {
        const ObjectPoint* point = definition.GetApproachPoint(index, object.GetOrientation());
        // An object without such a point is approached at the middle of its cell.
        return origin + (point ? IntPair{point->x, point->y} : IntPair{HalfCellWidth, HalfCellHeight});
    }
    /// More users than places share the last.
    ObjectPoint GetPlace(int slot) const {
        const int rotation = object.GetOrientation();
        // With three anchors, slots 0 to 2 have their own, and slot 5 gets index 2 as well.
        const int index = std::min(slot, definition.GetAnchorCount(rotation) - 1);
        const ObjectPoint point = definition.GetAnchorPoint(index, rotation);
        return {origin.x + point.x, origin.y + point.y, definition.GetAnchorFacing(index, rotation)};
    }

    RatedMapObject& object;
    const ObjectDefinition& definition;
    IntPair origin;  // of the object's points
};

Agent::Flow Agent::DoUseObject() {
    const UseProgress progress = UseObjectStep();
    // Busy holds the command queue until the next step, while a change of phase lets it continue.
    if (progress != UseProgress::Finished) return progress == UseProgress::Busy ? Flow::Hold : Flow::Continue;

    // Cell and kind are read before StepOutOfObject, which clears the target they come from.
    // Without a target definition the use counts as that of a plain facility.
    MapCell* cell = targetCell ? targetCell : FindCellUnder();
    const ObjectKind kind = targetDefinition ? targetDefinition->kind : ObjectKind::Facility;
    StepOutOfObject();

    if (kind == ObjectKind::TicketMachine) {
        // From a ticket machine the way leads to an object linked with it, and to the zone if
        // there is none to target.
        if (!cell || !TargetLinkedObject(*cell)) GoToZone();
    } else if (kind != ObjectKind::Gate) {
        DecideFromCell(cell, cell ? cell->GetOccupant() : nullptr);
    } else if (HasFlag(AgentFlag::Departing)) {
        GoToZone();
    } else {
        GoElsewhere(cell);
    }
    return Flow::Continue;
}

/// Also when the object has gone from around its user.
void Agent::StepOutOfObject() {
    ClearFlag(AgentFlag::InsideObject);
    ClearFlag(AgentFlag::HiddenInside);
    alpha = Opaque;
    ClearTarget();
    ReleaseReservation();
    FinishCommand();
}

MapCell* Agent::GetUsableTargetCell() const {
    const RatedMapObject* object = reservedCell ? reservedCell->GetOccupant() : nullptr;
    // Asked anew on each step, so a use ends when the object is removed, replaced by one of
    // another kind or has its timer running. Comparing addresses is enough, because Read too
    // points targetDefinition into the table of definitions.
    const bool isUsable = object && &object->GetDefinition() == targetDefinition && !object->IsTimerRunning();
    return isUsable ? object->GetAnchorCell() : nullptr;
}

Agent::UseProgress Agent::UseObjectStep() {
    const MapCell* anchor = GetUsableTargetCell();
    if (!anchor) return UseProgress::Finished;

    const Use use{*anchor->GetOccupant(), *targetDefinition, IsoScreenPoint(anchor->GetX(), anchor->GetY())};
    switch (static_cast<UsePhase>(Head().phase)) {
        case UsePhase::Enter:
            return EnterObject(use);
        case UsePhase::Approach:
            // Point 0 is the outermost: the way in starts at point 1, and LeaveObject ends at
            // point 0.
            return MoveTo(use.GetApproachPoint(1)) ? GoToPhase(UsePhase::TakePlace) : UseProgress::Busy;
        case UsePhase::TakePlace:
            return TakePlace(use);
        case UsePhase::Face:
            direction = use.GetPlace(slotIndex).facing;
            frame = 0;
            return GoToPhase(UsePhase::Use);
        case UsePhase::Use:
            return UseAtPlace(use);
        case UsePhase::StepBack:
            return StepBack(use);
        default:
            return LeaveObject(use);
    }
}

Agent::UseProgress Agent::GoToPhase(UsePhase phase) {
    // The counter belongs to one phase, where it times a fade or a script row, so it must start
    // from 0 in the next. The command's value, which is the script row, is left alone.
    Head().phase = ToIndex(phase);
    Head().counter = 0;
    return UseProgress::NextPhase;
}

Agent::UseProgress Agent::EnterObject(const Use& use) {
    // A slot index outside the object's slots ends the use before any flag is set.
    if (!IsValidIndex(use.object.GetUserSlots(), slotIndex)) return UseProgress::Finished;
    SetFlag(AgentFlag::InsideObject);
    return GoToPhase(use.CountApproachPoints() > 1 ? UsePhase::Approach : UsePhase::TakePlace);
}

Agent::UseProgress Agent::TakePlace(const Use& use) {
    const ObjectPoint place = use.GetPlace(slotIndex);
    if (MoveTo({place.x, place.y})) {
        // The flag is set only on arrival; on the way there the user merely fades out.
        if (use.HidesUser()) SetFlag(AgentFlag::HiddenInside);
        return GoToPhase(UsePhase::Face);
    }
    if (use.HidesUser()) alpha = IntCurveMath::EaseValue(Opaque, 0, FadeSteps, Head().counter, -50);
    ++Head().counter;
    return UseProgress::Busy;
}

Agent::UseProgress Agent::UseAtPlace(const Use& use) {
    const bool isSoldOut = use.object.NeedsRestock();
    // When the object is sold out, the script is not run at all, and the visit ends without
    // payment or gain.
    if (!isSoldOut && !RunUseScript(use)) {
        frame = Head().counter;
        return UseProgress::Busy;
    }

    // Noted even when the object was sold out, so the list holds visits and not just completed
    // uses.
    usedDefinitions.push_back(use.definition.id);
    ClearFlag(AgentFlag::HiddenInside);
    frame = 0;
    // GoToPhase resets the counter, so this comes after the script has finished with it. Its
    // result is ignored and Busy returned below, which puts off the next phase until the next
    // step.
    GoToPhase(use.CountApproachPoints() > 0 ? UsePhase::StepBack : UsePhase::Leave);
    if (!isSoldOut) {
        use.object.UseBy(*this);
        PayForUse(use.object);
        EarnFromUse(use.object);
    } else if (context.random.RandomPercentChance(DisappointmentPercent)) {
        ShowRemark(use.definition.HasFlag(ObjectFlag::WearsOut) ? Remark::OutOfOrder : Remark::SoldOut);
    }
    return UseProgress::Busy;
}

Agent::UseProgress Agent::StepBack(const Use& use) {
    // With three points the way out goes over point 2 and then, in LeaveObject, point 0. With a
    // single point this is already point 0, and LeaveObject has nothing left to walk.
    if (MoveTo(use.GetApproachPoint(use.CountApproachPoints() - 1))) {
        alpha = Opaque;
        return GoToPhase(UsePhase::Leave);
    }
    if (use.HidesUser()) alpha = IntCurveMath::EaseValue(0, Opaque, FadeSteps, Head().counter, 80);
    ++Head().counter;
    return UseProgress::Busy;
}

Agent::UseProgress Agent::LeaveObject(const Use& use) {
    const bool isOut = use.CountApproachPoints() <= 1 || MoveTo(use.GetApproachPoint(0));
    return isOut ? UseProgress::Finished : UseProgress::Busy;
}

/// True when the use is complete. A script of which nothing takes time completes it too.
bool Agent::RunUseScript(const Use& use) {
    const std::vector<UseScriptRow>& script = use.definition.useScript;
    AgentCommand& command = Head();
    // Rows that are done at once follow each other within one step. The bound stops a script made
    // up only of such rows, which would otherwise go round forever.
    for (size_t passed = 0; passed <= script.size(); ++passed) {
        // An empty script has no valid index and ends here, before the remainder below could
        // divide by zero.
        if (!IsValidIndex(script, command.value) || script[command.value].step == UseStep::End) break;
        if (!RunUseStep(use, script[command.value])) return false;
        // After the last row the script starts over, so one whose rows take several steps
        // completes only at an End row.
        command.value = (command.value + 1) % static_cast<int32_t>(script.size());
        command.counter = 0;
    }
    return true;
}

/// True when the row is done.
bool Agent::RunUseStep(const Use& use, const UseScriptRow& row) {
    // A reference into the command, so that the count of a row lives on from one step to the next.
    int32_t& counter = Head().counter;
    // Without operands this is -1, which makes a Wait row finish on its first step.
    const int32_t operand = row.operands.empty() ? -1 : row.operands.front();
    const auto maybeRemark = [&] {
        if (!row.operands.empty() && context.random.RandomPercentChance(RemarkPercent))
            ShowRemark(PickRandom(context.random, row.operands));
    };

    switch (row.step) {
        case UseStep::Emote:
            maybeRemark();
            return true;
        case UseStep::Act: {
            const int pose = ObjectDefinition::GetActionPose(static_cast<UseAction>(operand), direction);
            if (pose < 0) return true;
            if (counter == 0) use.object.RestartAnimation();
            // Animation speed in whole frames per step: 250 percent gives 2, so a pose of 8 frames
            // takes 4 steps; 50 percent would give 0 and is raised to 1, or the row would never
            // end.
            counter += std::max(use.definition.animationPercent / 100, 1);
            // Has to be set on each step of the row, since Tick clears it before running the
            // commands.
            rowOverride = pose;
            return counter >= CountFrames(pose);
        }
        case UseStep::WaitUseTime: {
            const int steps = use.definition.GetUseSteps();
            // The remark comes halfway, and just once, because the counter passes that value a
            // single time: with 20 steps, at the tenth.
            if (++counter == steps / 2) maybeRemark();
            // Shows the user again for the rows that follow the wait.
            if (counter >= steps) ClearFlag(AgentFlag::HiddenInside);
            return counter >= steps;
        }
        case UseStep::Wait:
            return ++counter >= operand;
        default:
            if (vorel::GameConfig::LoggingEnabled)
                vorel::DebugLog::Write(u"a passenger uses " + use.definition.name);
            return true;
    }
}

void Agent::PayForUse(const RatedMapObject& object) {
    const ObjectDefinition& definition = object.GetDefinition();
    // An object that refills the budget costs nothing; others take their price only in money mode,
    // and the budget stops at 0.
    if (definition.budgetRefillPercent > 0)
        budget = TopUp(budget, type->GetBudget(), definition.budgetRefillPercent);
    else if (object.GetMode() == IncomeKind::Money)
        budget = std::max(budget - object.ComputePrice(), 0);

    if (definition.staminaRefillPercent > 0) {
        stamina = TopUp(stamina, type->GetStamina(), definition.staminaRefillPercent);
        // What was spent falls by the full refill even if stamina was capped: with a stamina of 80
        // and 25 percent, by 20, though not below 0.
        spent = std::max(spent - type->GetStamina() * definition.staminaRefillPercent / 100, 0);
    } else {
        stamina = std::max(stamina - definition.staminaCost, 0);
        spent += definition.staminaCost;
    }
}

/// Only the crew and a charter's guest gain satisfaction.
void Agent::EarnFromUse(const RatedMapObject& object) {
    const ObjectDefinition& definition = object.GetDefinition();
    if (definition.HasFlag(ObjectFlag::GivesNoSatisfaction)) return;
    if (!context.crew.SlotsContain(typeIndex) && !IsGuestToWin()) return;

    int32_t gain = object.ComputeAppeal();
    // A shared interest with a dwell value of 2 gives 150 + 40 = 190 percent, so 10 becomes 19.
    // Each of these steps drops the fraction, so their order affects the result.
    if (definition.interest == type->interest)
        gain = gain * (InterestPercent + DwellPercent * object.ComputeDwellValue()) / 100;
    if (const GoodsDefinition* goods = object.GetAppliedGoods(); goods && goods->use == GoodsUse::AppealBoost)
        gain = gain * context.random.RandomRange(goods->leastEffect, goods->mostEffect) / 100;
    gain = gain * type->GetSatisfactionPercent() / 100;
    if (context.meter.HasActiveIndex()) gain = gain * RushPercent / 100;

    // The gain is not queued yet, so it is handed to the test. The flag lets a guest be reported
    // as won only once.
    if (HasReachedNeed(gain) && !HasFlag(AgentFlag::Satisfied)) {
        SetFlag(AgentFlag::Satisfied);
        if (IsGuestToWin()) ReportGuestWon();
    }
    AddEarning(gain);
}

void Agent::ReportGuestWon() const {
    if (type->state == CharacterState::Known)
        TellOfGuest(GuestWonText);
    else
        context.scripts.EventCommandDispatch({Command::MeetCharacter, {typeIndex}});
}

/// On the story's last day others speak.
void Agent::TellOfGuest(const vorel::Text& news) const {
    if (!IsStoryEnding(context.scripts))
        context.messages.PushMessage(
            {.type = MessageType::Remark, .value = typeIndex, .text = FormatLocalized(news, type->name)});
}

void Agent::AddEarning(int32_t amount) {
    if (amount == 0) return;
    pendingGains.push_back({amount});
    // The year's total grows at once, while the passenger's own sum follows as UpdateEarnings
    // works through the queue.
    context.game[GameInt::SatisfactionThisYear] += amount;
}

void Agent::UpdateEarnings() {
    if (pendingGains.empty()) return;

    // Only the front gain advances; the next has to wait until this one is older than
    // GainShownSteps and is erased.
    earned += pendingGains.front().Advance();
    // The flag makes the experience and the goodwill a reward given once per passenger. Experience
    // comes in any case, goodwill only while the level gate is open.
    if (!earnedFull && HasReachedNeed(0)) {
        earnedFull = true;
        earned = type->GetSatisfactionGoal();
        type->AddExperience(1);
        if (!type->IsLevelGateClosed()) {
            context.wallet.AddGoodwill(1);
            ShowGoodwill();
        }
    }
    if (pendingGains.front().age > GainShownSteps) pendingGains.erase(pendingGains.begin());
}

void Agent::ShowGoodwill() const {
    const IntPair feet = GetFeet();
    const auto above = [&](Sheet sheet, int32_t clip, IntPair offset, int layer) {
        // The layers 1 to 3 put the bubble, the picture and the number at rising depths just above
        // the passenger's own.
        const FloatingPlace place{feet.x + offset.x, feet.y + offset.y, floor, depth + layer};
        return FloatingClip{.sheet = sheet, .clip = clip, .target = place, .lifetime = GoodwillShownSteps};
    };
    FloatingSpritePool& sprites = context.floatingSprites;
    sprites.SpawnSprite(above(Sheet::Marks, Mark::GoodwillBubble, {0, -41}, 1));
    sprites.SpawnSprite(above(Sheet::Interface, InterfacePicture::Goodwill, {-6, -47}, 2));
    sprites.SpawnNumber(
        above(Sheet::Interface, DigitFont::Normal, {0, -54}, 3), u"+1", NumberAlignment::Left);
}

}  // namespace game
