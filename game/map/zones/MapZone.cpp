/*
 * Keeps the ground that a platform or hall covers and the strips at its right and left by which it
 * can still grow; for platforms it also finds the track, the waiting places and the nearby
 * facilities. The record stores a rectangle by its last column and row, with the size reaching
 * back from there, while GetBounds gives it from its first cell. Construction derives the strips
 * from the bounds, and each extension moves and trims them. Platform queries read the map's tiles
 * each time, so they follow later changes to the ground.
 */
#include "game/map/zones/MapZone.h"

#include "game/context/GameContext.h"
#include "game/context/values/Random.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/storage/MapStorage.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/Geometry2D.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::GridDirection;

namespace {

constexpr int WanderPercent = 5;  // of passengers wait anywhere along the edge
constexpr size_t FullQueue = 3;   // at one cell of the edge

bool IsPlatformTile(const MapCell& cell) {
    const int tile = cell.GetTileIdEx(Occupant::Excluded);
    return tile == ObjectId::Platform || tile == ObjectId::BasementPlatform;
}

}  // namespace

void ZoneRecord::Write(vorel::OutputStream& output) const {
    WriteInts(output, {key, floor});
    anchored.Write(output);
}

void ZoneRecord::Read(vorel::InputStream& input, const GridMap& map) {
    key = ReadInRange(input, 0, MapFloor::MaxSide, "an area's key");
    floor = ReadFloorIndex(input, map);
    anchored.Read(input);
    if (anchored.IsEmpty()) throw vorel::FormatError("map: an area has no cells");
    RequireOnFloor(map, floor, GetBounds(), "an area");
}

// The strips are computed while the base class is being built, when virtual calls don't reach a
// derived class, so ComputeSubRanges must not depend on a platform's side.
MapZone::MapZone(GridMap& map, const ZoneRecord& record) : map(map), record(record) {
    ComputeSubRanges();
}

CellPosition MapZone::GetPlaceOfSteps() const {
    // The footpath runs in the area's second row, which is a platform's first when its track lies before it
    const bool behindTrack = GetLayoutKind() == LayoutKind::Platform && GetSide() == GridDirection::Up;
    // An area in rows 4 to 7 gives row 5 in either case: with the track before it the platform
    // starts at 5, otherwise the zone starts at 4 and one is added.
    return {GetFloor(), GetAnchorX() + 1, GetBounds().y + (behindTrack ? 0 : 1)};
}

const GridRect& MapZone::GetSubRange(int direction) const {
    return subRanges[static_cast<size_t>(CheckRange(direction, 0, SubRangeCount - 1, "a zone's side"))];
}

std::optional<int> MapZone::FindSubRange(int x, int y) const {
    for (int direction = 0; direction < SubRangeCount; ++direction) {
        if (GetSubRange(direction).Contains(x, y)) return direction;
    }
    return std::nullopt;
}

const GridRect* MapZone::FindSubRangeRect(int x, int y) const {
    const std::optional<int> direction = FindSubRange(x, y);
    return direction ? &GetSubRange(*direction) : nullptr;
}

// Takes in the whole strip, then moves the strip outwards by its own width and trims it again.
// Columns 11 to 20 with a right strip of 4 become 11 to 24, and the strip starts at 25. The width
// can only stay or shrink here, and a strip of width 0 adds nothing.
void MapZone::GrowBySubRange(int direction) {
    const int columns = GetSubRange(direction).width;
    record.anchored.width += columns;
    // The stored x is the last column, so it moves only for growth to the right; to the left the
    // larger width is enough.
    if (direction == GridDirection::Right) record.anchored.x += columns;
    subRanges[static_cast<size_t>(direction)].x += columns * GridDirection::NeighbourOffsets[direction].x;
    RecheckSubRange(direction);
}

void MapZone::ComputeSubRanges() {
    const GridRect bounds = GetBounds();
    subRanges[GridDirection::Right] = {bounds.x + bounds.width, bounds.y, ExtensionWidth, bounds.height};
    subRanges[GridDirection::Left] = {bounds.x - ExtensionWidth, bounds.y, ExtensionWidth, bounds.height};
    RecheckSubRange(GridDirection::Right);
    RecheckSubRange(GridDirection::Left);
}

void MapZone::RecheckSubRange(int direction) {
    GridRect& range = subRanges[static_cast<size_t>(direction)];
    const int end = range.x + range.width;
    int usable = 0;
    // Counts outwards from the column next to the zone and stops at the first unusable one, then
    // moves x so that the strip still touches the zone. For columns 10 to 13 with 11 unusable, 13
    // and 12 remain: x 12, width 2.
    if (direction == GridDirection::Left) {
        while (usable < range.width && IsColumnUsable(range, end - 1 - usable)) ++usable;
        range.x = end - usable;
    } else {
        for (int column = range.x; column < end; ++column) usable += IsColumnUsable(range, column) ? 1 : 0;
    }
    range.width = usable;
}

// One fitting tile is enough for a column, whatever stands on it. Rows are checked from the top,
// and one outside the floor rules the column out if no fitting tile came before it.
bool MapZone::IsColumnUsable(const GridRect& subRange, int column) const {
    for (int row = subRange.y; row < subRange.y + GetHeight(); ++row) {
        if (!map.IsInsideFloorBounds(GetFloor(), column, row)) return false;
        const int tile = map.RequireCell({GetFloor(), column, row}).GetTileIdEx(Occupant::Excluded);
        if (tile == map.context.tables.plotId || tile == ObjectId::Platform || tile == ObjectId::Hall ||
            tile == ObjectId::Works)
            return true;
    }
    return false;
}

