#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/values/Ref.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class Agent;
class GridMap;
class MapCell;

/// The car of a lift shaft, which visits floors in the order of the calls. The map owns it.
class Elevator {
public:
    /// Stored in saves.
    enum class State : int32_t { DoorsOpening, DoorsOpen, DoorsClosing, Travelling, Idle };

    Elevator(GridMap& map, int floor, int x, int y);
    /// For `Read` to fill.
    explicit Elevator(GridMap& map) : Elevator(map, 0, 0, 0) {}

    void Update();

    /// A floor is never asked for twice.
    void Call(int floor);
    bool HasRequest(int floor) const;
    /// Takes in a passenger who waits at this shaft, if the doors are open there.
    bool TryBoard(Agent& passenger);
    bool IsRider(const Agent& passenger) const;
    /// Also asks for the rider's floor.
    void AddRider(Agent& passenger);
    /// Sends away all who ride or wait, before the lift is removed.
    void EjectAll();

    int GetShaftX() const { return shaftX; }
    int GetShaftY() const { return shaftY; }
    /// Where it was built: the shaft is found from there.
    int GetBaseFloor() const { return baseFloor; }
    int GetCurrentFloor() const { return currentFloor; }
    State GetState() const { return state; }
    bool IsAtDoors() const { return state <= State::DoorsClosing; }
    int GetStateTicks() const { return stateTicks; }
    /// Pixels above the plane of the lowest floor.
    int CarHeight() const;

    /// Riders and calls are not stored: the passengers know them.
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    enum class Direction : int32_t { Up = 0, Down = 2 };

    void Enter(State next);
    void AnswerNextCall();
    void CloseDoors();
    void Arrive();
    void OfferBoarding();
    void WalkIn(Agent& passenger) const;
    void RequestFloorOf(const Agent& rider);
    void UnloadRiders();
    bool LeavesHere(Agent& rider) const;
    void ReleaseRider(Agent& rider, int delaySteps) const;
    void DropFormerRiders();
    std::vector<vorel::Ref<Agent>> LockRiders();
    bool Serves(int floor) const;
    MapCell* FindShaftCell(int floor) const;
    int TravelOffset() const;

    GridMap& map;
    int shaftX, shaftY;
    int baseFloor, currentFloor;
    State state = State::Idle;
    int stateTicks = 0;
    Direction direction = Direction::Up;
    std::vector<vorel::Weak<Agent>> riders;
    std::vector<int> requests;
};

}  // namespace game
