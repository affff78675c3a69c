/*
 * Turns the cells of the map into sprite commands for ground, walls, objects and their glow.
 * DrawMapObjects builds a CellPainter for one pass; it reads the mode, cursor and settings once
 * and then paints cell after cell. For each, PaintCell chooses the tile's picture, and Prepare
 * fills a command with place, order and light. That command goes by value to the painters of tile
 * and object, so each can shift order, height or blend without touching the others' copy. Layers
 * within a cell differ only by small steps of `order`, so a new layer must find a free step
 * between those used here.
 */
#include "game/field/painting/ObjectPainting.h"

#include <algorithm>
#include <array>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/ObjectPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/painting/Barriers.h"
#include "game/field/painting/Sky.h"
#include "game/field/painting/WallPainting.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/UpperEnd.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

using vorel::ColorArgb;
using vorel::GridDirection;
using vorel::IntPair;

constexpr ColorArgb HiddenFloorTint(160, 160, 160);
constexpr ColorArgb SoldOutTint(190, 186, 200);
constexpr ColorArgb EntranceTint(255, 0, 0);  // for developers
constexpr SpriteBlend Unavailable = SpriteBlend::Dimmed(128);
constexpr SpriteBlend FaintStairs = SpriteBlend::Translucent(64);

constexpr int PlatformEdges = 3, PlatformLampSpacing = 4;  // variants, cells
constexpr int HallTones = 5, BookingHallEdges = 2;         // variants without an aisle
constexpr int GroundWorks = 3;                             // variants before those of an upper floor
constexpr int ScaffoldTracks = 3;
constexpr int EscalatorPhases = 4;
constexpr int MiddleBalustradeTrack = 4, NearBalustradeTrack = 5;
constexpr int LiftFrontTrack = 2, LiftCapTrack = 3;
constexpr int LastLiftDoorTime = 2;

// Land that nobody has built on is parted as plots are, and each parcel has its mixture: variants of the
// town's grass, and after them those of its undergrowth
constexpr int GrassVariants = 6;                   // for each town
constexpr int WildVariants = 2, FieldPieces = 18;  // of each town's undergrowth
constexpr int MidstPieces = 3;                     // the others end at one side or more
constexpr int ParcelWidth = 4, ParcelOffset = 3;   // cells
using Mixture = std::array<int, 8>;
// 0 to 5 are grass, 6 and 7 the wild variants, and 8 is the base to which ChooseFieldPiece adds 0
// to 17. Each of the eight entries is equally likely, so half of OpenLand is variant 0, and a
// quarter each 1 and 2.
constexpr Mixture OpenLand = {0, 0, 0, 0, 1, 1, 2, 2}, WildLand = {0, 1, 1, 2, 6, 6, 6, 7},
                  Field = {8, 8, 8, 8, 8, 8, 8, 8};
// Of eight equally likely parcels, three are open, three wild and two fields.
constexpr std::array<Mixture, 8> Parcels = {
    OpenLand, WildLand, OpenLand, Field, WildLand, OpenLand, WildLand, Field};

/// By chance, but always the same for a place.
uint32_t DrawLot(int x, int y) {
    // Unsigned arithmetic wraps on overflow, so any coordinates give a defined result. As it keeps
    // no state, the land looks the same in every frame and pass.
    uint32_t hash = static_cast<uint32_t>(x) * 0x9E3779B1 ^ static_cast<uint32_t>(y) * 0x85EBCA77;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6D;
    return hash ^ hash >> 13;
}

/// What is shown for a tile or an object; it may be another definition's.
struct Picture {
    const ObjectDefinition* definition;  // null: nothing
    int time;
};

// PaintFinishedObject lets objects that face away cover their users; those listed here keep the
// lower order in every rotation.
bool IsAlwaysBehindUsers(const ObjectDefinition& definition) {
    return definition.kind == ObjectKind::Stairs || definition.kind == ObjectKind::Lift ||
           definition.kind == ObjectKind::Walkway || definition.id == ObjectId::RoundBench;
}

/// Paints the cells of one pass, with what all of them have in common looked up once.
class CellPainter {
public:
    explicit CellPainter(MapPainter& painter);

