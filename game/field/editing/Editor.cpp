#include "game/field/editing/Editor.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/hud/SelectionPanel.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/menus/NotedListWindow.h"
#include "game/windows/messages/MapPanWindow.h"
#include "game/windows/station/ObjectDetailWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

namespace VirtualKey = vorel::VirtualKey;
using vorel::GridDirection;
using vorel::Text;

constexpr Text ChooseLineEnd = u"Now choose where it ends.";
constexpr Text NothingToRemove = u"There's nothing here to remove.";
constexpr Text AtTopLevel = u"That one is as good as it will ever get.";

constexpr int BlinkFrames = 20;
constexpr int DoubleClickSteps = 10;

bool IsUnbuilt(const MasterDataTables& tables, const MapCell& cell) {
    const int tile = cell.GetTileIdEx(Occupant::Excluded);
    return tile == tables.plotId || tile == tables.closedAreaId;
}

/// Of the map, where the cursor is in the middle of the cell.
vorel::IntPair GetAimingPoint(const MapCell& cell) {
    return {cell.GetScreenX() + HalfCellWidth, cell.GetScreenY() + HalfCellHeight - Editor::AimHeight};
}

/// The middle of each strip by which a zone on a shown floor can grow.
std::vector<const MapCell*> ListStripsForSale(const GameContext& context) {
    const GridMap& map = context.FirstMap();
    std::vector<const MapCell*> strips;
    const auto addStripsOf = [&](const MapZone& zone) {
        if (!context.shownFloors.IsFloorShown(zone.GetFloor())) return;
        for (int side = 0; side < MapZone::SubRangeCount; ++side) {
            const GridRect& strip = zone.GetSubRange(side);
            if (map.zones.CanGrow(zone, side))
                strips.push_back(
                    map.GetCell(zone.GetFloor(), strip.x + strip.width / 2, strip.y + strip.height / 2));
        }
    };
    for (const auto& platform : map.zones.GetStationZones()) addStripsOf(*platform);
    for (const auto& hall : map.zones.GetTrackZones()) addStripsOf(*hall);
    return strips;
}

}  // namespace

// Modes

void Editor::SetEditMode(EditMode newMode) {
    // The floor choice only interrupts a mode
    if (newMode == EditMode::FloorChoice)
        EnterFloorChoice();
    else
        LeaveMode();
    context.profile[ProfileInt::CompactFloorButtons] = newMode == EditMode::FloorChoice ? 0 : 1;

    const bool choosesOther = newMode == EditMode::Inspect || newMode == EditMode::CellEdit ||
                              newMode == EditMode::UseItem || newMode == EditMode::Focus;
    if (choosesOther) field.selection.ClearSelection();  // its buttons would do nothing

    mode = newMode;
    stepCounter = 0;
    restsUntil = 0;
    lastLookout = {};
    betterPlace.reset();
    if (mode == EditMode::Play) cursorBeforeArea.reset();
    question = nullptr;
    SetModeCommandLabels();
    field.camera.CancelFocus();
    field.InvalidateMapCache();
}

void Editor::GiveUp() {
    const std::optional<vorel::IntPair> before = cursorBeforeArea;
    SetEditMode(EditMode::Play);
    if (!before) return;
    field.camera.HideCursor();  // it would choose what stands there
    field.OpenChild(CreateMapPan(*before));
}

void Editor::LeaveMode() {
    switch (mode) {
        case EditMode::Place:
        case EditMode::Move:
            field.selection.ClearSelection();
            break;
        case EditMode::CellEdit:
            EndCellEdit();
            break;
        case EditMode::UseItem:
            pendingItem = nullptr;
            break;
        case EditMode::PlaceLine:
        case EditMode::Inspect:
            break;
        default:
            return;
    }
    context.messages.ReleaseHeld();
}

void Editor::SetModeCommandLabels() {
    using enum CommandLabel;
    switch (mode) {
        case EditMode::Play:
            return field.SetCommandLabels(Save, Menu);
        case EditMode::Place:
        case EditMode::Move:
            return field.SetCommandLabels(
                GetPlacedDefinition().HasFlag(ObjectFlag::FixedFacing) ? None : Rotate, Back);
        case EditMode::PlaceLine:
            return field.SetCommandLabels(Done, Back);
        case EditMode::Focus:
            return field.SetCommandLabels(None, None);
        default:
            return field.SetCommandLabels(None, Back);
    }
}

