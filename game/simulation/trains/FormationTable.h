#pragma once

#include <array>
#include <optional>
#include <span>

#include "game/simulation/trains/TrainFormation.h"
#include "library/foundation/values/Ref.h"

namespace game {

class GameContext;

/// The numbered slots that hold the player's trains.
class FormationTable {
public:
    static constexpr int MaxFormations = 30;

    explicit FormationTable(GameContext& context) : context(context) {}
    void Reset() { slots = {}; }

    /// Empty ones are null.
    std::span<const vorel::Ref<TrainFormation>> GetSlots() const { return slots; }
    /// Null also outside the table.
    vorel::Ref<TrainFormation> GetSlot(int slot) const;
    void SetSlot(int slot, vorel::Ref<TrainFormation> formation) { slots.at(slot) = std::move(formation); }
    std::optional<int> FirstFreeSlot() const;
    /// Numbers it, and leaves it without a platform. Null when the slot is taken.
    vorel::Ref<TrainFormation> CreateFormation(int slot, std::span<const CarTypeDefinition* const> cars);
    vorel::Text NextFormationName() const;
    /// One car of the first type, in the first free slot. False when there is none.
    bool CreateStarterTrain(const StationZone& platform);
    void Remove(const TrainFormation& formation);

    /// The train of a platform.
    vorel::Ref<TrainFormation> FindByKey(int zoneKey) const;
    /// The platform at which a train serves that line.
    std::optional<int> FindZoneKeyBySpot(int lineId) const;

    int CountExisting() const;
    // Of those that have a platform
    int CountUsed() const;
    int SumDistinctCarTypes() const;
    PassengerMix SumStatTables() const;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    GameContext& context;
    std::array<vorel::Ref<TrainFormation>, MaxFormations> slots;
};

}  // namespace game