    void PaintCells(CellPass pass);
    void PaintStairsOfHiddenFloors();
    void PaintFloorAboveCursor();

private:
    // Whether the present mode shows the cell at all. Floor openings appear only while aiming or
    // choosing a floor.
    bool IsListed(const MapCell& cell) const;
    void PaintCell(const MapCell& cell);
    // `place` gives position, order and whether building is possible, `sight` whether the sky is
    // above.
    SpriteCommand Prepare(const MapCell& place, const MapCell& sight) const;
    // Nothing means no tint, so the sprite keeps its full colours.
    std::optional<ColorArgb> GetLight(int percentInTheOpen) const;
    int GetLoopTime(const ObjectDefinition& definition) const;
    Picture GetGrass(int variant) const;
    Picture GetGrass(const MapCell& cell) const;
    IntPair GetParcel(const MapCell& cell) const;
    bool IsOpenLand(const MapCell& cell) const;
    int ChooseFieldPiece(const MapCell& cell) const;

    Picture ChooseTile(const MapCell& cell, const ObjectDefinition& tile) const;
    bool IsInSecondRow(const MapCell& cell, const ObjectDefinition& tile) const;
    bool IsForSale(const MapCell& cell, const ObjectDefinition& tile) const;
    void PaintTile(const MapCell& cell, const ObjectDefinition& tile, Picture picture, SpriteCommand sprite);
    bool IsAmidItsLike(const MapCell& cell, const ObjectDefinition& tile) const;
    void PaintPlatformLamp(const MapCell& cell, SpriteCommand sprite);
    void PaintGlow(int floor, const ObjectDefinition& definition, SpriteCommand sprite);

    bool IsInTheWay(const RatedMapObject& object) const;
    void PaintObject(const MapCell& cell, SpriteCommand sprite);
    void PaintScaffold(const RatedMapObject& object, int32_t key);
    void PaintShopToLet(const MapCell& cell, SpriteCommand sprite);
    Picture ChooseObject(const MapCell& cell) const;
    void PaintFinishedObject(const MapCell& cell, SpriteCommand sprite);
    void PaintEscalator(int floor, SpriteCommand sprite);
    int32_t PaintLift(const MapCell& cell, SpriteCommand sprite);
    void PaintPlatformNumber(const MapCell& cell, const SpriteCommand& post);

    // Members are initialised in the order of their declaration, and later ones read earlier ones:
    // `map` and `tables` need `context`, `mode`, `placement` and `cursor` need `editor`, and
    // `groundFloor` needs `map`. Keep this order.
    MapPainter& painter;
    GameContext& context;
    const GridMap& map;
    const MasterDataTables& tables;
    const Editor& editor;
    const EditMode mode;
    const Placement placement;
    // Null while there is no cursor cell; check it before use.
    const MapCell* const cursor;
    const int groundFloor;
    const bool isLit, hasWalls;
};

CellPainter::CellPainter(MapPainter& painter)
    : painter(painter),
      context(painter.context),
      map(context.FirstMap()),
      tables(context.tables),
      editor(painter.field.editor),
      mode(editor.GetMode()),
      placement(editor.GetPlacement()),
      cursor(editor.GetCursorCell()),
      groundFloor(map.GroundFloorIndex()),
      isLit(!context.settings.IsLightingOff()),
      hasWalls(context.game[GameInt::WallsHidden] == 0) {}

// Which cells

bool CellPainter::IsListed(const MapCell& cell) const {
    const ObjectDefinition& definition = cell.CellDefinition();
    if (definition.HasFlag(ObjectFlag::FloorOpening)) return IsAiming(mode) || mode == EditMode::FloorChoice;
    // While an object is carried, viaducts above or below the ground floor are left out, so that
    // they don't hide the cells under them.
    const bool isViaduct = definition.kind == ObjectKind::Track || definition.id == ObjectId::ViaductRim;
    return !isViaduct || !CarriesObject(mode) || cell.GetFloor() == groundFloor;
}

void CellPainter::PaintCells(CellPass pass) {
    for (const MapCell* cell : painter.GetCells(pass))
        if (IsListed(*cell)) PaintCell(*cell);
}