void Editor::BeginPlacement(int definitionId) {
    const ObjectDefinition& definition = context.tables.objects[definitionId];
    placeDefinitionId = definitionId;
    lineStart = nullptr;
    blinkPhase = 0;
    field.camera.StopFollowing();

    const int paintings = context.sheets.GetAnimation(Sheet::Objects, definition.animationIndex).GetPeriod();
    const bool hasOneView = definition.HasFlag(ObjectFlag::FixedFacing) && paintings < GridDirection::Count;
    placeRotation = hasOneView ? 0 : GridDirection::Down;

    const bool isLine = definition.kind == ObjectKind::Walkway;
    SetEditMode(isLine ? EditMode::PlaceLine : EditMode::Place);
    BeginWhereItFits();
    if (isLine) AskForLineStart(context, definition);
}

void Editor::BeginMove(const MapCell& cell) {
    const MapCell& anchor = cell.GetAnchorCell();
    movingObject = anchor.ShareOccupant();
    placeDefinitionId = anchor.GetTileId();
    placeRotation = anchor.GetRotation();
    if (anchor.GetKind() == ObjectKind::Stairs) placeRotation = StairsRotation::GetFootSide(placeRotation);
    blinkPhase = 0;
    SetEditMode(EditMode::Move);
    field.camera.StopFollowing();
    AimAt(anchor);
}

void Editor::BeginRemove() {
    SetEditMode(EditMode::Remove);
    field.camera.StopFollowing();
}

void Editor::BeginInspect(InspectTarget target) {
    SetEditMode(EditMode::Inspect);
    inspectTarget = target;
    field.camera.StopFollowing();
    if (target == InspectTarget::Extension)
        field.camera.FocusOnNearest(ListStripsForSale(context));
    else
        cursorBeforeArea = field.camera.GetCursor();
}

void Editor::BeginItemUse(GoodsDefinition& goods) {
    SetEditMode(EditMode::UseItem);
    pendingItem = &goods;
}

// Cells

MapCell* Editor::CellAtMapPoint(vorel::IntPair point, LandForSale land) const {
    const GridMap& map = context.FirstMap();
    const bool seeksLand = land == LandForSale::Selectable && mode == EditMode::Inspect;
    for (int floor = map.GetFloorCount() - 1; floor >= 0; --floor) {
        if (!context.shownFloors.IsFloorShown(floor)) continue;

        const vorel::IntPair place = ScreenToCell(point.x, point.y + map.FloorOffsetPixels(floor));
        MapCell* cell = map.GetCell(floor, place.x, place.y);
        if (!cell || !IsUsable(*cell)) continue;

        const bool isAir = floor > map.GroundFloorIndex() && IsUnbuilt(context.tables, *cell);
        if (!isAir || (seeksLand && cell->HasMark(CellMark::Closed))) return cell;
    }
    return nullptr;
}

bool Editor::IsUsable(const MapCell& cell) const {
    if (cell.IsVoid()) return false;
    if (CarriesObject(mode))
        return cell.GetKind() != ObjectKind::Track && cell.GetTileId() != ObjectId::ViaductRim;
    return !cell.HasDefinitionFlag(ObjectFlag::FloorOpening);
}

MapCell* Editor::GetCursorCell(LandForSale land) const {
    return CellAtMapPoint(field.camera.GetCursor() + vorel::IntPair{0, AimHeight}, land);
}

void Editor::AimAt(const MapCell& cell) {
    field.camera.SetCursor(GetAimingPoint(cell));
    field.camera.RequestRecentre();
}

vorel::IntPair Editor::GetCursorCellPoint() const {
    if (const MapCell* cell = GetCursorCell()) return {cell->GetScreenX(), cell->GetScreenY()};
    const GridMap& map = context.FirstMap();
    const vorel::IntPair place = GetPlaceOnGround();
    return IsoScreenPoint(place.x, place.y) -
           vorel::IntPair{0, map.FloorOffsetPixels(map.GroundFloorIndex())};
}

