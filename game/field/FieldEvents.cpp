#include <span>

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/MapPointer.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/IconDrawHelper.h"
#include "game/field/hud/MapPanels.h"
#include "game/field/hud/SidePanel.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/passengers/Agent.h"
#include "game/windows/menus/NotedListWindow.h"
#include "game/windows/station/ZoneKindWindow.h"
#include "library/device/pointer/InputEvent.h"

namespace game {
namespace {

using vorel::InputEvent;
using Kind = InputEvent::Kind;

/// The numbers that the widget was drawn with.
std::span<const int32_t> GetPayload(const InputEvent& event) {
    const vorel::Ref<vorel::LayoutOptions>& options = event.region->options;
    return options ? options->object : std::span<const int32_t>();
}

/// The payload is the floor, x and y of the facility.
void CollectAt(GameContext& context, std::span<const int32_t> place) {
    const MapCell* cell =
        place.size() == 3 ? context.FirstMap().GetCell(place[0], place[1], place[2]) : nullptr;
    if (cell && cell->GetOccupant()) CollectFoundGoods(context, *cell->GetOccupant());
}

}  // namespace

bool FieldScreen::HandleWidgetEvent(const InputEvent& event) {
    if (!event.region || !HasStation()) return true;

    const int32_t item = RegionGroup::IndexOf(event.GetValue());
    switch (event.GetType()) {
        case RegionType::DragArea:
            pointer.HandlePointer(event);
            return false;
        case RegionType::Choice:
            return OnChoiceEvent(event);
        case RegionType::Button:
            return OnButtonEvent(event);
        case RegionType::HeldChoice:
            if (event.kind == Kind::Enter && editor.GetMode() == EditMode::CellEdit)
                editor.ChooseTrackSide(item);
            return true;
        case RegionType::BoxButton:
            if (event.kind == Kind::Click) OnHudButton(item);
            return true;
        default:
            return true;
    }
}

bool FieldScreen::OnChoiceEvent(const InputEvent& event) {
    const int32_t item = RegionGroup::IndexOf(event.GetValue());
    switch (RegionGroup::Of(event.GetValue())) {
        case RegionGroup::FloorButton:
            if (event.kind != Kind::Click) return false;
            context.shownFloors.ToggleFloorShown(item, FloorChange::Announced);
            camera.FocusOnFloor(item);
            return false;
        case RegionGroup::ZoneLabel:
            if (event.kind == Kind::Click) QueueLineChoice(item);
            return false;
        case RegionGroup::FoundGoods:
            if (event.kind == Kind::Enter) CollectAt(context, GetPayload(event));
            return true;
        default:
            return true;
    }
}

bool FieldScreen::OnButtonEvent(const InputEvent& event) {
    icons.HandleWidgetEvent(event);
    if (event.kind != Kind::Click || event.GetValue() != KeyWidgetValue(ButtonKey::FinishWork)) return true;

    if (const AreaWorkRecord* work = mapPanels.FindWork(GetPayload(event))) editor.AskFinishWork(*work);
    return false;
}

void FieldScreen::OnHudButton(int32_t button) {
    switch (button) {
        case HudButton::PauseMission:
            return editor.AskPauseMission();
        case HudButton::OtherStations:
            return OpenChild(std::make_shared<OtherStagesWindow>());
        case HudButton::FloorButtonSize: {
            int32_t& compact = context.profile[ProfileInt::CompactFloorButtons];
            compact = compact == 0 ? 1 : 0;
            return;
        }
        case HudButton::FindGuest:
            return FindGuest();
        case HudButton::HideTrains:
            return editor.ToggleSeeThrough();
    }
}

void FieldScreen::QueueLineChoice(int32_t platformLabel) {
    StationZone* platform = context.FirstMap().zones.FindZoneByFloorAndKey(
        platformLabel / MapPanels::LabelsPerFloor, platformLabel % MapPanels::LabelsPerFloor);
    if (platform) QueueWindow(CreateZoneKindWindow(platform));
}

void FieldScreen::FindGuest() {
    Agent* guest = FindFlaggedAgent(context.FirstMap());
    if (!guest || camera.GetFollowedAgent()) return;
    context.shownFloors.ShowFloor(guest->GetFloor());
    FocusOnAgent(guest->shared_from_this());
}

int32_t FieldScreen::GetSettingById(int32_t id) {
    switch (RegionGroup::Of(id)) {
        case RegionGroup::SidePanelTab:
            return sidePanel.IsClosing() ? 1 : 0;
        case RegionGroup::Shortcut:
            return shortcut.value_or(-1);
        case RegionGroup::AreaSide:
            return editor.GetTrackSide();
        default:
            return ScreenBase::GetSettingById(id);
    }
}

void FieldScreen::SetSettingById(int32_t id, int32_t value) {
    switch (RegionGroup::Of(id)) {
        case RegionGroup::SidePanelTab:
            return value == 0 ? sidePanel.SlideOut() : sidePanel.SlideIn();
        case RegionGroup::Shortcut:
            shortcut = value;
            return;
        case RegionGroup::AreaSide:
            return editor.ChooseTrackSide(value);
        case RegionGroup::FoundGoods:
            return;
        default:
            return ScreenBase::SetSettingById(id, value);
    }
}

}  // namespace game