/// Stairs are seen whole from either floor.
void CellPainter::PaintStairsOfHiddenFloors() {
    for (const FacingAnchor& link : map.links.GetLinkRecords()) {
        if (link.linkType != LinkType::Stairs) continue;
        const MapCell* lower = map.GetCell(link.position);
        const MapCell* upper = FindUpperEnd(link);
        if (!lower || !upper) continue;

        // Only a link with exactly one end on a shown floor needs help: with the lower end shown,
        // the upper is painted, and the other way round. If both or neither are shown, nothing is
        // added.
        const bool showsLower = context.shownFloors.IsFloorShown(lower->GetFloor());
        if (showsLower != context.shownFloors.IsFloorShown(upper->GetFloor()))
            PaintCell(showsLower ? *upper : *lower);
    }
}

/// While stairs or a lift are placed, the hidden floor that they would reach is seen up to their landing.
void CellPainter::PaintFloorAboveCursor() {
    if (!cursor || !CarriesObject(mode)) return;
    const ObjectDefinition& definition = editor.GetPlacedDefinition();
    const bool isStairs = definition.kind == ObjectKind::Stairs;
    const MapCell& anchor = cursor->GetAnchorCell();
    const int floor = anchor.GetFloor() + 1;
    if ((!isStairs && definition.kind != ObjectKind::Lift) || context.shownFloors.IsFloorShown(floor)) return;

    // The corner of the floor nearest to the viewer that is still painted. A lift anchored at (5,
    // 7) gives (6, 8), so columns 0 to 6 and rows 0 to 8 appear, and nothing in front of the
    // landing hides it.
    IntPair last = {anchor.GetX() + 1, anchor.GetY() + 1};
    if (isStairs) {
        // Stairs arrive elsewhere than they start, so the corner moves by their offset, and by one
        // more cell for two of the rotations.
        last = last + GridMap::FloorLinkOffset(definition, placement.rotation);
        if (placement.rotation == GridDirection::Up) ++last.y;
        if (placement.rotation == GridDirection::Left) ++last.x;
    }
    for (int y = 0; y <= last.y; ++y)
        for (int x = 0; x <= last.x; ++x) {
            const MapCell* cell = map.GetCell(floor, x, y);
            // The upper ends of stairs are there already
            if (cell && !cell->IsVoid() && cell->GetKind() != ObjectKind::Stairs && painter.IsNearView(*cell))
                PaintCell(*cell);
        }
}

// One cell

void CellPainter::PaintCell(const MapCell& place) {
    // What is seen on a cell may come from another cell: `place` stays the position to paint at,
    // `cell` supplies tile, walls and occupant.
    const MapCell& cell = painter.GetSight(place);
    const ObjectDefinition& tile = cell.CellDefinitionEx(Occupant::Excluded);
    const Picture picture = ChooseTile(cell, tile);
    // Closed land above the ground floor has no picture; leaving here also drops its walls and
    // occupant.
    if (!picture.definition) return;

    const SpriteCommand sprite = Prepare(place, cell);
    // The end of stairs on a hidden floor is painted without the tile and walls around it, or a
    // lone piece of floor would hang there.
    const bool isStairsAlone =
        cell.GetKind() == ObjectKind::Stairs && !context.shownFloors.IsFloorShown(cell.GetFloor());
    if (!tile.IsEmpty() && !isStairsAlone) {
        PaintTile(place, tile, picture, sprite);
        if (hasWalls) PaintWalls(painter, cell, sprite.tint);
        if (hasWalls && tile.id == ObjectId::Platform) PaintPlatformLamp(cell, sprite);
    }
    // An object over several cells is painted from a single one; its footprint parts would queue
    // it again.
    if (cell.GetOccupant() && !cell.IsFootprintPart()) PaintObject(cell, sprite);
}

/// Stairs and shops can stand half in the open, half in a lit hall.
std::optional<ColorArgb> CellPainter::GetLight(int percentInTheOpen) const {
    if (!isLit || percentInTheOpen == 0) return std::nullopt;
    return painter.field.sky.GetLight(percentInTheOpen);
}