vorel::IntPair Editor::GetPlaceOnGround() const {
    const GridMap& map = context.FirstMap();
    const vorel::IntPair cursor = field.camera.GetCursor();
    return ScreenToCell(cursor.x, cursor.y + AimHeight + map.FloorOffsetPixels(map.GroundFloorIndex()));
}

// What is being placed

Placement Editor::GetPlacement() const {
    return {placeDefinitionId, placeRotation, mode == EditMode::Move ? movingObject.lock().get() : nullptr};
}

const ObjectDefinition& Editor::GetPlacedDefinition() const {
    return context.tables.objects[placeDefinitionId];
}

int Editor::GetPictureTime() const {
    switch (GetPlacedDefinition().kind) {
        case ObjectKind::Stairs:
            return StairsRotation::OfLowerEnd(placeRotation);
        case ObjectKind::Hall: {
            const GridMap& map = context.FirstMap();
            const MapCell* cell = GetCursorCell();
            return map.FloorIndexPlusMargin(cell ? cell->GetFloor() : map.GroundFloorIndex());
        }
        default:
            return placeRotation;
    }
}

std::vector<MapCell*> Editor::GetLineCells() const {
    const MapCell* end = GetCursorCell();
    if (!lineStart || !end) return {};
    return GetLineRangeCells(context, *lineStart, *end, placeDefinitionId).value_or(std::vector<MapCell*>());
}

bool Editor::IsInPlacementFootprint(const MapCell& cell) const {
    const MapCell* anchor = GetCursorCell();
    if (!anchor) return false;
    // Without an object on it, the cursor is one cell
    const vorel::IntPair size = IsPlacing(mode)
                                    ? vorel::IntPair{GetPlacedDefinition().width, GetPlacedDefinition().depth}
                                    : vorel::IntPair{1, 1};
    const GridRect footprint = {anchor->GetX(), anchor->GetY(), size.x, size.y};
    return footprint.FromInclusive().Contains(cell.GetX(), cell.GetY());
}

std::optional<PossiblePlace> Editor::FindPlaceNearCursor(Range range) const {
    const GridMap& map = context.FirstMap();
    const MapCell* cell = GetCursorCell();
    const vorel::IntPair ground = GetPlaceOnGround();
    if (!cell) cell = map.GetCell(map.GroundFloorIndex(), ground.x, ground.y);  // a track, for instance
    if (!cell) return std::nullopt;

    const vorel::IntPair cursor = field.camera.GetCursor(), view = field.camera.GetViewSizeInMap();
    const auto canBeAimedAt = [&](const MapCell& place) {
        const vorel::IntPair aim = GetAimingPoint(place), way = aim - cursor;
        const bool isBeside = std::abs(way.x) < view.x / 3 && std::abs(way.y) < view.y / 3;
        return (isBeside || range == Range::Anywhere) &&
               CellAtMapPoint(aim + vorel::IntPair{0, AimHeight}) == &place;
    };
    return FindNearestPlace(context, *cell, GetPlacement(), canBeAimedAt);
}

void Editor::LookForBetterPlace() {
    const MapCell* cell = GetCursorCell();
    const Lookout lookout = {cell, placeDefinitionId, placeRotation, context.FirstMap().GetRevision()};
    if (std::exchange(lastLookout, lookout) == lookout) return;

    context.messages.ReleaseHeld();  // what was in the way at the last place
    betterPlace.reset();
    if (!cell || CanPlaceAt(context, *cell, GetPlacement())) return;
    betterPlace = FindPlaceNearCursor();
    if (betterPlace && betterPlace->anchor == cell && betterPlace->rotation == placeRotation)
        betterPlace.reset();
}

/// The cursor is where the map was last touched: that may be out of sight by now, or beneath the buttons.
void Editor::BeginWhereItFits() {
    Camera& camera = field.camera;
    if (!camera.IsInSight(camera.GetCursor())) camera.SetCursor(camera.GetViewCenter());
    if (CarriesObject(mode))
        if (const auto place = FindPlaceNearCursor()) TakeTo(*place);
    BringIntoSight();
}

/// So that the next one doesn't hang over what has just been built. That stays in sight. One more press
/// builds the next, so it waits only where it does well.
void Editor::WaitWhereItFits() {
    const auto place = FindPlaceNearCursor(Range::BesideCursor);
    if (!place || !place->inTheWay.empty() || !IsCellAllowedForAgent(place->anchor, GetPlacedDefinition()))
        return;
    TakeTo(*place);
    BringIntoSight();
}

