#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/Train.h"

namespace game {

class GameContext;
struct MapSpotDefinition;
class StationZone;

/// The trains that are running, and the timetable that sends a new one for each formation.
class TrainFleet {
public:
    explicit TrainFleet(GameContext& context) : context(context) {}
    /// Leaves the formations alone.
    void Reset();

    void Tick();
    /// At midnight: every train is due.
    void RestartTimetable() { frameCount = 0; }
    void UpdatePeakLoad();
    /// Steps from one train to the next. `line` may be null.
    static int DispatchInterval(const TrainFormation& formation, const MapSpotDefinition* line);

    const std::vector<std::unique_ptr<Train>>& GetTrains() const { return trains; }
    /// The train that takes passengers at that platform just now.
    Train* FindBoardingTrain(int zoneKey) const;
    /// Whether a train is at that cell of a track or on the way there, or sets out for it within so many
    /// steps.
    bool IsTrainNear(const MapCell& track, int steps) const;
    /// Whether a train that takes passengers will ever stop there.
    bool IsPlatformServed(int zoneKey) const;

    /// With the formations.
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    void Dispatch(int slot);
    bool IsPlatformOccupied(int zoneKey) const;
    bool IsTrainDue(const StationZone& platform, int steps) const;
    bool IsInService(const MapSpotDefinition& line) const;
    void SendTrain(const TrainFormation& formation, const StationZone& platform, const MapCell& entry);
    Train& CreateTrain(const TrainFormation& formation);

    GameContext& context;
    int32_t frameCount = 0;
    std::vector<std::unique_ptr<Train>> trains;  // oldest first
    std::array<bool, FormationTable::MaxFormations> dueFlags{};
};

}  // namespace game
