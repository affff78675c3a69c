#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/data/station/ObjectDefinition.h"
#include "game/map/cells/GridRect.h"
#include "game/map/cells/Isometric.h"
#include "library/foundation/values/Ref.h"

namespace game {

class Agent;
class GridMap;
class RatedMapObject;
class TokenReader;

/// Saved with the cell.
enum class CellFlag : int32_t {
    Probe = 1,
    Entrance = 2,  // passengers come and go here
    Strip = 4,     // the footpath of a layout
};

/// Not saved: the rebuild sets them anew.
enum class CellMark : uint8_t {
    Closed = 1,  // can be bought next
    NoLine = 2,  // a platform without a line, and its track
};

/// Whether a question is about what stands on a cell, or about the ground beneath that.
enum class Occupant { Included, Excluded };

/// A tile that lies under a cell's base or occupant.
struct CellLayer {
    int16_t definitionId = 0;
    int16_t rotation = 0;
};

/// One square of a floor: what is laid on it and what stands on it. It lives, at one address, as long as its
/// map, and tells the map of every change, so that routes, regions and draw order are never out of date.
class MapCell {
public:
    static constexpr int NoRegion = -1;
    static constexpr int NoMarker = -1;

    MapCell(GridMap& map, CellPosition position);  // with the empty tile
    ~MapCell();
    MapCell(const MapCell&) = delete;
    MapCell& operator=(const MapCell&) = delete;

    // Place

    GridMap& GetMap() const { return map; }
    CellPosition GetPosition() const { return position; }
    int GetFloor() const { return position.floor; }
    int GetX() const { return position.x; }
    int GetY() const { return position.y; }
    void SetPosition(CellPosition newPosition);

    /// The upper left corner of its diamond's box, lifted by its floor.
    int GetScreenX() const { return IsoScreenX(position.x, position.y); }
    int GetScreenY() const { return screenY; }
    /// Its centre, not lifted.
    vorel::IntPair GetScreenPoint() const { return CellToScreenPoint(position.x, position.y); }

    // What is here. The short forms include the occupant.

    ObjectDefinition& CellDefinition() const;
    ObjectDefinition& CellDefinitionEx(Occupant occupantIs) const;
    int GetTileId() const;
    int GetTileIdEx(Occupant occupantIs) const;
    ObjectKind GetKind() const;
    ObjectKind GetKindEx(Occupant occupantIs) const;
    int GetRotation() const;
    int GetRotationEx(Occupant occupantIs) const;
    bool HasDefinitionFlag(ObjectFlag flag) const;
    bool IsVoid() const;
    /// Whether the light of the hour falls on its ground. Both flights of stairs have that of their foot.
    bool IsUnderSky() const;
    /// How much of the ground beneath the whole object is.
    int GetPercentUnderSky() const;

    ObjectDefinition& GetBaseDefinition() const { return *base; }
    void SetBase(int definitionId, int rotation);  // -1 is the empty tile
    void SetRotation(int rotation);                // of the occupant, if there is one

    /// Shows another tile in place of the base, for a preview.
    void SetOverride(int definitionId, int rotation);
    void ClearOverride();

    // Occupant

    RatedMapObject* GetOccupant() const { return occupant.get(); }
    const vorel::Ref<RatedMapObject>& ShareOccupant() const { return occupant; }
    /// A base that stays beneath objects becomes a layer.
    void SetOccupant(vorel::Ref<RatedMapObject> object);
    /// For an object that is being read: base and layers are already as they must be.
    void RestoreOccupant(vorel::Ref<RatedMapObject> object);
    /// The first layer becomes the base again. May end the object, unless the caller holds a share.
    void ClearOccupant();

    MapCell& GetAnchorCell();  // the occupant's, else this one
    const MapCell& GetAnchorCell() const;
    bool IsFootprintPart() const { return &GetAnchorCell() != this; }
    bool IsOccupantTimerRunning() const;
    bool IsOccupantToLet() const;

    // Layers