void Editor::BringIntoSight() {
    Camera& camera = field.camera;
    const vorel::IntPair cursor = camera.GetCursor();
    if (JoinsFloors(GetPlacedDefinition()))
        camera.CenterOn(cursor - vorel::IntPair{0, CellHeight});  // so that the upper end is seen, too
    else if (!camera.IsInSight(cursor))
        camera.CenterOn(cursor);
    camera.SetCursor(cursor);
    camera.RequestRecentre();
}

void Editor::TakeTo(const PossiblePlace& place) {
    placeRotation = place.rotation;
    AimAt(*place.anchor);
}

void Editor::CarryTo(const MapCell& cell) {
    if (stepCounter < restsUntil && cell.GetOccupant()) return;  // on what has just been built
    if (betterPlace) {
        const Placement there = {placeDefinitionId, betterPlace->rotation, GetPlacement().moved};
        const auto shown = CheckPlacement(context, *betterPlace->anchor, there);
        if (Contains(shown, cell.GetPosition(), &NeededCell::at)) return TakeTo(*betterPlace);
    }
    AimAt(cell);
}

bool Editor::IsGhostShown() const {
    return blinkPhase < BlinkFrames / 2;
}

void Editor::AdvanceBlink() {
    blinkPhase = (blinkPhase + 1) % BlinkFrames;
}

// The step

void Editor::CountStep() {
    stepCounter = NextCount(stepCounter);
}

bool Editor::Step() {
    if (StepMode()) return true;
    if (!IsBuilding(mode) || !device.keys.KeyPressed(VirtualKey::Soft3) || !field.IsTopScreen()) return false;
    ToggleSeeThrough();
    return true;
}

bool Editor::StepMode() {
    switch (mode) {
        case EditMode::Place:
        case EditMode::PlaceLine:
        case EditMode::Move:
            return StepPlacing();
        case EditMode::Remove:
            return StepRemoving();
        case EditMode::Inspect:
            return StepInspecting();
        case EditMode::CellEdit:
            return StepCellEdit();
        case EditMode::UseItem:
            return StepItemUse();
        case EditMode::FloorChoice:
            if (!device.keys.KeyPressed(VirtualKey::Confirm)) return false;
            context.shownFloors.ToggleFloorShown(GetChosenFloor(), FloorChange::Announced);
            field.camera.FocusOnFloor(GetChosenFloor());
            return false;
        default:
            return false;
    }
}

bool Editor::StepPlacing() {
    field.selection.UpdateSelection();
    if (CarriesObject(mode)) LookForBetterPlace();
    if (InputPressedOrKey(CommandLabel::Rotate, ButtonKey::Rotate)) {
        Rotate();
    } else if (InputPressed(CommandLabel::Done)) {
        SetEditMode(EditMode::Play);
        return true;
    }
    if (OpenInformation(GetPlacedDefinition())) return true;
    if (device.keys.KeyPressed(VirtualKey::Confirm)) ConfirmPlacing(GetCursorCell());
    return false;
}

void Editor::Rotate() {
    const ObjectDefinition& definition = GetPlacedDefinition();
    if (definition.HasFlag(ObjectFlag::FixedFacing)) return;
    if (definition.HasFlag(ObjectFlag::TwoFacings))
        placeRotation = placeRotation == GridDirection::Right ? GridDirection::Down : GridDirection::Right;
    else
        placeRotation = (placeRotation + 1) % GridDirection::Count;
}

bool Editor::OpenInformation(const ObjectDefinition& definition) {
    if (device.keys.KeyPressed(VirtualKey::Num1) || device.pad.PadButtonClicked(PadButton::X))
        field.OpenChild(CreateObjectDetailForDefinition(definition));
    else if (device.keys.KeyPressed(VirtualKey::Num2) || device.pad.PadButtonClicked(PadButton::Y))
        field.OpenChild(CreateEffectList(definition));
    else
        return false;
    return true;
}

