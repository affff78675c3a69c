#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "game/context/accounts/Currency.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
class Train;
struct TrainServiceDefinition;

/// The charters that are booked. Each rides on the first train of its month that leaves by day.
class TrainServiceList {
public:
    /// How much stamina and money its passengers have, against others.
    static constexpr int NeedsPercent = 150;

    struct Booking {
        int32_t service = 0;
        bool riding = false;
    };

    explicit TrainServiceList(GameContext& context) : context(context) {}
    void Reset() { bookings.clear(); }

    /// Shows the plan of this season. When the player can pay for nothing in it, he is only told so in
    /// passing.
    void Offer();
    /// Whether the plan of this season has it, perhaps still locked.
    bool IsPlanned(const TrainServiceDefinition& service) const;
    bool CanBook(const TrainServiceDefinition& service) const;
    /// What the player has too little of for all of them; nothing when they can be paid.
    std::optional<Currency> FindShortage(std::span<const int> services) const;
    /// Pays for the charters, adds them and tells the player; none is an answer too. False, and nothing is
    /// paid, when one can't be booked, or when they cost more than the player has, which is told.
    bool Book(std::span<const int> services);
    void Add(int service) { bookings.push_back({service}); }
    const std::vector<Booking>& GetBookings() const { return bookings; }

    void AssignToTrain(Train& train);     // as it is dispatched
    void CompleteForTrain(Train& train);  // as it arrives

    // At the station's level
    int GetServiceCount(const TrainServiceDefinition& service) const;
    /// The coins that its passengers are likely to have with them.
    int64_t EstimateBudget(const TrainServiceDefinition& service) const;
    int GetServiceRequirement(const TrainServiceDefinition& service) const;
    int GetServicePrice(const TrainServiceDefinition& service) const;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    void Board(Train& train, const TrainServiceDefinition& service);
    bool DrawsGuest(const TrainServiceDefinition& service);

    GameContext& context;
    std::vector<Booking> bookings;
};

}  // namespace game
