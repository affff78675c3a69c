#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace game {

class GameContext;
class MapZone;
class Purse;
struct ObjectDefinition;
struct ZoneRecord;

/// What a player likes to build.
enum class Taste {
    Mixed,
    BestBuy,  // only the type that can take most in a day
    Comfort,  // lifts in place of stairs, and walkways where all is full
};

/// The part of a sensible player that builds: facilities while there is room, then more room, and ways to it.
class Builder {
public:
    Builder(GameContext& context, Purse& purse, Taste taste) : context(context), purse(purse), taste(taste) {}

    /// One deed at most.
    void Think();

private:
    bool JoinZones();
    bool Join(const MapZone& zone);
    bool BuildLink(const ObjectDefinition& link, const MapZone& zone);
    bool LayWalkway();
    bool LetUnits();
    bool BuildFacility();
    bool MakeWayForBetter();
    bool MakeRoomForLine();
    bool MakeRoomForFacilities();
    bool BuyArea(const ZoneRecord& area);
    bool SaveUpFor(int64_t coins);

    std::vector<ObjectDefinition*> ListWanted() const;
    void ForgetOldRefusals();

    GameContext& context;
    Purse& purse;
    const Taste taste;
    std::vector<const ObjectDefinition*> withoutRoom;
    uint32_t searchedRevision = 0;  // of the map, when those were refused
};

}  // namespace game