/// Place, order and light of all that is on the cell.
SpriteCommand CellPainter::Prepare(const MapCell& place, const MapCell& sight) const {
    const IntPair origin = painter.GetCellOrigin(place);
    SpriteCommand sprite = {
        .sheet = Sheet::Objects, .entry = 0, .order = place.GetDrawKey(), .x = origin.x, .y = origin.y};

    // Placing replaces daylight by signals: cells that can't take the object are dimmed, and those
    // of hidden floors greyed. Only Play mode has light from the sky; other modes keep the plain
    // colours.
    if (IsPlacing(mode)) {
        if (!CanPlaceOnCell(context, &place, placement)) sprite.blend = Unavailable;
        if (!context.shownFloors.IsFloorShown(place.GetFloor())) sprite.tint = HiddenFloorTint;
    } else if (mode == EditMode::Play) {
        if (place.HasMark(CellMark::NoLine)) sprite.blend = Unavailable;
        // All or nothing, as a tile is either under the sky or not. PaintObject replaces this by
        // the object's own share.
        sprite.tint = GetLight(sight.IsUnderSky() ? 100 : 0);
    }
    return sprite;
}

int CellPainter::GetLoopTime(const ObjectDefinition& definition) const {
    const int period = GetPackEntry(Sheet::Objects, definition.animationIndex).GetPeriod();
    // An animation without a period would make this a remainder by zero, hence at least 1. With a
    // period of 12, step 30 shows time 6.
    return editor.GetStepCounter() % std::max(period, 1);
}

Picture CellPainter::GetGrass(int variant) const {
    // The variants of each stage follow one another: variant 1 of stage 2 is time 2 * 6 + 1 = 13.
    return {&tables.objects[tables.grassId], map.GetStageIndex() * GrassVariants + variant};
}

Picture CellPainter::GetGrass(const MapCell& cell) const {
    // Two draws: the parcel's place picks the mixture, the cell's own place picks an entry of it.
    // In stage 1, entry 6 is wild 0 and gives time 1 * 20 + 0 = 20; entry 8 is wild 2, and with
    // field piece 5 gives 20 + 2 + 5 = 27.
    const IntPair place = GetParcel(cell);
    const Mixture& parcel = Parcels[DrawLot(place.x, place.y) % Parcels.size()];
    const int variant = parcel[DrawLot(cell.GetX(), cell.GetY()) % parcel.size()];
    if (variant < GrassVariants) return GetGrass(variant);
    const int wild = variant - GrassVariants, piece = wild < WildVariants ? 0 : ChooseFieldPiece(cell);
    return {&tables.objects[ObjectId::Undergrowth],
            map.GetStageIndex() * (WildVariants + FieldPieces) + wild + piece};
}

/// Its column, and the area in whose rows it lies.
IntPair CellPainter::GetParcel(const MapCell& cell) const {
    // All cells of a row take the marker from its first visible cell, so a parcel never changes
    // its area within a row.
    const MapCell& first = *map.GetCell(cell.GetFloor(), map.GetVisibleRect().x, cell.GetY());
    // The offset shifts the borders: x = 0 is alone in column 0, 1 to 4 form column 1, and 5 to 8
    // column 2.
    return {(cell.GetX() + ParcelOffset) / ParcelWidth, first.GetMarker()};
}

bool CellPainter::IsOpenLand(const MapCell& cell) const {
    const ObjectDefinition& tile = cell.CellDefinitionEx(Occupant::Excluded);
    // Rotation 0 leaves the look to chance; any other is a variant that ChooseTile shows as it is.
    if (tile.id == tables.grassId) return cell.GetRotationEx(Occupant::Excluded) == 0;
    // The path to an area is seen once that is laid
    if (tile.id == ObjectId::Footpath) return !map.IsCellLaid(cell);
    return tile.id == tables.plotId || tile.id == tables.closedAreaId;
}

/// A field has a rim wherever it ends.
int CellPainter::ChooseFieldPiece(const MapCell& cell) const {
    // One bit for each side where the field ends. Ends at sides 0 and 2 make 1 + 4 = 5, which is
    // piece 2 + 5 = 7, after the three midst pieces 0 to 2.
    int ends = 0;
    for (int side = 0; side < GridDirection::Count; ++side) {
        const MapCell* next = map.GetNeighbourCell(cell, side);
        // Where the map itself ends there is no neighbour, and the field runs on without a rim.
        if (next && (!IsOpenLand(*next) || GetParcel(*next) != GetParcel(cell))) ends |= 1 << side;
    }
    if (ends > 0) return MidstPieces - 1 + ends;
    // The coordinates are swapped to get another draw than the one that chose the variant.
    return static_cast<int>(DrawLot(cell.GetY(), cell.GetX()) % MidstPieces);
}

