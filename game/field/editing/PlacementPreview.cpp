#include "game/field/editing/PlacementPreview.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/painting/MapPainter.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::AnimationTrack;
using vorel::Graphics2D;
using vorel::GridDirection;
using vorel::IntPair;

constexpr int EffectRings = 2, AuraRings = 1;
constexpr int DotsPerLine = 6;
constexpr int DotSpacing = 24;  // on the way to a better place
enum DotTime { GoodDot, GoodDotRim, BadDot };
constexpr int LiftShaftTrack = 0, PreviewedLiftFrontTrack = 2;

/// The upper end of stairs has its floor in its picture.
constexpr int UpperEndDrop = 12;

int GetFloorHeight(const MapCell& cell) {
    return cell.CellDefinitionEx(Occupant::Excluded).height;
}

void MarkCell(Graphics2D& g, IntPair top, int32_t marker) {
    DrawPackEntryAtTime(g, top.x, top.y, Sheet::Cursors, CursorPicture::CellMarker, marker);
}

void DrawGhost(Graphics2D& g, const ObjectDefinition& definition, IntPair place, int time) {
    const auto draw = [&](AnimationTrack track) {
        DrawPackEntryAtTime(g, place.x, place.y, Sheet::Objects, definition.animationIndex, time, track);
    };
    if (definition.kind != ObjectKind::Lift) return draw(AnimationTrack::All);
    draw(AnimationTrack(LiftShaftTrack));
    draw(AnimationTrack(PreviewedLiftFrontTrack));
}

/// Over the tracks, too, the player sees what he carries.
void DrawBesideFloors(Graphics2D& g, const MapPainter& painter) {
    const Editor& editor = painter.field.editor;
    const ObjectDefinition& definition = editor.GetPlacedDefinition();
    const IntPair place = painter.GetOrigin() + editor.GetCursorCellPoint();
    if (editor.IsGhostShown()) DrawGhost(g, definition, place, editor.GetPictureTime());
    for (int row = 0; row < definition.depth; ++row)
        for (int column = 0; column < definition.width; ++column)
            MarkCell(g, place - IsoScreenPoint(column, row), CellMarker::DoesNotFit);
}

/// An object that would feel the new one.
struct Neighbour {
    const MapCell* anchor;
    bool gains;
};

/// The object on the cursor, over one cell.
class Preview {
public:
    Preview(Graphics2D& g, const MapPainter& painter, const MapCell& cell)
        : g(g),
          painter(painter),
          editor(painter.field.editor),
          map(cell.GetMap()),
          cell(cell),
          placement(editor.GetPlacement()),
          definition(editor.GetPlacedDefinition()),
          footprint{cell.GetX(), cell.GetY(), definition.width, definition.depth},
          time(editor.GetPictureTime()),
          height(GetFloorHeight(cell)),
          origin(GetTop(cell)) {}

    void Draw() const;

private:
    /// The origin of a cell, raised to its floor.
    IntPair GetTop(const MapCell& other) const {
        return painter.GetCellOrigin(other) - IntPair{0, GetFloorHeight(other)};
    }
    /// The origin of any place, raised as the cursor's cell is.
    IntPair GetTop(CellPosition at) const {
        return painter.GetOrigin() + IsoScreenPoint(at.x, at.y) -
               IntPair{0, map.FloorOffsetPixels(at.floor) + height};
    }
    void MarkCells(const std::vector<NeededCell>& needed) const;
    void DrawBetterPlace(const PossiblePlace& place) const;

    std::vector<Neighbour> FindNeighbours() const;
    void DrawNeighbours() const;
    void DrawEffectLine(const MapCell& target, DotTime dot, int dots = DotsPerLine) const;
    void DrawAura() const;
    bool IsThereAlready() const;
    void DrawLine() const;
    void DrawUpperEnd() const;
    void DrawBlockedFronts() const;
    void DrawNoAccess(IntPair cellOrigin, const ObjectDefinition& facility) const;
    void DrawSigns() const;
    void DrawTurnArrow() const;

    Graphics2D& g;
    const MapPainter& painter;
    const Editor& editor;
    const GridMap& map;
    const MapCell& cell;
    const Placement placement;
    const ObjectDefinition& definition;
    const GridRect footprint;  // anchored
    const int time;
    const int height;
    const IntPair origin;
};

