/*
 * Finds out which sides of a cell need a wall, a railing or a platform's end, and queues the
 * fitting pieces at the cell's own place. `PaintWalls` chooses by the ground tile, whatever stands
 * on it, and builds an `Edges`, which looks up the four neighbours once for all its painting.
 * `NeedsWall` holds the rule for halls and platforms; booking halls have rules of their own.
 * Pieces at the back are mostly ordered behind the cell, those at the front before the whole
 * object on it.
 */
#include "game/field/painting/WallPainting.h"

#include <array>

#include "game/data/ids/ObjectId.h"
#include "game/data/ids/ObjectPicture.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/field/painting/MapPainter.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;
using Tint = std::optional<vorel::ColorArgb>;

/// The times of `ObjectPicture::Wall` on one side.
struct RailingSide {
    // `side` is a `GridDirection`, and also the index of the neighbour beyond the edge.
    int side;
    int railing;
    int sill;  // at the head of stairs; the next time is that of their other cell
};

// Each sill takes two times, so they follow in steps of two: 8 and 9 for `Up`, up to 14 and 15 for
// `Right`.
constexpr RailingSide RailingSides[] = {{GridDirection::Up, 0, 8},
                                        {GridDirection::Left, 1, 10},
                                        {GridDirection::Down, 2, 12},
                                        {GridDirection::Right, 3, 14}};
constexpr int RailingBesideSteps = 16;

// The times of a booking hall's walls are their sides, but for these two at its corners
constexpr int BackWallAtRightEnd = 4, FrontWallAtLeftEnd = 6;

bool IsFloor(ObjectKind kind) {
    return kind == ObjectKind::Hall || kind == ObjectKind::Platform;
}

// No neighbour counts as not unwalled, so a booking hall closes itself at the map's border.
bool IsUnwalled(const MapCell* cell) {
    return cell && cell->CellDefinitionEx(Occupant::Excluded).HasFlag(ObjectFlag::Unwalled);
}

// A platform is recognised by its ground, even with something standing on it, but stairs and doors
// by what stands there.
bool NeedsRailEdge(const MapCell* neighbour) {
    if (!neighbour) return true;
    return neighbour->GetKindEx(Occupant::Excluded) != ObjectKind::Platform &&
           neighbour->GetKind() != ObjectKind::Stairs && neighbour->GetKind() != ObjectKind::Door;
}

/// The edges of one cell.
class Edges {
public:
    // Holds references to the painter and the cell, so it must not outlive them. A neighbour may
    // be null.
    Edges(MapPainter& painter, const MapCell& cell, Tint tint) : painter(painter), cell(cell), tint(tint) {
        for (int side = 0; side < GridDirection::Count; ++side)
            neighbours[side] = cell.GetMap().GetNeighbourCell(cell, side);
    }

    void PaintRailings() const;
    void PaintPlatformEnds() const;
    void PaintBookingHallWalls() const;

private:
    bool IsBelowGround() const { return cell.GetMap().IsBasementIndex(cell.GetFloor()); }
    int32_t Behind(int32_t order = CellOrder::BackWall) const { return cell.GetDrawKey() + order; }
    /// Before the whole object, if one stands here.
    int32_t InFront(int32_t order) const { return cell.GetAnchorCell().GetDrawKey() + order; }
    void PaintRailing(const RailingSide& edge) const;
    void Paint(int32_t entry, int time, int32_t order) const;

    MapPainter& painter;
    const MapCell& cell;
    const Tint tint;
    std::array<const MapCell*, GridDirection::Count> neighbours;
};

void Edges::Paint(int32_t entry, int time, int32_t order) const {
    const vorel::IntPair place = painter.GetCellOrigin(cell);
    painter.Paint(cell.GetFloor(),
                  {.sheet = Sheet::Objects,
                   .entry = entry,
                   .order = order,
                   .x = place.x,
                   .y = place.y,
                   .time = time,
                   .tint = tint});
}

void Edges::PaintRailings() const {
    for (const RailingSide& edge : RailingSides) PaintRailing(edge);
}

// A side ends in one of three ways: nothing towards another floor, a wall where `NeedsWall` asks
// for one, or a sill at stairs over an empty tile.
void Edges::PaintRailing(const RailingSide& edge) const {
    const MapCell* neighbour = neighbours[edge.side];
    if (neighbour && IsFloor(neighbour->GetKindEx(Occupant::Excluded))) return;

    const int32_t entry = IsBelowGround() ? ObjectPicture::BasementWall : ObjectPicture::Wall;
    const bool isAcrossX = edge.side == GridDirection::Left || edge.side == GridDirection::Right;
    const bool isInFront = edge.side == GridDirection::Down || edge.side == GridDirection::Right;
    const int32_t order = isInFront ? InFront(CellOrder::Topmost) : Behind();
    if (NeedsWall(cell, neighbour, edge.side)) {
        // Beside a door to the left or right, a special piece replaces that side's usual railing.
        const bool meetsSteps = isAcrossX && neighbour && neighbour->GetKind() == ObjectKind::Door;
        return Paint(entry, meetsSteps ? RailingBesideSteps : edge.railing, order);
    }
    // The neighbour can't be null here, since `NeedsWall` is true for a missing one. This check
    // has to stay after it.
    if (neighbour->GetTileIdEx(Occupant::Excluded) != ObjectId::Empty ||
        neighbour->GetKind() != ObjectKind::Stairs)
        return;

    const MapCell& stairs = neighbour->GetAnchorCell();
    // The sill spans two cells, and each paints its own half. Along x, with the stairs' anchor at
    // 5, the cell at 4 paints the first and any other the second; for `Up` these are times 8 and
    // 9.
    const bool isFirstHalf = isAcrossX ? stairs.GetY() == cell.GetY() : stairs.GetX() - 1 == cell.GetX();
    // The sill at `Up` lies just before the cell's object, unlike the wall on that side, which
    // lies behind.
    Paint(entry, edge.sill + (isFirstHalf ? 0 : 1), edge.side == GridDirection::Up ? InFront(1) : order);
}