// Time is kept from the caller, so the glow fits the variant just painted. The tint is dropped,
// since the light of the night would darken the very lamps that shine in it.
void CellPainter::PaintGlow(int floor, const ObjectDefinition& definition, SpriteCommand sprite) {
    const int nightAlpha = painter.field.sky.GetNightAlpha();
    if (!isLit || definition.glowAnimation < 0 || nightAlpha <= 0) return;
    sprite.entry = definition.glowAnimation;
    sprite.track = 0;
    sprite.blend = SpriteBlend::Translucent(nightAlpha);
    sprite.tint.reset();
    sprite.isTileTop = false;
    painter.Paint(floor, sprite);
}

// Tiles

bool CellPainter::IsForSale(const MapCell& cell, const ObjectDefinition& tile) const {
    if (mode != EditMode::Inspect || !cell.HasMark(CellMark::Closed)) return false;
    // Looking for a new area offers closed areas only; the other targets offer the closed plots,
    // footpaths and steps.
    if (editor.GetInspectTarget() == InspectTarget::NewArea) return tile.id == tables.closedAreaId;
    return tile.id == tables.plotId || tile.id == ObjectId::Footpath || tile.id == ObjectId::Steps;
}

// The order of the tests matters. Land for sale must come first, as the next test would turn it
// into grass, and the general case comes last, as it takes the rotation for the variant without a
// further look.
Picture CellPainter::ChooseTile(const MapCell& cell, const ObjectDefinition& tile) const {
    if (IsForSale(cell, tile)) return {&tables.objects[tables.plotId], 0};
    if (tile.id == tables.plotId || tile.id == tables.closedAreaId) {
        if (cell.GetFloor() == groundFloor) return GetGrass(cell);
        // Closed land is grass on the ground floor, earth below it and nothing above it.
        return {cell.GetFloor() < groundFloor ? &tables.objects[ObjectId::Earth] : nullptr, 0};
    }
    if (IsOpenLand(cell)) return GetGrass(cell);
    if (tile.id == tables.grassId) return GetGrass(cell.GetRotationEx(Occupant::Excluded));
    // Under an occupant the tile stands still and shows its variant.
    if (tile.HasFlag(ObjectFlag::Animated) && !cell.GetOccupant()) return {&tile, GetLoopTime(tile)};
    const int variant = cell.GetRotationEx(Occupant::Excluded);
    // The edge variants repeat for each of four columns: edge 1 at x = 6 gives 1 + 3 * (6 % 4) =
    // 7.
    if (tile.id == ObjectId::Platform)
        return {&tile, variant + PlatformEdges * (cell.GetX() % PlatformLampSpacing)};
    if (tile.id == ObjectId::Hall && IsInSecondRow(cell, tile)) return {&tile, variant + HallTones};
    if (tile.id == ObjectId::BookingHall && IsInSecondRow(cell, tile))
        return {&tile, variant + BookingHallEdges};
    // The first three variants belong to the ground and below; on an upper floor variant 1 becomes
    // 4.
    if (tile.id == ObjectId::Works && cell.GetFloor() > groundFloor) return {&tile, variant + GroundWorks};
    return {&tile, variant};
}

/// There an aisle runs along each hall.
bool CellPainter::IsInSecondRow(const MapCell& cell, const ObjectDefinition& tile) const {
    // A cell beyond the map counts as different, so a hall that starts at the map's border has its
    // second row too. Definitions are compared by address, as each is one entry of the tables.
    const auto isAlike = [&](int rowsBefore) {
        const MapCell* other = map.GetCellAtOffset(cell, 0, -rowsBefore);
        return other && &other->CellDefinitionEx(Occupant::Excluded) == &tile;
    };
    return isAlike(1) && !isAlike(2);
}

/// The two tiles in front are the same, and so cover its front faces.
bool CellPainter::IsAmidItsLike(const MapCell& cell, const ObjectDefinition& tile) const {
    // Neighbours are compared by what is seen on them, since only that can cover the faces. A
    // missing neighbour covers nothing, so the tile is then drawn whole.
    const auto isAlike = [&](const MapCell* other) {
        return other && &painter.GetSight(*other).CellDefinitionEx(Occupant::Excluded) == &tile;
    };
    return isAlike(map.GetCellAtOffset(cell, 1, 0)) && isAlike(map.GetCellAtOffset(cell, 0, 1));
}

