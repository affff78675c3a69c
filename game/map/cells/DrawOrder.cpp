/*
 * Assigns the keys by which cells are drawn, in two separate ways. The one for play scans each
 * floor in rows, with detours around objects of several rows, and its running total goes on from
 * floor to floor. The other makes a box for each cell and gives a box its key only after the boxes
 * found behind it. It overwrites the keys of the first way.
 */
#include "game/map/cells/DrawOrder.h"

#include <utility>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/data/ids/ObjectId.h"
#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/cells/Facing.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

namespace {

/// Walks a floor row by row. At an object of several rows it takes all that lies to the left of it first,
/// down to its anchor, and only then goes on to the right of its top row.
class RowScan {
public:
    RowScan(const MapFloor& floor, int& total)
        : floor(floor), total(total), visited(floor.GetCells().size()) {}

    void Run() {
        for (vorel::IntPair at; at.y < floor.GetHeight();) {
            if (at.x >= floor.GetWidth()) {
                at = {0, at.y + 1};
                continue;
            }
            MapCell* const cell = floor.GetCell(at.x, at.y);
            // Only a cell not seen before can make the scan jump, so the scan comes to an end even
            // though it also goes back to earlier rows.
            at = cell && Visit(*cell) ? NextAfter(*cell) : vorel::IntPair{at.x + 1, at.y};
        }
    }

private:
    /// False when the cell has its key already.
    bool Visit(MapCell& cell) {
        // `auto` is a reference into the bit vector here. A plain bool would be a copy, and the
        // cell would not be marked.
        auto seen = visited[static_cast<size_t>(cell.GetY() * floor.GetWidth() + cell.GetX())];
        if (seen) return false;
        seen = true;
        // The third cell to be visited, at screen y 40, gets 2040.
        cell.SetDrawKey(cell.GetScreenY() + total);
        total += DrawOrderStep;
        return true;
    }

    // Take an object at x 3 to 4 and y 1 to 2, with cells to its right. Its corner 3, 1 stores 5,
    // 1 as the place to resume, and from 4, 1 the scan drops to 0, 2. It follows that row to the
    // anchor 4, 2 and then returns to 5, 1. The places form a stack, as the detour may meet
    // another such object.
    vorel::IntPair NextAfter(const MapCell& cell) {
        const int x = cell.GetX(), y = cell.GetY();
        const RatedMapObject* const object = cell.GetOccupant();
        const MapCell* const right = floor.GetCell(x + 1, y);
        if (!object || !right) return {x + 1, y};

        const MapCell &corner = *object->GetFootprint().front(), &anchor = cell.GetAnchorCell();
        if (corner.GetY() == anchor.GetY()) return {x + 1, y};
        if (&cell == &corner) resumePoints.push_back({anchor.GetX() + 1, y});
        if (right->GetOccupant() == object) return {x + 1, y};
        if (&cell != &anchor) return {0, y + 1};
        if (resumePoints.empty()) return {x + 1, y};

        const vorel::IntPair resume = resumePoints.back();
        resumePoints.pop_back();
        return resume;
    }

    const MapFloor& floor;
    int& total;
    std::vector<bool> visited;
    std::vector<vorel::IntPair> resumePoints;
};

constexpr int TileHeight = CellHeight - 1;  // of a flat tile's picture
constexpr int SunkenDepth = 12;

/// The room that a cell's picture takes: in cells along x and y, in pixels upwards. The ends are exclusive.
struct CellBox {
    MapCell* cell;
    int x0, x1, y0, y1, z0, z1;
    bool visited = false;