void Edges::PaintPlatformEnds() const {
    const int32_t entry = IsBelowGround() ? ObjectPicture::BasementPlatformEnd : ObjectPicture::PlatformEnd;
    // The side's number is also the time of its picture.
    if (NeedsRailEdge(neighbours[GridDirection::Right]))
        Paint(entry, GridDirection::Right, InFront(CellOrder::FrontFence));
    if (NeedsRailEdge(neighbours[GridDirection::Left])) Paint(entry, GridDirection::Left, Behind());
}

void Edges::PaintBookingHallWalls() const {
    const bool isRailed = cell.GetRotationEx(Occupant::Excluded) == 1;
    const int32_t entry = isRailed ? ObjectPicture::GateRailing : ObjectPicture::BookingHallWall;
    // A neighbour that is unwalled too continues the booking hall on any side. A hall also opens
    // the upper and lower sides, but not the left and right ones.
    const auto goesOn = [&](int side) { return IsUnwalled(neighbours[side]); };
    const auto isOpen = [&](int side) {
        return goesOn(side) ||
               (neighbours[side] && neighbours[side]->GetKindEx(Occupant::Excluded) == ObjectKind::Hall);
    };

    // The back wall has its own picture where the booking hall ends on the right; the front wall
    // below does the same on the left.
    if (!isOpen(GridDirection::Up))
        Paint(entry, goesOn(GridDirection::Right) ? GridDirection::Up : BackWallAtRightEnd, Behind());
    if (!goesOn(GridDirection::Right)) Paint(entry, GridDirection::Right, InFront(CellOrder::FrontFence));
    if (!isOpen(GridDirection::Down))
        Paint(entry,
              goesOn(GridDirection::Left) ? GridDirection::Down : FrontWallAtLeftEnd,
              InFront(CellOrder::FrontBorder));
    // One above the back wall, so that the left wall covers it where both meet in a corner.
    if (!goesOn(GridDirection::Left)) Paint(entry, GridDirection::Left, Behind(CellOrder::BackWall + 1));
}

}  // namespace

// `side` leads from the cell to the neighbour. The order of the tests matters: a missing neighbour
// comes first because the rest reads it, and floors and the foot of stairs are open whatever the
// cell is.
bool NeedsWall(const MapCell& cell, const MapCell* neighbour, int side) {
    if (!neighbour) return true;
    const ObjectKind ground = neighbour->GetKindEx(Occupant::Excluded);
    const bool isStairs = neighbour->GetKind() == ObjectKind::Stairs;
    if (IsFloor(ground) || (isStairs && side == StairsRotation::GetFootSide(neighbour->GetRotation())))
        return false;

    // A platform turned 1 or 2 stays open towards the track. A neighbour in another column gets no
    // wall either, as `PaintPlatformEnds` sees to those sides; stairs are excepted and go on to
    // the last test.
    if (cell.GetKindEx(Occupant::Excluded) == ObjectKind::Platform) {
        const int edge = cell.GetRotationEx(Occupant::Excluded);
        const bool facesTrack = (edge == 1 || edge == 2) && ground == ObjectKind::Track;
        const bool isFencedEnd = neighbour->GetX() != cell.GetX() && !isStairs;
        if (facesTrack || isFencedEnd) return false;
    }
    return !IsUnwalled(neighbour);
}

void PaintWalls(MapPainter& painter, const MapCell& cell, Tint tint) {
    const ObjectDefinition& tile = cell.CellDefinitionEx(Occupant::Excluded);
    // Both flags are needed; `Unwalled` alone doesn't make a booking hall.
    const bool isBookingHall = tile.HasFlag(ObjectFlag::StaysBeneath) && tile.HasFlag(ObjectFlag::Unwalled);
    if (!IsFloor(tile.kind) && !isBookingHall) return;

    const Edges edges(painter, cell, tint);
    if (IsFloor(tile.kind)) edges.PaintRailings();
    // Comes on top of the railings, so a platform can get both kinds of pieces.
    if (tile.kind == ObjectKind::Platform) edges.PaintPlatformEnds();
    if (isBookingHall) edges.PaintBookingHallWalls();
}

}  // namespace game
