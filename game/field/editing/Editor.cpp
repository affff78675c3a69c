#include "game/field/editing/Editor.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/hud/SelectionPanel.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/RatedMapObject.h"
#include "game/windows/menus/NotedListWindow.h"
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

bool IsUnbuilt(const MasterDataTables& tables, const MapCell& cell) {
    const int tile = cell.GetTileIdEx(Occupant::Excluded);
    return tile == tables.plotId || tile == tables.closedAreaId;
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
    question = nullptr;
    SetModeCommandLabels();
    field.camera.CancelFocus();
    field.InvalidateMapCache();
}

void Editor::LeaveMode() {
    switch (mode) {
        case EditMode::Place:
        case EditMode::Move:
            field.selection.ClearSelection();
            return;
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

/// The cursor is where the map was last touched: that may be out of sight by now, or beneath the buttons.
void Editor::BringCursorIntoSight() {
    constexpr int Margin = 70;
    Camera& camera = field.camera;
    const vorel::IntPair cursor = camera.MapToView(camera.GetCursor()), size = camera.GetViewSize();
    const bool isInSight =
        std::min(cursor.x, cursor.y) > Margin && cursor.x < size.x - Margin && cursor.y < size.y - Margin;
    if (!isInSight) camera.SetCursor(camera.GetViewCenter());
}

void Editor::BeginPlacement(int definitionId) {
    const ObjectDefinition& definition = context.tables.objects[definitionId];
    placeDefinitionId = definitionId;
    lineStart = nullptr;
    blinkPhase = 0;
    field.camera.StopFollowing();
    BringCursorIntoSight();

    const int paintings = context.sheets.GetAnimation(Sheet::Objects, definition.animationIndex).GetPeriod();
    const bool hasOneView = definition.HasFlag(ObjectFlag::FixedFacing) && paintings < GridDirection::Count;
    placeRotation = hasOneView ? 0 : GridDirection::Down;

    const bool isLine = definition.kind == ObjectKind::Walkway;
    SetEditMode(isLine ? EditMode::PlaceLine : EditMode::Place);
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
    field.camera.SetCursor({anchor.GetScreenX() + HalfCellWidth, anchor.GetScreenY() + HalfCellHeight});
}

void Editor::BeginRemove() {
    SetEditMode(EditMode::Remove);
    field.camera.StopFollowing();
}

void Editor::BeginInspect(InspectTarget target) {
    SetEditMode(EditMode::Inspect);
    inspectTarget = target;
    field.camera.StopFollowing();
    if (target == InspectTarget::Extension) field.camera.FocusOnNearest(ListStripsForSale(context));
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

vorel::IntPair Editor::GetCursorCellPoint() const {
    if (const MapCell* cell = GetCursorCell()) return {cell->GetScreenX(), cell->GetScreenY()};
    const GridMap& map = context.FirstMap();
    const int lift = map.FloorOffsetPixels(map.GroundFloorIndex());
    const vorel::IntPair aim = field.camera.GetCursor() + vorel::IntPair{0, AimHeight};
    const vorel::IntPair place = ScreenToCell(aim.x, aim.y + lift);
    return IsoScreenPoint(place.x, place.y) - vorel::IntPair{0, lift};
}

// What is being placed

Placement Editor::GetPlacement() const {
    return {placeDefinitionId, placeRotation, mode == EditMode::Move ? movingObject.lock().get() : nullptr};
}

const ObjectDefinition& Editor::GetPlacedDefinition() const {
    return context.tables.objects[placeDefinitionId];
}

int Editor::GetPictureTime(const MapCell& cell) const {
    switch (GetPlacedDefinition().kind) {
        case ObjectKind::Stairs:
            return StairsRotation::OfLowerEnd(placeRotation);
        case ObjectKind::Hall:
            return cell.GetMap().FloorIndexPlusMargin(cell.GetFloor());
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
    if (placed == Placed::Yes) lineStart = nullptr;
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
