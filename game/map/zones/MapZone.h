#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

#include "game/map/cells/GridRect.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {

class GridMap;
class MapCell;

/// An area of one floor. The keys of a floor's areas run from 0, in the order in which they can be bought.
struct ZoneRecord {
    int32_t key = 0;
    int32_t floor = 0;
    GridRect anchored;

    GridRect GetBounds() const { return anchored.FromInclusive(); }

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input, const GridMap& map);
};

/// A row of track across a whole floor.
struct TrackRow {
    int32_t floor = 0;
    int32_t x0 = 0, y0 = 0;  // its left end
    int32_t x1 = 0, y1 = 0;  // its right end

    GridRect GetBounds() const { return {x0, y0, x1 - x0 + 1, 1}; }
};

/// What an area was opened as.
enum class LayoutKind : int32_t { Platform = 0, Hall = 1 };

/// An area that has been opened. The map owns it and never takes it away. Its sub-ranges are the strips by
/// which it can be extended, indexed by `vorel::GridDirection`: only `Left` and `Right` have any cells.
class MapZone : public std::enable_shared_from_this<MapZone> {
public:
    static constexpr int SubRangeCount = vorel::GridDirection::Count;
    static constexpr int ExtensionWidth = 4;

    virtual ~MapZone() = default;

    virtual LayoutKind GetLayoutKind() const = 0;
    /// Where its track lies: `Up` or `Down`. A hall answers `Up`.
    virtual int GetSide() const = 0;

    const ZoneRecord& GetRecord() const { return record; }
    int GetRecordKey() const { return record.key; }
    int GetFloor() const { return record.floor; }
    int GetAnchorX() const { return record.anchored.x; }
    int GetAnchorY() const { return record.anchored.y; }
    int GetWidth() const { return record.anchored.width; }
    int GetHeight() const { return record.anchored.height; }
    GridRect GetBounds() const { return record.GetBounds(); }

    /// On the ground floor, steps lead from here down to the footpath.
    CellPosition GetPlaceOfSteps() const;

    const GridRect& GetSubRange(int direction) const;
    std::optional<int> FindSubRange(int x, int y) const;
    const GridRect* FindSubRangeRect(int x, int y) const;
    /// Takes in the sub-range of that side, and finds the next one beyond it.
    void GrowBySubRange(int direction);

    virtual void Write(vorel::OutputStream& output) const;
    virtual void Read(vorel::InputStream& input);

protected:
    explicit MapZone(GridMap& map) : map(map) {}  // to be read
    MapZone(GridMap& map, const ZoneRecord& record);

    GridMap& map;

private:
    void ComputeSubRanges();
    void RecheckSubRange(int direction);
    bool IsColumnUsable(const GridRect& subRange, int column) const;

    ZoneRecord record;
    std::array<GridRect, SubRangeCount> subRanges;
};

/// A hall.
class TrackZone final : public MapZone {
public:
    explicit TrackZone(GridMap& map) : MapZone(map) {}
    TrackZone(GridMap& map, const ZoneRecord& record) : MapZone(map, record) {}

    LayoutKind GetLayoutKind() const override { return LayoutKind::Hall; }
    int GetSide() const override { return vorel::GridDirection::Up; }
};

/// A platform beside its row of track.
class StationZone final : public MapZone {
public:
    static constexpr int NoLine = -1;

    explicit StationZone(GridMap& map) : MapZone(map) {}
    StationZone(GridMap& map, const ZoneRecord& record, int key, int side)
        : MapZone(map, record), key(key), side(side) {}

    LayoutKind GetLayoutKind() const override { return LayoutKind::Platform; }
    int GetSide() const override { return side; }
    int GetKey() const { return key; }  // the platform's number, from 0

    int GetKind() const { return kind; }  // the id of its line
    bool HasLine() const { return kind != NoLine; }
    void SetKind(int line);

    std::optional<int> FindTrackY() const;  // the row that it faces
    int CountTrackCells() const;            // along its edge
    int FindFirstTrackColumn() const;       // where the head of a train stops
    int GetFirstTrackRegion() const;
    /// Where a passenger who has just come is to wait.
    MapCell& PickBoardingCell() const;
    int SumServiceValue() const;  // the fare bonus of the facilities on it

    void Write(vorel::OutputStream& output) const override;
    void Read(vorel::InputStream& input) override;

private:
    int GetEdgeRow() const;

    int32_t key = 0;
    int32_t side = vorel::GridDirection::Up;
    int32_t kind = NoLine;
};

}  // namespace game