void CellPainter::PaintTile(const MapCell& cell, const ObjectDefinition& tile, Picture picture,
                            SpriteCommand sprite) {
    const int floor = cell.GetFloor();
    // For developers, the number of the cell's region stands over the tile, one order above it.
    if (vorel::GameConfig::DevelopmentMode && map.IsFreeScroll()) {
        painter.Paint(floor,
                      {.sheet = Sheet::Interface,
                       .entry = DigitFont::Small,
                       .order = sprite.order + 1,
                       .x = sprite.x + HalfCellWidth,
                       .y = sprite.y - HalfCellHeight,
                       .time = cell.GetRegion()});
        if (cell.HasFlag(CellFlag::Entrance)) sprite.tint = EntranceTint;
    }
    sprite.entry = picture.definition->animationIndex;
    sprite.time = picture.time;
    // Sampled here already because the size of the picture decides how it may be painted. Without
    // a part there is neither tile nor glow.
    const std::optional<vorel::AnimationPart> part = SampleSprite(sprite);
    if (!part) return;

    // Neither a tree nor a pier, nor a dashed line, nor what one sees through
    const int height = picture.definition->height;
    // A plain tile fills its cell exactly, with one unit of bleed on each side. For a height of
    // 10, the part must begin at y = -11 and be CellHeight + 12 high; anything larger or smaller
    // could stick out or leave gaps.
    const bool isPlain = part->x == -1 && part->y == -1 - height && part->width == CellWidth + 2 &&
                         part->height == CellHeight + 2 + height && !tile.HasFlag(ObjectFlag::FloorOpening) &&
                         tile.id != ObjectId::Works && !IsForSale(cell, tile);
    const bool isShown = context.shownFloors.IsFloorShown(floor);
    // With both front faces covered, drawing the top alone is enough.
    sprite.isTileTop = isPlain && isShown && IsAmidItsLike(cell, tile);
    painter.Paint(floor, sprite);
    // Only a plain tile on a shown floor hides what lies beneath it. Noting any other would drop
    // things that can still be seen.
    if (isPlain && isShown && floor > groundFloor) painter.cover.Cover(floor, cell.GetX(), cell.GetY());

    ++sprite.order;
    PaintGlow(floor, *picture.definition, sprite);
}

/// Between those columns where the platform's tiles are lit the most, on the railing at its back.
void CellPainter::PaintPlatformLamp(const MapCell& cell, SpriteCommand sprite) {
    const int side = GridDirection::Up;
    // Columns 1, 5, 9 and so on, and only where the back of the platform needs a wall to carry the
    // lamp.
    if (cell.GetX() % PlatformLampSpacing != 1 || !NeedsWall(cell, map.GetNeighbourCell(cell, side), side))
        return;
    const ObjectDefinition& lamp = tables.objects[ObjectId::PlatformLamp];
    sprite.entry = lamp.animationIndex;
    sprite.order += CellOrder::BackWall;
    sprite.y -= lamp.height;
    painter.Paint(cell.GetFloor(), sprite);
    PaintGlow(cell.GetFloor(), lamp, sprite);
}

// Objects

/// It stands in front of the cursor while the player wants to see through such things.
bool CellPainter::IsInTheWay(const RatedMapObject& object) const {
    // Only objects on the cursor's floor count, and being ahead in one direction is enough: with
    // the cursor at (5, 5), an object that begins at (6, 2) vanishes, while one at (5, 5) or (3,
    // 4) stays.
    if (!editor.SeesThrough() || !cursor) return false;
    const MapCell& first = *object.GetFootprint().front();
    return cursor->GetFloor() == first.GetFloor() &&
           (cursor->GetX() < first.GetX() || cursor->GetY() < first.GetY());
}

void CellPainter::PaintObject(const MapCell& cell, SpriteCommand sprite) {
    const RatedMapObject& object = *cell.GetOccupant();
    if (IsInTheWay(object)) return;
    // An object can cover cells both under the sky and under a roof, so its light is mixed by
    // their share.
    if (mode == EditMode::Play) sprite.tint = GetLight(cell.GetPercentUnderSky());
    // A running timer comes before all else, so a shop still being built shows its scaffold and
    // not the sign to let.
    if (object.IsTimerRunning()) return PaintScaffold(object, sprite.order);
    if (object.IsToLet()) return PaintShopToLet(cell, sprite);
    PaintFinishedObject(cell, sprite);
}

