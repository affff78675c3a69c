/*
 * Lets the player pick land to buy, and lay out a new area before paying for it. While inspecting,
 * a confirmed cell goes through OfferLandAt, which leads either to the extension question or to
 * the choice of method for an area. In cell edit the chosen track side is previewed on the map
 * until EndCellEdit clears it. Both purchases end in Charge, whose callback carries out the deed
 * and then puts the editor back into Play, so the fields a deed reads must keep their values until
 * then.
 */
#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Layout.h"
#include "game/map/zones/Zones.h"
#include "game/windows/messages/MapPanWindow.h"
#include "game/windows/messages/PaymentWindow.h"
#include "game/windows/station/AreaMethodChoiceWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

namespace VirtualKey = vorel::VirtualKey;
using vorel::GridDirection;
using vorel::Text;

constexpr Text ChooseSide = u"On which side shall the track lie?";
constexpr Text SideIsFixed = u"Here the track can only go behind the platform.";
constexpr Text SidesDiffer = u"Like this, stairs will be hard to fit.";

/// The platform or hall that can be extended over the cell.
MapZone* FindExtendedZone(const MapCell& cell) {
    const Zones& zones = cell.GetMap().zones;
    if (StationZone* platform = zones.FindZoneBySubRangeCell(cell)) return platform;
    return zones.FindTrackZoneBySubRangeCell(cell);
}

/// Whether a track on that side would lie over or under the platform of the ground floor.
bool CrossesGroundPlatform(const GridMap& map, const ZoneRecord& area, int side) {
    const int ground = map.GroundFloorIndex();
    // Only the floors directly above and below the ground floor go on: with ground index 2, floors
    // 1 and 3 pass, while 2 itself and 4 give false.
    if (std::abs(area.floor - ground) != 1) return false;

    const StationZone* platform = map.zones.FindZoneByFloorAndKey(ground, area.key);
    if (platform && platform->GetSide() != side) return true;
    const auto isBeingBuilt = [&](const AreaWorkRecord& work) {
        return work.recordKind == WorkKind::Area && work.floor == ground && work.areaKey == area.key;
    };
    // While the ground area is still being built, only a track on the Down side counts as crossing
    // it.
    return side == GridDirection::Down && std::ranges::any_of(map.zones.GetZoneLinks(), isBeingBuilt);
}

/// Only the outermost areas have no other place for stairs.
bool HindersStairs(const GridMap& map, const ZoneRecord& area, int side) {
    return (IsFirstArea(&area) || IsLastAreaOnFloor(map, &area)) && CrossesGroundPlatform(map, area, side);
}

}  // namespace

// Choosing land

bool Editor::StepInspecting() {
    // Ticked before the key is tested, so the pointer stays animated on steps without a press.
    context.sheets.GetAnimation(Sheet::Cursors, CursorPicture::Pointer).Tick();
    if (!device.keys.KeyPressed(VirtualKey::Confirm)) return false;
    const MapCell* cell = GetCursorCell(LandForSale::Selectable);
    // A press where there is no cell ends the step with nothing offered; a cell that isn't for
    // sale gives false and lets the step go on.
    return !cell || OfferLandAt(*cell, Approach::AtOnce);
}

bool Editor::OfferLandAt(const MapCell& cell, Approach approach) {
    const GridMap& map = cell.GetMap();
    if (!map.IsAreaLaidOrForSale(cell.GetMarker(), cell.GetFloor()) ||
        map.GetFloorState(cell.GetFloor()) == FloorState::Missing)
        return false;
    return inspectTarget == InspectTarget::Extension ? OfferExtensionAt(cell, approach)
                                                     : OfferAreaAt(cell, approach);
}

bool Editor::OfferExtensionAt(const MapCell& cell, Approach approach) {
    // Read without the occupant, so the test below goes by the ground tile, not by what stands on
    // it.
    const int tile = cell.GetTileIdEx(Occupant::Excluded);
    MapZone* zone =
        tile == context.tables.plotId || tile == ObjectId::Footpath ? FindExtendedZone(cell) : nullptr;
    if (!zone) return false;

    if (approach == Approach::PanFirst) {
        const GridRect strip = zone->FindSubRangeRect(cell.GetX(), cell.GetY())->ToInclusive();
        field.OpenChild(CreateMapPan(cell.GetMap().GetMiddleOnScreen(zone->GetFloor(), strip)));
    }
    AskExtension(*zone, cell);
    return true;
}

bool Editor::OfferAreaAt(const MapCell& cell, Approach approach) {
    if (cell.GetTileIdEx(Occupant::Excluded) != context.tables.closedAreaId) return false;
    const GridMap& map = cell.GetMap();
    const ZoneRecord* area = map.zones.FindZoneRecord(cell.GetMarker(), cell.GetFloor());
    if (!area || !CanBeginArea(context, *area, Opens::Area)) return false;

    if (approach == Approach::PanFirst) {
        field.camera.SetCursor(field.camera.GetViewCenter());
        field.OpenChild(CreateMapPan(map.GetMiddleOnScreen(area->floor, area->anchored)));
    }
    // This window isn't stored in `question`, so its result doesn't come through TakeAnswer as
    // that of an extension does.
    field.OpenChild(CreateAreaMethodChoiceForCell(cell));
    return true;
}

// Laying out a platform