void Editor::ConfirmPlacing(MapCell* cell) {
    if (stepCounter < restsUntil) return;
    if (!cell) return TellNoRoom(context);
    if (mode == EditMode::Move) {
        const Placement placement = GetPlacement();
        if (!placement.moved || MoveObject(context, *cell, placement)) SetEditMode(EditMode::Play);
    } else if (mode == EditMode::PlaceLine && !lineStart) {
        ChooseLineStart(*cell);
    } else {
        Place(cell, Pay::Money);
    }
}

void Editor::ChooseLineStart(const MapCell& cell) {
    lineStart = &cell;
    context.messages.ReleaseHeld();
    context.messages.PushMessage({.text = ChooseLineEnd, .held = true});
}

void Editor::Place(MapCell* cell, Pay pay) {
    if (!cell) return;
    const bool isLine = mode == EditMode::PlaceLine && lineStart;
    const Placed placed = isLine ? PlaceArea(context, *lineStart, *cell, GetPlacement(), pay)
                                 : PlaceObject(context, cell, GetPlacement(), pay);
    if (placed == Placed::Yes) {
        lineStart = nullptr;
        if (!GetPlacedDefinition().IsInStock()) return field.GoBack(FieldScreen::Asked::No);
        restsUntil = stepCounter + DoubleClickSteps;
        if (!isLine) WaitWhereItFits();
    }
    if (placed == Placed::TooFewTokens) field.OpenNews();  // the refusal can't wait
    if (placed == Placed::TooLittleMoney)
        AskPayInTokens(GetPlacementPrice(
            context, placeDefinitionId, isLine ? static_cast<int>(GetLineCells().size()) : 1));
}

/// The bar tells what the deed would be done to. Null: there is nothing.
void Editor::ShowTarget(MapCell* cell) {
    if (!cell) return field.selection.ClearSelection();
    field.selection.SelectCell(*cell);
    field.selection.UpdateSelection();
}

bool Editor::StepRemoving() {
    MapCell* const cell = GetCursorCell();
    const bool canBeRemoved = IsSelectableCell(context, cell) && cell->GetOccupant() &&
                              !cell->HasDefinitionFlag(ObjectFlag::Permanent);
    ShowTarget(canBeRemoved ? cell : nullptr);
    if (canBeRemoved && OpenInformation(cell->CellDefinition())) return true;
    if (device.keys.KeyPressed(VirtualKey::Confirm) && !RemoveAt(context, cell))
        context.messages.PushMessage({.text = NothingToRemove});
    return false;
}

bool Editor::StepItemUse() {
    MapCell* const cell = GetCursorCell();
    ShowTarget(FindGoodsTarget(cell) ? cell : nullptr);
    if (device.keys.KeyPressed(VirtualKey::Confirm)) UsePendingItem();
    return false;
}

void Editor::UsePendingItem() {
    const GoodsUsed used = UseGoodsOn(context, GetCursorCell(), *pendingItem);
    if (used == GoodsUsed::Yes) SetEditMode(EditMode::Play);
    if (used == GoodsUsed::AtTopLevel) field.OpenMessageWindow(AtTopLevel);
}

// Floor choice

bool Editor::HasFloorChoice() const {
    const GridMap& map = context.FirstMap();
    return std::ranges::count_if(map.GetFloors(), [&](const MapFloor& floor) {
               return map.IsFloorOpen(floor.GetIndex());
           }) >= 2;
}

void Editor::EnterFloorChoice() {
    previousMode = mode;
    const GridMap& map = context.FirstMap();
    floorChoices.clear();
    for (int floor = map.GetFloorCount() - 1; floor >= 0; --floor)
        if (map.IsFloorOpen(floor)) floorChoices.push_back(floor);

    const auto highestShown = std::ranges::find_if(
        floorChoices, [&](int floor) { return context.shownFloors.IsFloorShown(floor); });
    floorChoiceIndex = highestShown == floorChoices.end() ? 0 : highestShown - floorChoices.begin();
}

void Editor::MoveFloorChoice() {
    const size_t count = floorChoices.size();
    if (device.keys.KeyRepeated(VirtualKey::Up)) floorChoiceIndex = (floorChoiceIndex + count - 1) % count;
    if (device.keys.KeyRepeated(VirtualKey::Down)) floorChoiceIndex = (floorChoiceIndex + 1) % count;
}

}  // namespace game
