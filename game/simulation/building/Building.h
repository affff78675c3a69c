#pragma once

#include <cstdint>
#include <span>

#include "game/simulation/building/PlacementChecks.h"
#include "library/foundation/text/Text.h"

// What the player does to the station. Refusals that need no answer are told here, as messages.

namespace game {

struct GoodsDefinition;
struct MapSpotDefinition;
class MapZone;
struct ObjectOptionDefinition;
class StationZone;
struct ZoneRecord;

enum class Pay { Money, Tokens, Nothing };

enum class Placed {
    Yes,
    NotOffered,  // not told: no window lets the player try
    NoRoom,
    OutOfStock,
    TooLittleMoney,  // not told: the caller offers to pay in tokens
    TooFewTokens,
};

/// Coins for the next `count` of them.
int64_t GetPlacementPrice(GameContext& context, int definitionId, int count = 1);
int32_t PriceInTokens(int64_t coins);

/// Why nothing can stand there.
void TellNoRoom(GameContext& context);
/// Why no more of them can be built, translated.
vorel::Text DescribeShortage(const ObjectDefinition& definition);
/// The first of them, each with its floor: "Bun Trolley (1F), Bench (2F)".
vorel::Text ListNames(std::span<const RatedMapObject* const> objects);
/// `cell` becomes the object's anchor; it may be null. What is in the way is told until `ReleaseHeld`.
Placed PlaceObject(GameContext& context, MapCell* cell, const Placement& placement, Pay pay);
/// Lays a walkway on the cells of `GetLineRangeCells`, and asks for the start of the next.
Placed PlaceArea(GameContext& context, const MapCell& start, const MapCell& end, const Placement& placement,
                 Pay pay);
/// The message that stays while the first cell of a walkway is chosen.
void AskForLineStart(GameContext& context, const ObjectDefinition& walkway);
bool CanBeMoved(const RatedMapObject& object);
/// Moves `placement.moved`, with all it has. False: it stays where it is.
bool MoveObject(GameContext& context, MapCell& cell, const Placement& placement);
/// Returns what stands on the cell to the stock. `cell` may be null.
bool RemoveAt(GameContext& context, MapCell* cell);

/// The facility on the cell, if goods can be used on it. `cell` may be null.
RatedMapObject* FindGoodsTarget(const MapCell* cell);
enum class GoodsUsed { Yes, No, AtTopLevel };
/// Uses up goods that are aimed at a facility. `cell` may be null.
GoodsUsed UseGoodsOn(GameContext& context, MapCell* cell, GoodsDefinition& goods);
/// Takes one from the stock. False: there is none, it isn't for shelves, or this shelf isn't free.
bool PutOnShelf(GameContext& context, RatedMapObject& facility, int shelf, GoodsDefinition& goods);
/// Back into the stock, if it holds any.
void TakeOffShelf(GameContext& context, RatedMapObject& facility, int shelf);
/// Takes the goods that a facility has found, if any.
void CollectFoundGoods(GameContext& context, RatedMapObject& facility);
/// False when the tenant has not applied.
bool AttachOption(GameContext& context, RatedMapObject& facility, const ObjectOptionDefinition& tenant);
inline constexpr int32_t TenantChangePrice = 50;  // goodwill
bool HasTenant(const RatedMapObject& facility);
/// Whether anybody else could move in.
bool CanChangeTenant(GameContext& context, const RatedMapObject& facility);
/// Once it is paid for.
void DismissTenant(GameContext& context, RatedMapObject& facility);

// Land, once it is paid for. These run scripts and pan the camera: close the windows first.

/// Whether an area is the first of a floor that is still closed.
enum class Opens { Area, AreaAndFloor };
/// Only while a notice offers floors, and next to an open one. Without that, nothing below opens a floor.
bool CanOpenFloor(GameContext& context, int floor);
/// Next to an open area; the first of a floor only with the floor itself.
bool CanBeginArea(GameContext& context, const ZoneRecord& area, Opens opens);
/// Coins for the next one.
int64_t PriceOfArea(GameContext& context, Opens opens);

/// Begins the extension of a platform or hall that holds `cell`.
void FinishZoneOpening(GameContext& context, MapZone& zone, const MapCell& cell);
/// Begins a platform in a closed area, with its track on `side` (`GridDirection::Up` or `Down`), unless there
/// are as many as `CountFreeZoneSlots` allows.
void FinishAreaPlacement(GameContext& context, int floor, int areaKey, int side, Opens opens);
/// Begins a hall in a closed area.
void BeginHall(GameContext& context, int floor, int areaKey, Opens opens);

/// One that is unlocked, and that no train serves.
bool IsLineFree(GameContext& context, const MapSpotDefinition& line);
/// Gives a platform a free line, and a train of one car if it has none. False: the line isn't free, or no
/// slot was free for the train, which a script has told.
bool SetZoneKind(GameContext& context, StationZone& platform, MapSpotDefinition& line);

}  // namespace game