void Preview::Draw() const {
    DrawNeighbours();
    if (definition.HasAura()) DrawAura();
    const bool isBuilt = IsThereAlready(), hasGhost = editor.IsGhostShown() && !isBuilt;
    if (hasGhost) DrawGhost(g, definition, origin, time);

    const std::vector<NeededCell> needed = CheckPlacement(painter.context, cell, placement);
    if (editor.GetMode() == EditMode::PlaceLine) {
        DrawLine();
    } else {
        if (const PossiblePlace* better = editor.FindBetterPlace()) DrawBetterPlace(*better);
        if (!isBuilt) MarkCells(needed);
    }
    if (hasGhost) DrawUpperEnd();

    DrawSigns();
    if (std::ranges::all_of(needed, &NeededCell::isFree)) DrawBlockedFronts();
    if (!definition.HasFlag(ObjectFlag::FixedFacing)) DrawTurnArrow();
}

/// A cross only where something is in the way. Green promises that all of them are free.
void Preview::MarkCells(const std::vector<NeededCell>& needed) const {
    const bool fits = std::ranges::all_of(needed, &NeededCell::isFree);
    for (const NeededCell& place : needed)
        MarkCell(g,
                 GetTop(place.at),
                 fits ? CellMarker::Fits : (place.isFree ? CellMarker::OnLine : CellMarker::DoesNotFit));
    if (needed.back().at.floor != cell.GetFloor())
        DrawFloorLabel(g, GetTop(needed.back().at) + IntPair{30, 24}, needed.back().at.floor);
}

/// With dots that lead there.
void Preview::DrawBetterPlace(const PossiblePlace& place) const {
    const Placement there = {placement.definitionId, place.rotation, placement.moved};
    MarkCells(CheckPlacement(painter.context, *place.anchor, there));
    const IntPair way = GetTop(*place.anchor) - origin;
    const int dots = 2 + std::max(std::abs(way.x), std::abs(way.y)) / DotSpacing;
    for (const DotTime dot : {GoodDotRim, GoodDot}) DrawEffectLine(*place.anchor, dot, dots);
    DrawFloorLabel(g, GetTop(*place.anchor) + IntPair{30, 24}, place.anchor->GetFloor());
}

// What it would do to others

std::vector<Neighbour> Preview::FindNeighbours() const {
    std::vector<Neighbour> neighbours;
    for (const RatedMapObject* object :
         CollectFacilitiesInRange(map, cell.GetFloor(), footprint, EffectRings)) {
        if (object == placement.moved) continue;
        const auto effects = painter.context.tables.GetEffectsOn(object->GetDefinition().id);
        const auto effect = std::ranges::find(effects, definition.id, &ObjectEffectDefinition::neighbour);
        if (effect != effects.end())
            neighbours.push_back({object->GetAnchorCell(), (*effect)->GetAmount(EffectRings) > 0});
    }
    return neighbours;
}

void Preview::DrawNeighbours() const {
    const std::vector<Neighbour> neighbours = FindNeighbours();
    for (const auto& [anchor, gains] : neighbours) {
        MarkCell(g, GetTop(*anchor), gains ? CellMarker::GoodNeighbour : CellMarker::BadNeighbour);
        if (gains) DrawEffectLine(*anchor, GoodDotRim);
    }
    for (const auto& [anchor, gains] : neighbours) {
        DrawEffectLine(*anchor, gains ? GoodDot : BadDot);
        MarkCell(g, GetTop(*anchor), gains ? CellMarker::Gain : CellMarker::Loss);
    }
    if (neighbours.empty()) return;

    const bool someGain = std::ranges::any_of(neighbours, &Neighbour::gains);
    const bool allGain = std::ranges::all_of(neighbours, &Neighbour::gains);
    MarkCell(g,
             origin + IntPair{0, 35},
             allGain ? CellMarker::Gain : (someGain ? CellMarker::GainAndLoss : CellMarker::Loss));
}

void Preview::DrawEffectLine(const MapCell& target, DotTime dot, int dots) const {
    const IntPair end = GetTop(target);
    for (int i = 0; i < dots; ++i) {
        const int x = vorel::IntCurveMath::EaseValue(origin.x, end.x, dots - 1, i, 0);
        const int y = vorel::IntCurveMath::EaseValue(origin.y, end.y, dots - 1, i, 0);
        DrawPackEntryAtTime(g, x + HalfCellWidth, y + HalfCellHeight, Sheet::Marks, Mark::EffectDot, dot);
    }
}

void Preview::DrawAura() const {
    for (const MapCell* reached : RingCells(map, cell.GetFloor(), footprint, AuraRings)) {
        const bool isShop = reached->GetOccupant() && reached->GetOccupant() != placement.moved &&
                            reached->HasDefinitionFlag(ObjectFlag::HasRatings) &&
                            reached->HasDefinitionFlag(ObjectFlag::InBuildMenu);
        MarkCell(g, GetTop(*reached), isShop ? CellMarker::GainingShop : CellMarker::InReach);
    }
}