void MapZone::Write(vorel::OutputStream& output) const {
    record.Write(output);
    WriteCount(output, subRanges.size());
    for (const GridRect& range : subRanges) range.Write(output);
}

void MapZone::Read(vorel::InputStream& input) {
    // The record goes first, because the checks below need its floor.
    record.Read(input, map);
    const int count = ReadInRange(input, 0, SubRangeCount, "the count of a zone's sides");
    // A save may hold fewer sides than there are; the remaining ones keep the values they had.
    for (GridRect& range : std::span(subRanges).first(static_cast<size_t>(count))) {
        range.Read(input);
        RequireOnFloor(map, GetFloor(), range, "a zone's side");
    }
}

void StationZone::SetKind(int line) {
    kind = line;
    map.zones.UpdateLineMarks(*this);
}

// For platform rows 10 to 12, Down gives row 13 and Up gives row 9. With any other side there is
// no track row above or below.
std::optional<int> StationZone::FindTrackY() const {
    if (side == GridDirection::Down) return GetAnchorY() + 1;
    if (side == GridDirection::Up) return GetAnchorY() - GetHeight();
    return std::nullopt;
}

int StationZone::GetEdgeRow() const {
    return side == GridDirection::Up ? GetBounds().y : GetAnchorY();
}

int StationZone::CountTrackCells() const {
    // Without a track row the height is the length that counts.
    if (!FindTrackY()) return GetHeight();
    int count = 0;
    for (int x = GetBounds().x; x <= GetAnchorX(); ++x)
        count += IsPlatformTile(map.RequireCell({GetFloor(), x, GetEdgeRow()})) ? 1 : 0;
    return count;
}

// Searches the last row from right to left, whichever side the track is on, and accepts stairs and
// lifts as well as platform tiles. If nothing fits, the last column is returned, so callers always
// get a column of the zone.
int StationZone::FindFirstTrackColumn() const {
    for (int x = GetAnchorX(); x >= GetBounds().x; --x) {
        const MapCell& cell = map.RequireCell({GetFloor(), x, GetAnchorY()});
        if (IsPlatformTile(cell) || cell.GetKind() == ObjectKind::Stairs ||
            cell.GetKind() == ObjectKind::Lift)
            return x;
    }
    return GetAnchorX();
}

int StationZone::GetFirstTrackRegion() const {
    return map.RequireCell({GetFloor(), FindFirstTrackColumn(), GetAnchorY()}).GetRegion();
}

MapCell& StationZone::PickBoardingCell() const {
    const int last = FindFirstTrackColumn(), count = CountTrackCells();
    // With the last column at 20 and 8 platform cells, waiting starts at column 13; the limit
    // keeps it from reaching past the zone's first column.
    const int first = std::max(last - count + 1, GetBounds().x);
    const auto cellAt = [&](int x) -> MapCell& { return map.RequireCell({GetFloor(), x, GetEdgeRow()}); };
    if (count == 0) return cellAt(last);

    Random& random = map.context.random;
    if (!random.RandomPercentChance(WanderPercent)) {
        // Queues fill up from where the head of the train will stop
        const int step = side == GridDirection::Down ? -1 : 1;
        int x = side == GridDirection::Up ? first : last;
        while (x >= first && x <= last && cellAt(x).GetReservers().size() >= FullQueue) x += step;
        // When each cell is full, x has left the range, and the random choice below decides
        // instead.
        if (x >= first && x < last) return cellAt(x);
    }
    return cellAt(last - random.RandomInt(last - first + 1));
}

// Adds the fare bonus of facilities on this floor whose rectangle touches the platform's. A
// facility's first footprint cell serves as its corner, and its size comes from its definition.
// Those that raise all fares are left out of a single platform's sum.
int StationZone::SumServiceValue() const {
    const GridRect bounds = GetBounds();
    int sum = 0;
    for (const RatedMapObject* facility : map.GetFacilities()) {
        const MapCell& corner = *facility->GetFootprint().front();
        const ObjectDefinition& definition = facility->GetDefinition();
        if (corner.GetFloor() != GetFloor() || definition.HasFlag(ObjectFlag::RaisesAllFares)) continue;
        if (vorel::Geometry2D::RectsTouch<int32_t>(
                {bounds.x, bounds.y, bounds.width, bounds.height},
                {corner.GetX(), corner.GetY(), definition.width, definition.depth}))
            sum += facility->ComputeFareBonus();
    }
    return sum;
}

void StationZone::Write(vorel::OutputStream& output) const {
    WriteInts(output, {key, side, kind});
    MapZone::Write(output);
}

void StationZone::Read(vorel::InputStream& input) {
    key = BinarySerializer::ReadInt32(input);
    side = ReadInRange(input, 0, GridDirection::Count - 1, "the side of a platform's track");
    // Set directly and not through SetKind, so reading doesn't update the line marks.
    kind = ReadInRange(input, NoLine, map.context.tables.lines.GetSize() - 1, "a platform's line");
    MapZone::Read(input);
}

}  // namespace game