void Editor::BeginCellEdit(int areaKey, int floor, Opens newOpens) {
    // Stored before CenterOn moves the view below. If a position is already held it stays, so
    // beginning again doesn't replace the place to return to.
    if (!cursorBeforeArea) cursorBeforeArea = field.camera.GetCursor();
    SetEditMode(EditMode::CellEdit);
    editedAreaKey = areaKey;
    editedFloor = floor;
    opens = newOpens;
    // Needs the key and floor assigned above, since ChooseFirstSide finds the area through them.
    trackSide = ChooseFirstSide();
    context.shownFloors.PreviewFloor(floor);

    if (const ZoneRecord* area = FindEditedArea()) {
        GridMap& map = context.FirstMap();
        const MapCell& corner = map.RequireCell({floor, area->anchored.x, area->anchored.y});
        // The view centers on a point set off from the area's corner: a corner at (200, 300) on
        // the screen gives (260, 260).
        field.camera.CenterOn({corner.GetScreenX() + 60, corner.GetScreenY() - 40});
        // Drawn directly, because ChooseTrackSide returns early when the side equals `trackSide`,
        // which already holds the first choice.
        PreviewZoneLayout(map, areaKey, floor, trackSide);
    }
    context.messages.PushMessage({.text = IsTrackSideFixed() ? SideIsFixed : ChooseSide, .held = true});
    RefreshCellEditHint();
}

void Editor::EndCellEdit() {
    // Goes by `editedFloor`, so this must run before another floor is stored there, or the old
    // floor would keep its preview.
    ClearCellOverrides(context.FirstMap(), editedFloor);
    context.shownFloors.EndPreview();
}

const ZoneRecord* Editor::FindEditedArea() const {
    return context.FirstMap().zones.FindZoneRecord(editedAreaKey, editedFloor);
}

/// Behind the platform, where the player sees people get on and off; unless stairs would be hard to fit then.
int Editor::ChooseFirstSide() const {
    // Up is taken unless it hinders stairs and the side is free. If a ground platform on the Down
    // side makes Up cross it, the result is Down; where the side is fixed it stays Up even then,
    // as ChooseTrackSide would refuse a change.
    const ZoneRecord* area = FindEditedArea();
    const bool staysClear = !area || !HindersStairs(context.FirstMap(), *area, GridDirection::Up);
    return staysClear || IsTrackSideFixed() ? GridDirection::Up : GridDirection::Down;
}

bool Editor::IsTrackSideFixed() const {
    return IsLastAreaOnGround(context.FirstMap(), FindEditedArea());
}

void Editor::MoveTrackSide() {
    // There are just two sides, so either key flips to the other one, and both together still flip
    // once.
    if (device.keys.KeyRepeated(VirtualKey::Right) || device.keys.KeyRepeated(VirtualKey::Left))
        ChooseTrackSide(trackSide == GridDirection::Down ? GridDirection::Up : GridDirection::Down);
}

bool Editor::StepCellEdit() {
    if (!device.keys.KeyPressed(VirtualKey::Confirm)) return false;
    AskBuildArea();
    return true;
}

void Editor::ChooseTrackSide(int side) {
    if (side == trackSide || !FindEditedArea() || IsTrackSideFixed()) return;
    // Set before the hint is refreshed, because RefreshCellEditHint judges the stairs by this
    // field.
    trackSide = side;
    PreviewZoneLayout(context.FirstMap(), editedAreaKey, editedFloor, side);
    RefreshCellEditHint();
}

void Editor::RefreshCellEditHint() {
    const ZoneRecord* area = FindEditedArea();
    // Runs after each change of side, so the warning appears with a side that hinders stairs and
    // is withdrawn with one that doesn't.
    if (area && HindersStairs(context.FirstMap(), *area, trackSide))
        context.messages.PushMessage({.text = SidesDiffer});
    else
        context.messages.ReleaseByText(SidesDiffer);
}

// Paying

int64_t Editor::GetAreaPrice() const {
    return PriceOfArea(context, opens);
}

void Editor::BuyExtension() {
    // The price is worked out again here, not carried over from the question. The deed likewise
    // finds the zone anew from `askedCell`.
    Charge(ComputeExtensionPrice(context.FirstMap()), [](Editor& editor) {
        const MapCell& cell = *editor.askedCell;
        if (MapZone* zone = FindExtendedZone(cell)) FinishZoneOpening(editor.context, *zone, cell);
    });
}

void Editor::BuyArea() {
    // Floor, key, side and `opens` are read when the deed runs, not when the window opens.
    Charge(GetAreaPrice(), [](Editor& editor) {
        FinishAreaPlacement(
            editor.context, editor.editedFloor, editor.editedAreaKey, editor.trackSide, editor.opens);
    });
}

void Editor::Charge(int64_t price, Deed deed) {
    // The payment window's callback may run after the field is gone, so it holds only a weak
    // reference and does nothing if locking fails.
    const vorel::Weak<FieldScreen> weakField =
        std::static_pointer_cast<FieldScreen>(field.shared_from_this());
    OpenPaymentWindow(price, Currency::Money, [weakField, deed = std::move(deed)](bool) {
        const vorel::Ref<FieldScreen> screen = weakField.lock();
        if (!screen || !screen->HasStation()) return;
        // The editor is reached through the locked screen, not through a captured `this`. The deed
        // comes before the change to Play because it still needs the state of the current mode.
        deed(screen->editor);
        screen->editor.SetEditMode(EditMode::Play);
    });
}

}  // namespace game