// The thing itself

/// The player has just put one here: its scaffold would hide behind the ghost, and a cross would look as if
/// it had failed.
bool Preview::IsThereAlready() const {
    const RatedMapObject* object = cell.GetOccupant();
    if (!object || &object->GetDefinition() != &definition ||
        (!object->IsToLet() && !object->IsTimerRunning()))
        return false;
    return object->GetOrientation() / (definition.kind == ObjectKind::Stairs ? 2 : 1) == placement.rotation;
}

void Preview::DrawLine() const {
    for (const MapCell* onLine : editor.GetLineCells()) MarkCell(g, GetTop(*onLine), CellMarker::OnLine);
}

void Preview::DrawUpperEnd() const {
    const CellPosition above = cell.GetPosition().Moved(0, 0, 1);
    if (definition.kind == ObjectKind::Lift) return DrawGhost(g, definition, GetTop(above), time);
    if (definition.kind != ObjectKind::Stairs) return;
    const IntPair offset = GridMap::FloorLinkOffset(definition, placement.rotation);
    DrawGhost(g, definition, GetTop(above.Moved(offset.x, offset.y)) + IntPair{0, UpperEndDrop}, time + 1);
}

// Signs

void Preview::DrawSigns() const {
    const ObjectKind ground = cell.GetKind();
    const bool isOnWrongFloor = !IsCellAllowedForAgent(&cell, definition) &&
                                (ground == ObjectKind::Platform || ground == ObjectKind::Hall);
    if (isOnWrongFloor)
        DrawPackEntryAtTime(g,
                            origin.x + 30,
                            origin.y - 13 * definition.depth + 24 + Bob(painter.field.GetFrameCounter()),
                            Sheet::Marks,
                            Mark::WrongFloor,
                            static_cast<int>(definition.floorNeed));
    DrawFloorLabel(g, origin + IntPair{30, 24}, cell.GetFloor());

    if (editor.GetMode() == EditMode::Place && !definition.IsUncounted())
        DrawTextBoxDefaultFont(g,
                               u"x" + FormatNumber(definition.GetStock()),
                               DigitFont::Stock,
                               origin.x + (isOnWrongFloor ? 63 : 53),
                               origin.y - 29 * definition.depth + 21,
                               Anchor::HCenter);
}

/// The sign that the facility would bear, and beneath it the mark of whoever loses by the new object.
void Preview::DrawBlockedFronts() const {
    const BlockedFronts blocked = FindBlockedFronts(painter.context, cell, placement);
    for (const RatedMapObject* facility : blocked.others) {
        const MapCell& anchor = *facility->GetAnchorCell();
        MarkCell(g, GetTop(anchor), CellMarker::BadNeighbour);
        DrawNoAccess(painter.GetCellOrigin(anchor), facility->GetDefinition());
    }
    if (blocked.own) DrawNoAccess(painter.GetCellOrigin(cell), definition);
}

void Preview::DrawNoAccess(IntPair cellOrigin, const ObjectDefinition& facility) const {
    DrawPackEntry(g,
                  cellOrigin.x + 30,
                  cellOrigin.y + 5 - 13 * facility.depth + Bob(painter.field.GetFrameCounter()),
                  Sheet::Marks,
                  Mark::NoAccess);
}

void Preview::DrawTurnArrow() const {
    const int rotation = placement.rotation;
    const bool pointsRight = rotation == GridDirection::Up || rotation == GridDirection::Right;
    const bool pointsUp = rotation == GridDirection::Up || rotation == GridDirection::Left;
    const int x = HalfCellWidth + (pointsRight ? 15 : -15) * definition.width;
    const int y = pointsUp ? 30 - 22 * definition.depth : 22 + (15 - 15 * definition.depth) / 2;
    DrawPackEntryAtTime(g, origin.x + x, origin.y + y, Sheet::Marks, Mark::TurnArrow, rotation);
}

}  // namespace

void DrawPlacementPreview(Graphics2D& g, const MapPainter& painter, const MapCell* cell) {
    if (cell)
        Preview(g, painter, *cell).Draw();
    else
        DrawBesideFloors(g, painter);
}

void DrawFloorLabel(Graphics2D& g, IntPair point, int floor) {
    const int time = GameContext::Instance().FirstMap().FloorIndexPlusMargin(floor);
    DrawPackEntryAtTimeAnchored(g, point.x, point.y, Sheet::Marks, Mark::FloorTag, time, Anchor::HCenter);
}

}  // namespace game
