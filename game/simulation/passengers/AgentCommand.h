#pragma once

#include <cstdint>

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

/// What a passenger is busy with. Stored in saves.
enum class AgentState : int32_t {
    Walking = 0,  // or idle: the commands decide
    WaitingForTrain = 2,
    WaitingForLift = 3,
    InLift = 4,
    Lost = 5,
};

/// Why a passenger turns for home; also the picture that shows it. Stored in saves.
enum class Mood : int32_t { Night, Tired, SpentUp, WantsMore, Resident };

/// One thing that a passenger is going to do. While it runs, it keeps its progress in its own fields.
struct AgentCommand {
    /// Stored in saves.
    enum class Op : int32_t {
        Step,
        CornerWalk,
        PathWalk,
        Halt,
        Turn,
        SetState,
        End,
        Wait,
        StairUp,
        StairDown,
        SetFloor,
        Decide,
        Emote,
        WaitAtReservation,
        SetFlags,
        UseObject,
        CrossForward,
        CrossBack,
        Rise,
        EscalatorUp,
        EscalatorDown,
        LinkUp,
        LinkDown,
        DecideWithMood,
    };
    enum class Stance : int32_t { Animated, Still };
    static constexpr int32_t EndlessPatience = -1;
    static constexpr int32_t RestartsAnimation = 1;  // the option of `SetState`

    static AgentCommand Step(vorel::IntPair to) { return {.op = Op::Step, .x = to.x, .y = to.y}; }
    static AgentCommand PathWalk(vorel::IntPair to) { return {.op = Op::PathWalk, .x = to.x, .y = to.y}; }
    static AgentCommand Turn(int facing) { return {.op = Op::Turn, .value = facing}; }
    static AgentCommand SetState(AgentState state) {
        return {.op = Op::SetState, .value = static_cast<int32_t>(state), .option = RestartsAnimation};
    }
    static AgentCommand End() { return {.op = Op::End}; }
    static AgentCommand Wait(int steps, Stance stance) {
        return {.op = Op::Wait, .option = static_cast<int32_t>(stance), .counter = steps};
    }
    /// Takes the link that the passenger has in view, from a cell of `floor`.
    static AgentCommand Ride(Op op, vorel::IntPair startCell, int floor) {
        return {.op = op, .x = startCell.x, .y = startCell.y, .value = floor};
    }
    static AgentCommand Decide() { return {.op = Op::Decide}; }
    static AgentCommand DecideWithMood(Mood mood) {
        return {.op = Op::DecideWithMood, .value = static_cast<int32_t>(mood)};
    }
    static AgentCommand Emote(int remark) { return {.op = Op::Emote, .value = remark}; }
    static AgentCommand WaitAtReservation(int patienceSteps) {
        return {.op = Op::WaitAtReservation, .counter = patienceSteps};
    }
    static AgentCommand UseObject() { return {.op = Op::UseObject}; }
    static AgentCommand Rise() { return {.op = Op::Rise}; }

    vorel::IntPair GetPoint() const { return {x, y}; }

    void Write(vorel::OutputStream& output) const;
    static AgentCommand Read(vorel::InputStream& input);

    Op op = Op::Halt;
    int32_t x = 0, y = 0;
    int32_t value = 0;  // what the factory was given; of a use, the place in the object's script
    int32_t option = 0;
    int32_t phase = 0;
    int32_t counter = 0;

    // Nothing asks for these now

    enum class Corner : int32_t { ByFacing = -1, AlongYFirst, AlongXFirst };
    static AgentCommand CornerWalk(vorel::IntPair to, Corner corner) {
        return {.op = Op::CornerWalk, .x = to.x, .y = to.y, .option = static_cast<int32_t>(corner)};
    }
    static AgentCommand SetFloor(int floor) { return {.op = Op::SetFloor, .value = floor}; }
    static AgentCommand SetFlags(int32_t bits) { return {.op = Op::SetFlags, .value = bits}; }
};

}  // namespace game