void CellPainter::PaintScaffold(const RatedMapObject& object, int32_t key) {
    const MapCell& first = *object.GetFootprint().front();
    for (const MapCell* cell : object.GetFootprint()) {
        const IntPair place = painter.GetCellOrigin(*cell);
        // Rows lie 10 orders apart and columns 1, and each track adds one more. The cell one row
        // and one column on from the first gets key + 10 + 1 + 1 = key + 12, and its tracks 12 to
        // 14. The commands are made from the key alone, so tint and blend of the cell don't reach
        // the scaffold.
        const int32_t order = key + 10 * (cell->GetY() - first.GetY()) + cell->GetX() - first.GetX() + 1;
        for (int track = 0; track < ScaffoldTracks; ++track)
            painter.Paint(cell->GetFloor(),
                          {.sheet = Sheet::Objects,
                           .entry = ObjectPicture::Scaffold,
                           .order = order + track,
                           .x = place.x,
                           .y = place.y - object.GetDefinition().height,
                           .time = object.GetBuildFrame(),
                           .track = track});
    }
}

void CellPainter::PaintShopToLet(const MapCell& cell, SpriteCommand sprite) {
    const int width = cell.CellDefinition().width;
    // There are signs for these two widths only; a shop of another width shows none.
    if (width != 2 && width != 4) return;
    sprite.entry = tables.objects[width == 2 ? ObjectId::ToLet : ObjectId::LargeToLet].animationIndex;
    ++sprite.order;
    painter.Paint(cell.GetFloor(), sprite);
}

Picture CellPainter::ChooseObject(const MapCell& cell) const {
    const ObjectDefinition& definition = cell.CellDefinition();
    // While an extension is looked for, a closed object looks like a plot for sale.
    if (mode == EditMode::Inspect && editor.GetInspectTarget() == InspectTarget::Extension &&
        cell.HasMark(CellMark::Closed))
        return {&tables.objects[tables.plotId], 0};
    // Steps that aren't laid yet pass for the land around them.
    if (definition.id == ObjectId::Steps && !map.IsCellLaid(cell)) return GetGrass(cell);
    return {&definition, cell.GetRotation()};
}

void CellPainter::PaintFinishedObject(const MapCell& cell, SpriteCommand sprite) {
    const RatedMapObject& object = *cell.GetOccupant();
    const ObjectDefinition& definition = object.GetDefinition();
    const Picture picture = ChooseObject(cell);
    // The back of such an object is towards the viewer, so it must come after its users instead of
    // before them.
    const bool coversUsers = FacesAway(picture.time) && !IsAlwaysBehindUsers(definition);

    sprite.entry = picture.definition->animationIndex;
    sprite.order += coversUsers ? CellOrder::ObjectInFront : CellOrder::Object;
    sprite.y -= definition.height;
    // Later lines win: the loop or the rotation is the default, a frame of the object's own
    // replaces it, and a crossing barrier follows the state of the barriers whatever came before.
    sprite.time = definition.HasFlag(ObjectFlag::Animated) ? GetLoopTime(definition) : picture.time;
    if (object.GetAnimationFrame() >= 0) sprite.time = object.GetAnimationFrame();
    if (definition.id == ObjectId::CrossingBarrier) sprite.time = painter.field.barriers.GetTime(cell);
    // This replaces the light of the sky, so a sold-out facility keeps the same tint by day and
    // night.
    if (definition.HasFlag(ObjectFlag::HasRatings) && object.NeedsRestock()) sprite.tint = SoldOutTint;
    // Faint stairs let the cells behind them be seen while building or removing; this also
    // replaces the dimming from Prepare.
    if (definition.kind == ObjectKind::Stairs && (CarriesObject(mode) || mode == EditMode::Remove))
        sprite.blend = FaintStairs;

    const int floor = cell.GetFloor();
    // A lift takes several orders, and what follows must start from its last one, or the glow
    // would fall behind its front.
    if (definition.kind == ObjectKind::Lift)
        sprite.order = PaintLift(cell, sprite);
    else if (definition.HasFlag(ObjectFlag::Escalator))
        PaintEscalator(floor, sprite);
    else
        painter.Paint(floor, sprite);

    // Seen from behind, a seat needs its back once more, four orders up, so that whatever is
    // queued in between appears to sit in it.
    if (definition.kind == ObjectKind::Seat && FacesAway(sprite.time)) {
        SpriteCommand back = sprite;
        back.entry = ObjectPicture::SeatBack;
        back.order += 4;
        painter.Paint(floor, back);
    }
    if (definition.id == ObjectId::PlatformPost) PaintPlatformNumber(cell, sprite);
    // For a lift painted from order n, PaintLift answers n + 4, and the glow gets n + 7.
    sprite.order += 3;
    PaintGlow(floor, *picture.definition, sprite);
}