    int GetLayerCount() const { return static_cast<int>(layers.size()); }
    void AddLayer(int definitionId, int rotation);
    void InsertLayer(int definitionId, int rotation, int index);
    void RemoveLayer(int index);

    /// The first layer that isn't empty; null when there is none.
    ObjectDefinition* GetPartDefinition() const { return part; }
    int GetPartRotation() const { return partRotation; }
    void SetPartRotation(int rotation) { partRotation = rotation; }

    // Flags and marks

    bool HasFlag(CellFlag flag) const { return (flags & static_cast<int32_t>(flag)) != 0; }
    void SetFlag(CellFlag flag) { flags |= static_cast<int32_t>(flag); }
    void ClearFlag(CellFlag flag) { flags &= ~static_cast<int32_t>(flag); }
    void CopyFlagsFrom(const MapCell& other) { flags = other.flags; }

    bool HasMark(CellMark mark) const { return (marks & static_cast<uint8_t>(mark)) != 0; }
    void SetMark(CellMark mark) { marks |= static_cast<uint8_t>(mark); }
    void ClearMark(CellMark mark) { marks &= static_cast<uint8_t>(~static_cast<uint8_t>(mark)); }

    /// The key of the area to whose rows the cell belongs.
    int GetMarker() const { return marker; }
    void SetMarker(int areaKey) { marker = areaKey; }

    // Derived from the cells around

    int GetRegion() const;  // its walk region; the numbers change with every edit of the map
    void SetRegion(int id) { region = id; }
    int GetDrawKey() const;
    /// Of what walks or rides here, seen at that y of the map: over the floor, and behind what covers its
    /// users.
    int GetDrawKeyAt(int y) const { return GetDrawKey() + WalkerOrder + y - screenY; }
    void SetDrawKey(int key) { drawKey = key; }

    /// Whether its picture changes by itself: the stored answer of `ComputeCachedPredicate`.
    bool IsAnimated() const { return animated; }
    bool ComputeCachedPredicate() const;
    void StoreCachedPredicate() { animated = ComputeCachedPredicate(); }
    /// Stores anew whether its picture changes, and has the objects nearby rated anew.
    void RefreshCachedPredicate();
    void MarkNearbyObjects();

    // The passengers who have reserved this cell, oldest first. They enter and leave the list themselves.

    std::span<Agent* const> GetReservers() const { return reservers; }
    void AddReserver(Agent& agent) { reservers.push_back(&agent); }
    void RemoveReserver(const Agent& agent) { std::erase(reservers, &agent); }

    // Stored forms

    void ReadTokens(TokenReader& reader);
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    // Nothing asks for these now

    vorel::IntPair GetScreenPointWithOffset(int dx, int dy) const {
        return CellToScreenPointFine(position.x, position.y, dx, dy);
    }
    /// How far above floor 0 one stands here, in pixels.
    int GetDrawHeight() const;
    void SetBaseDefinition(int definitionId) { SetBase(definitionId, baseRotation); }
    int GetOccupantProgress() const;  // 0 to 29
    CellLayer GetLayer(int index) const;
    bool FirstLayerIs(int definitionId) const;

private:
    static constexpr int WalkerOrder = 300;  // leaves room for the back of a large object, and for stairs

    ObjectDefinition& Tile() const { return overrideTile ? *overrideTile : *base; }
    bool HoldsUpperEndOfStairs() const;
    const MapCell* FindFootOfStairs() const;
    void RecomputePart();
    void NoteChange();

    GridMap& map;
    CellPosition position;
    int screenY = 0;

    ObjectDefinition* base;
    ObjectDefinition* overrideTile = nullptr;
    ObjectDefinition* part = nullptr;
    vorel::Ref<RatedMapObject> occupant;
    int baseRotation = 0, overrideRotation = 0, partRotation = 0;

    int region = NoRegion;
    int drawKey = 0;
    int32_t flags = 0;
    int32_t marker = NoMarker;
    uint8_t marks = 0;
    bool animated = false;

    std::vector<CellLayer> layers;
    std::vector<Agent*> reservers;
};

}  // namespace game
