/*
 * Turns a passenger's command into a short array of integers for a save, and back again.
 * GetStoredFields is the one table of which fields belong to which operation, and Write and Read
 * both walk it, so the two keep the same order. Read throws a FormatError on an empty or short
 * array and passes what it has read through CheckValues before handing it out.
 */
#include "game/simulation/passengers/AgentCommand.h"

#include <vector>

#include "game/context/saving/StoredArrays.h"
#include "game/data/ids/Remark.h"
#include "game/simulation/StoredValues.h"
#include "library/foundation/values/Error.h"

namespace game {
namespace {

using Op = AgentCommand::Op;
using Field = int32_t AgentCommand::*;

constexpr Field X = &AgentCommand::x;
constexpr Field Y = &AgentCommand::y;
constexpr Field Value = &AgentCommand::value;
constexpr Field Option = &AgentCommand::option;
constexpr Field Phase = &AgentCommand::phase;
constexpr Field Counter = &AgentCommand::counter;

/// What is stored behind the operation's number, in that order.
std::vector<Field> GetStoredFields(Op op) {
    // The place in a list is the place in the save. Swapping two names, or adding one in the
    // middle, would misread saves that exist already.
    switch (op) {
        case Op::Step:
            return {X, Y, Value};
        case Op::CornerWalk:
        case Op::PathWalk:
            return {X, Y, Value, Option};
        case Op::Turn:
            return {Value, Counter};
        case Op::SetState:
            return {Value, Option};
        case Op::Wait:
        case Op::WaitAtReservation:
            return {Counter, Option};
        case Op::StairUp:
        case Op::StairDown:
        case Op::EscalatorUp:
        case Op::EscalatorDown:
        case Op::LinkUp:
        case Op::LinkDown:
            return {X, Y, Phase, Value};
        case Op::SetFloor:
        case Op::Emote:
        case Op::SetFlags:
        case Op::DecideWithMood:
            return {Value};
        case Op::UseObject:
            return {Phase, Value, Counter};
        case Op::CrossForward:
        case Op::CrossBack:
            return {Phase};
        case Op::Rise:
            return {Counter};
        // Halt, End and Decide are stored as their number alone. A number outside the enum also
        // ends up here and loads without fields.
        default:
            return {};
    }
}

/// What later picks a picture, or is walked to, must be there.
void CheckValues(const AgentCommand& command) {
    // Checked whatever the operation is, as a point that it does not store is still 0, 0 and
    // passes.
    CheckRange(command.x, -MaxStoredPixels, MaxStoredPixels, "point of a passenger's command");
    CheckRange(command.y, -MaxStoredPixels, MaxStoredPixels, "point of a passenger's command");
    if (command.op == Op::Turn) CheckRange(command.value, 0, 3, "facing of a passenger's turn");
    if (command.op == Op::Emote) CheckRange(command.value, 0, Remark::Count - 1, "remark of a passenger");
    if (command.op == Op::DecideWithMood)
        CheckRange(command.value, 0, static_cast<int32_t>(Mood::Resident), "mood of a passenger");
    if (command.op == Op::UseObject) CheckRange(command.counter, 0, INT32_MAX, "time of a passenger's use");
}

}  // namespace

void AgentCommand::Write(vorel::OutputStream& output) const {
    std::vector<int32_t> stored{static_cast<int32_t>(op)};
    // A half turn caught midway, a Turn to facing 2 with its counter at 1, becomes 4, 2, 1.
    for (const Field field : GetStoredFields(op)) stored.push_back(this->*field);
    WriteIntArrayBare(output, stored);
}

AgentCommand AgentCommand::Read(vorel::InputStream& input) {
    const std::vector<int32_t> stored = ReadIntArrayBare(input);
    if (stored.empty()) throw vorel::FormatError("saved passenger: a command is empty");

    AgentCommand command{.op = static_cast<Op>(stored.front())};
    const std::vector<Field> fields = GetStoredFields(command.op);
    // The operation takes the first place, so a Step with its three fields needs at least four
    // numbers. Further numbers are ignored.
    if (stored.size() <= fields.size()) throw vorel::FormatError("saved passenger: a command is cut short");
    for (size_t i = 0; i < fields.size(); ++i) command.*fields[i] = stored[i + 1];
    CheckValues(command);
    return command;
}

}  // namespace game