/// Its riders come between the balustrades.
void CellPainter::PaintEscalator(int floor, SpriteCommand sprite) {
    const int32_t order = sprite.order;
    // Tracks 0 to 3 are the phases of the moving steps, each shown for two counts: 0 to 7 give 0,
    // 0, 1, 1, 2, 2, 3, 3. With the foot at the Down side they run backwards, from 3 to 0.
    const int phase = editor.GetStepCounter() / 2 % EscalatorPhases;
    sprite.track =
        StairsRotation::GetFootSide(sprite.time) == GridDirection::Down ? EscalatorPhases - 1 - phase : phase;
    painter.Paint(floor, sprite);

    sprite.track = MiddleBalustradeTrack;
    // Both balustrades count from the saved order of the steps, not from each other.
    sprite.order = order + CellOrder::MiddleBalustrade;
    painter.Paint(floor, sprite);

    sprite.track = NearBalustradeTrack;
    sprite.order = order + CellOrder::NearBalustrade;
    painter.Paint(floor, sprite);
}

/// All but the car, which has the order after the first. Answers the last order.
int32_t CellPainter::PaintLift(const MapCell& cell, SpriteCommand sprite) {
    const int floor = cell.GetFloor();
    painter.Paint(floor, sprite);
    // Leaves n + 1 free for the car; the doors take n + 2, front and cap n + 3 and n + 4.
    sprite.order += 2;

    const Elevator* lift = cell.GetOccupant()->GetLinkedObject();
    // Without a linked lift the shaft counts as idle and shows closed doors.
    const Elevator::State state = lift ? lift->GetState() : Elevator::State::Idle;
    // Fully open doors need no picture, so the car is seen.
    if (state != Elevator::State::DoorsOpen) {
        const bool closes = state == Elevator::State::DoorsClosing;
        const bool moves = closes || state == Elevator::State::DoorsOpening;
        SpriteCommand doors = sprite;
        // The door pictures of each rotation lie two entries apart, hence twice the time, which
        // holds the rotation here.
        doors.entry =
            (closes ? ObjectPicture::LiftDoorsClosing : ObjectPicture::LiftDoorsOpening) + 2 * sprite.time;
        // Ticks 0, 1, 2, 3 show times 0, 1, 2, 2, as the last picture stays until the state
        // changes. `moves` is true only if there is a lift, so the pointer is valid here.
        doors.time = moves ? std::min(lift->GetStateTicks(), LastLiftDoorTime) : 0;
        painter.Paint(floor, doors);
    }
    for (const int track : {LiftFrontTrack, LiftCapTrack}) {
        ++sprite.order;
        sprite.track = track;
        painter.Paint(floor, sprite);
    }
    return sprite.order;
}

void CellPainter::PaintPlatformNumber(const MapCell& cell, const SpriteCommand& post) {
    const StationZone* platform = map.zones.FindZoneContaining(cell.GetFloor(), cell.GetX(), cell.GetY());
    // A post outside any zone simply has no number.
    if (!platform) return;
    painter.Paint(cell.GetFloor(),
                  {.sheet = Sheet::Marks,
                   .entry = Mark::PlatformNumber,
                   .order = post.order + 1,
                   .x = post.x + 23,
                   .y = post.y - 12,
                   .time = platform->GetKey() + 1});
}

}  // namespace

void DrawMapObjects(MapPainter& painter, CellPass pass) {
    CellPainter cells(painter);
    cells.PaintCells(pass);
    // Without this, each further pass would queue the same cells of hidden floors again.
    if (pass != CellPass::EachFrame) return;
    cells.PaintStairsOfHiddenFloors();
    cells.PaintFloorAboveCursor();
}

}  // namespace game
