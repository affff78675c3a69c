#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/simulation/trains/TrainCar.h"
#include "library/foundation/maths/Vectors.h"

namespace game {

class GameContext;
class GridMap;
struct MapSpotDefinition;

/// A train on its one run through the station: it comes in, stops, exchanges passengers and leaves.
class Train {
public:
    /// In the order in which they follow each other. Stored in saves.
    enum class State : int32_t {
        Gone,
        Approaching,
        Braking,
        Stopped,
        DoorsOpening,
        Exchanging,
        DoorsOpen,
        DoorsClosing,
        ReadyToDepart,
        Departing,
    };

    /// The charter that a train runs. -1: none.
    struct Service {
        int32_t id = -1;
        int32_t characterType = -1;
        int32_t guestCharacterType = -1;  // until the guest has got off
        int32_t passengerCount = 0;
    };

    Train(GridMap& map, int floor, int zoneKey);
    /// For `Read` to fill.
    explicit Train(GridMap& map) : Train(map, -1, -1) {}
    Train(const Train&) = delete;  // the cars point to it
    Train& operator=(const Train&) = delete;

    void AddCar(const CarTypeDefinition& definition);
    /// Sets off at top speed from `point` towards the stop cell, with its passengers on board.
    void Start(vorel::IntPair point, TrainDirection newDirection, vorel::IntPair newStopCell);
    /// False once it has left, or its track is gone.
    bool Update();

    std::span<TrainCar> GetCars() { return cars; }
    std::span<const TrainCar> GetCars() const { return cars; }
    int GetCarCount() const { return static_cast<int>(cars.size()); }
    const CarTypeDefinition& GetCarDefinition(int index) const { return cars.at(index).GetDefinition(); }
    Service& GetService() { return service; }
    const Service& GetService() const { return service; }

    State GetState() const { return state; }
    /// It stands in the way of the next one.
    bool OccupiesPlatform() const { return state != State::Gone && state != State::Departing; }
    int GetZoneKey() const { return zoneKey; }
    int GetFloor() const { return floor; }
    int FloorOffset() const;
    TrainDirection GetDirection() const { return direction; }
    /// Whether it is at a point of its track, or on the way there; `across` is that of `GetPoint`.
    bool IsNear(int across) const;
    /// Whether a train comes past the point before it stops.
    static bool PassesComingIn(TrainDirection direction, vorel::IntPair stopCell, int across);
    /// Of the first car: map pixels, as if on the lowest floor.
    vorel::IntPair GetPoint() const { return {static_cast<int32_t>(x), static_cast<int32_t>(y)}; }
    /// 0 to 19, both while the doors open and while they close.
    int GetDoorStep() const { return doorStep; }
    /// 0 to 255.
    int GetLabelAlpha() const { return labelAlpha; }
    void UpdateCarDepths();

    int CountPassengers() const;
    int Capacity() const;
    int LoadPercent() const;
    /// Sends a passenger to the nearest door. False unless passengers are being exchanged.
    bool Board(Agent& passenger);

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    // Nothing asks for these now

    TrainCar& SetCarType(int index, const CarTypeDefinition& definition);
    std::vector<const CarTypeDefinition*> GetCarDefinitions() const;
    /// Where its front stands in the drawing order, among what has the depth `base`.
    int GetDepth(int base, int offset) const { return base + GetPoint().y + offset - FloorOffset(); }

private:
    friend class TrainCar;

    // Train.cpp
    int ComputeTopSpeed() const;
    float Acceleration() const;
    float Deceleration() const;
    void Advance(float pixels);
    bool Move();
    void RunPhase();
    void Enter(State next);
    float DistanceToBraking() const;
    void BrakeWhenDue();
    bool MoveDoors();
    void ExchangePassengers();
    void PlaceCars();
    bool FadeAtTrackEnds();

    // PassengerExchange.cpp
    const MapSpotDefinition* FindLine() const;
    int CappedCapacity() const;
    int ArrivingPassengers() const;
    int AlightPercent() const;
    int AlightingTotal() const;
    void PrepareArrival();
    void CallWaitingPassengers();

    GameContext& context;
    GridMap& map;
    int floor;
    int zoneKey;
    std::vector<TrainCar> cars;
    Service service;

    float x = 0, y = 0;
    TrainDirection direction = TrainDirection::DownRight;
    vorel::IntPair stopCell;
    int topSpeed = 0;  // pixels a step
    float speed = 0;

    State state = State::Gone;
    int32_t tickCount = 0;
    int phaseTicks = 0;  // steps; game seconds during the exchange
    int doorStep = 0;
    int labelAlpha = 0;
};

}  // namespace game