    // True when this box starts before the other one ends on all three axes. Boxes that overlap
    // therefore lie behind each other both ways.
    bool LiesBehind(const CellBox& other) const { return x0 < other.x1 && y0 < other.y1 && z0 < other.z1; }
};

int PictureHeight(const GridMap& map, const ObjectDefinition& definition, int rotation) {
    const auto part = map.context.sheets.GetAnimation(Sheet::Objects, definition.animationIndex)
                          .SampleTrack(rotation, vorel::AnimationTrack(0));
    return part ? part->height : 0;
}

int BareTileHeight(ObjectKind kind, int pictureHeight) {
    if (kind == ObjectKind::Track) return pictureHeight + 19;
    const bool isRaised =
        kind == ObjectKind::Platform || kind == ObjectKind::Hall || kind == ObjectKind::Pavement;
    // A flat tile whose picture is TileHeight high comes to 0, while a raised one counts its whole
    // picture.
    return isRaised ? pictureHeight + 1 : pictureHeight - TileHeight;
}

CellBox BoxOfTile(const GridMap& map, MapCell& cell) {
    const ObjectDefinition* const part = cell.GetOccupant() ? cell.GetPartDefinition() : nullptr;
    const ObjectDefinition& tile = part ? *part : cell.CellDefinition();
    const int picture = PictureHeight(map, tile, part ? cell.GetPartRotation() : cell.GetRotation());

    int height = cell.GetOccupant() ? picture - TileHeight : BareTileHeight(tile.kind, picture);
    const bool climbsTowardsViewer = !StairsRotation::IsUpperEnd(cell.GetRotation()) &&
                                     FacesAway(StairsRotation::GetFootSide(cell.GetRotation()));
    // The rotation tells of a foot and an end only for stairs, hence the test of the kind.
    if (cell.GetKind() == ObjectKind::Stairs && climbsTowardsViewer) height -= 25;

    const bool isLow = tile.kind == ObjectKind::Ground || tile.kind == ObjectKind::Track;
    const int z = map.FloorOffsetPixels(cell.GetFloor()) - (isLow ? SunkenDepth : 0);
    return {&cell, cell.GetX(), cell.GetX() + 1, cell.GetY(), cell.GetY() + 1, z, z + height};
}

CellBox BoxOfObject(const GridMap& map, MapCell& anchor) {
    const ObjectDefinition& definition = anchor.CellDefinition();
    const bool isDitch = definition.id == ObjectId::Ditch;
    const int height =
        isDitch ? SunkenDepth
                : PictureHeight(map, definition, anchor.GetRotation()) - TileHeight * definition.depth;

    int z = map.FloorOffsetPixels(anchor.GetFloor());
    if (anchor.GetPartDefinition()) z += anchor.GetPartDefinition()->height;
    // With its height of SunkenDepth, a ditch thus ends exactly where it would otherwise begin.
    if (isDitch) z -= SunkenDepth;
    if (definition.kind == ObjectKind::Sunken) z -= SunkenDepth;

    const MapCell& corner = *anchor.GetOccupant()->GetFootprint().front();
    const int x = corner.GetX(), y = corner.GetY();
    return {&anchor, x, x + definition.width, y, y + definition.depth, z, z + height};
}

void OrderBehindFirst(CellBox& box, std::vector<CellBox>& boxes, int& nextKey) {
    // Marked before looking further, so that two boxes behind each other do not call one another
    // without end.
    if (std::exchange(box.visited, true)) return;
    for (CellBox& other : boxes) {
        if (!other.visited && other.LiesBehind(box)) OrderBehindFirst(other, boxes, nextKey);
    }
    box.cell->SetDrawKey(nextKey);
    nextKey += DrawOrderStep;
}

}  // namespace

void AssignDrawOrder(GridMap& map) {
    int total = 0;
    for (const MapFloor& floor : map.GetFloors()) RowScan(floor, total).Run();
}

void AssignDrawOrderByBoxes(GridMap& map) {
    map.EnsureDrawOrder();  // else the next reader would have these keys replaced
    const int64_t start = vorel::SystemUtil::CurrentTimeMillis();

    std::vector<CellBox> boxes;
    for (MapCell* cell : map.CollectCells([](const MapCell&) { return true; })) {
        // The anchor stands for the whole object; the other cells of the footprint add only the
        // box of their tile.
        const bool isAnchor = cell->GetOccupant() && !cell->IsFootprintPart();
        boxes.push_back(isAnchor ? BoxOfObject(map, *cell) : BoxOfTile(map, *cell));
    }
    LogMap("boxes made after ", vorel::SystemUtil::CurrentTimeMillis() - start, " ms");

    int nextKey = 0;
    // Starts once the vector is complete, because the ordering holds references into it that
    // growth would break.
    for (CellBox& box : boxes) OrderBehindFirst(box, boxes, nextKey);
    LogMap("boxes ordered after ", vorel::SystemUtil::CurrentTimeMillis() - start, " ms");
}

}  // namespace game
