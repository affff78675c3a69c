/*
 * Keeps a passenger's queue of commands and runs it from the head. RunCommandQueue calls RunHead
 * until a command answers Hold; one that is done removes itself through FinishCommand and answers
 * Continue, so the next starts in the same call. The methods share insertCursor, which makes what
 * a running command pushes land right behind it, and whatever adds or removes commands has to move
 * the cursor along. Waits, turns and rises count in the fields of the head itself.
 */
#include <algorithm>
#include <cstdlib>

#include "game/context/GameContext.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/Isometric.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/values/ScopedValue.h"

namespace game {
namespace {

using vorel::GridDirection;
using Op = AgentCommand::Op;
using Corner = AgentCommand::Corner;

// Bounds a run of commands that finish at once. What is left of the queue goes on in the next
// call.
constexpr int MaxCommandsPerStep = 64;
constexpr int RemarkSteps = 20;
constexpr int RiseSteps = 11;
constexpr float RisePixelsPerStep = 50;

bool IsSamePoint(vorel::IntPair a, vorel::IntPair b) {
    return a.x == b.x && a.y == b.y;
}

}  // namespace

void Agent::PushCommand(const AgentCommand& command) {
    // With the cursor at 1, pushing A and then B gives head, A, B. Without a cursor both go to the
    // end.
    const size_t place = insertCursor ? (*insertCursor)++ : commands.size();
    commands.insert(commands.begin() + static_cast<ptrdiff_t>(place), command);
}

void Agent::InsertFirst(const AgentCommand& command) {
    commands.insert(commands.begin(), command);
    // The running command has moved back by one place, and the cursor must stay behind it.
    if (insertCursor) ++*insertCursor;
}

void Agent::RemoveCommand(Op op) {
    const auto found = std::ranges::find(commands, op, &AgentCommand::op);
    if (found == commands.end()) return;
    // Removing the head while the cursor is 1 brings it to 0, so later pushes lead the queue in
    // the order in which they come.
    if (insertCursor && static_cast<size_t>(found - commands.begin()) < *insertCursor) --*insertCursor;
    commands.erase(found);
}

void Agent::ClearQueue() {
    commands.clear();
    if (insertCursor) insertCursor = 0;
}

void Agent::PushCornerWalk(vorel::IntPair from, vorel::IntPair to, Corner corner) {
    const bool alongX = corner == Corner::ByFacing ? IsAlongX(direction) : corner == Corner::AlongXFirst;
    const vorel::IntPair turn = IsoPairConvert(from, to, alongX ? FirstLeg::AlongX : FirstLeg::AlongY);
    // A corner that falls on the start or on the end leaves a single step.
    if (!IsSamePoint(turn, from)) PushCommand(AgentCommand::Step(turn));
    if (!IsSamePoint(turn, to)) PushCommand(AgentCommand::Step(to));
}

bool Agent::RunCommandQueue() {
    for (int count = 0; count < MaxCommandsPerStep && !commands.empty(); ++count) {
        // End is not removed, so further calls answer false as well.
        if (IsHead(Op::End)) return false;
        const vorel::ScopedValue<std::optional<size_t>> running(insertCursor, 1);
        if (RunHead() == Flow::Hold) break;
    }
    return true;
}

Agent::Flow Agent::RunHead() {
    const AgentCommand command = Head();  // a copy: pushing moves the queue
    switch (command.op) {
        case Op::Step:
            return MoveTo(command.GetPoint()) ? FinishCommand() : Flow::Hold;
        case Op::CornerWalk:
            // The steps go in behind this command, which is then removed, so the first of them
            // starts in the same call.
            PushCornerWalk(GetPoint(), command.GetPoint(), static_cast<Corner>(command.option));
            return FinishCommand();
        case Op::PathWalk:
            PushPath(command.GetPoint());
            return FinishCommand();
        case Op::SetState:
            state = static_cast<AgentState>(command.value);
            if (command.option == AgentCommand::RestartsAnimation) frame = 0;
            return FinishCommand();
        case Op::SetFloor:
            floor = command.value;
            return FinishCommand();
        case Op::SetFlags:
            flags |= command.value;
            return FinishCommand();
        case Op::Emote:
            ShowRemark(command.value);
            return FinishCommand();
        case Op::Turn:
            return DoTurn();
        case Op::Wait:
            return DoWait();
        case Op::Rise:
            return DoRise();
        case Op::Decide:
            return DoDecide();
        case Op::DecideWithMood:
            return DoDecideWithMood();
        case Op::WaitAtReservation:
            return DoWaitAtReservation();
        case Op::UseObject:
            return DoUseObject();
        default:
            return DoRide();
    }
}

Agent::Flow Agent::FinishCommand() {
    // The search by operation meets the head first, even if the same operation waits further back.
    RemoveCommand(Head().op);
    return Flow::Continue;
}

Agent::Flow Agent::DoTurn() {
    AgentCommand& turn = Head();
    if (turn.counter > 0) {
        --turn.counter;
        return Flow::Hold;
    }
    // From facing 0 to 2, the first call turns to a side, the second uses up the counter and the
    // third sets 2. From 0 to 3 the difference is 3, a quarter turn, which is done at once.
    if (std::abs(turn.value - direction) == 2) {  // half a turn passes through a side that shows the face
        direction = IsAlongX(direction) ? GridDirection::Down : GridDirection::Right;
        turn.counter = 1;
        return Flow::Hold;
    }
    direction = turn.value;
    return FinishCommand();
}

Agent::Flow Agent::DoWait() {
    AgentCommand& wait = Head();
    if (static_cast<AgentCommand::Stance>(wait.option) == AgentCommand::Stance::Still) frame = 0;
    // A wait of 20 holds for 19 calls and finishes in the 20th. A counter of 0 or 1 finishes in
    // the first.
    return --wait.counter > 0 ? Flow::Hold : FinishCommand();
}

Agent::Flow Agent::DoRise() {
    y -= RisePixelsPerStep;
    // Finishes in the 11th call, after 11 times 50, or 550 pixels.
    return ++Head().counter < RiseSteps ? Flow::Hold : FinishCommand();
}

void Agent::ShowRemark(int remark) {
    context.floatingSprites.SpawnLabel(remark, weak_from_this(), RemarkSteps);
}

}  // namespace game
