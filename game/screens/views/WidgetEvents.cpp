/*
 * Turns pointer events on widgets into keys and into values of the top screen. `HandleEvent`
 * offers an event to the top screen, and `DispatchWidgetEvent` then picks a handler by the type of
 * the region. Handlers that need only the event are free functions; those that launch icons or
 * follow the selected row belong to the view. A region's value packs a group and an index, and
 * with group 0 the button handlers read it as the number of a key bit. The handlers keep no note
 * of a held key, so press and release must work out the same one from the region.
 */
#include <algorithm>
#include <bit>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/screens/Device.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/MainView.h"
#include "game/windows/GameWindow.h"
#include "game/windows/WindowKind.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/images/ImagePack.h"

// What the pointer's events on a widget do: press keys, and set values of the top screen.

using vorel::DeviceCanvas;
using vorel::InputEvent;
using vorel::InputEventRecord;
using vorel::WidgetValueTarget;
namespace VirtualKey = vorel::VirtualKey;

namespace game {

using Kind = vorel::InputEvent::Kind;

namespace {

// Regions name a key by the number of its bit, so the mask is turned into that number for
// comparing.
constexpr int32_t LeftKeyBit = std::countr_zero(VirtualKey::Left);

/// What a scrolling list tells of itself in the options of its thumb and its zones.
struct ListFacts {
    // The region must have options, as they are read without a check. Fewer than two numbers make
    // `at` throw.
    explicit ListFacts(const InputEventRecord& region) {
        const std::vector<int32_t>& facts = region.options->object;
        total = facts.at(0);
        visible = facts.at(1);
        // A third number of -1 means the same as none: the list has no cursor to move along.
        if (facts.size() > 2 && facts[2] != -1) cursorGroup = facts[2];
    }

    int32_t total, visible;
    std::optional<int32_t> cursorGroup;
};

bool IsGrouped(const InputEventRecord& region) {
    return RegionGroup::Of(region.value) != 0;
}

bool IsLetGo(const InputEvent& event) {
    return event.kind == Kind::PressLeave || event.kind == Kind::Cancel;
}

bool Touches(const InputEvent& event) {
    return event.kind == Kind::Enter || event.kind == Kind::Release;
}

// Keys

uint32_t KeyForRegion(const InputEventRecord& region, uint32_t usual) {
    // The first number in the options is a whole key mask, not a bit number, and it wins over the
    // usual key.
    const bool hasKey = region.options && !region.options->value.empty();
    return hasKey ? static_cast<uint32_t>(region.options->value[0]) : usual;
}

uint32_t KeyOfBit(const InputEventRecord& region) {
    // A value of 4 gives the mask 16. The `& 31` keeps the shift within 32 bits.
    return KeyForRegion(region, 1u << (region.value & 31));
}

/// For the widgets whose value 0 stands for Confirm.
uint32_t KeyOfButton(const InputEventRecord& region) {
    // Since 0 is taken for Confirm, bit 0 can't be named by the value here; such a key has to come
    // from the options.
    return region.value == 0 ? KeyForRegion(region, VirtualKey::Confirm) : KeyOfBit(region);
}

void Confirm(const InputEventRecord& region) {
    GetDevice().keys.InjectKey(KeyForRegion(region, VirtualKey::Confirm));
}

// Values

int32_t GetTopWidgetValue(int32_t value) {
    return WidgetValueTarget::GetTopValue(RegionGroup::Of(value));
}

/// Sets the group, if it is one, and then the values that the region's options link to it.
template <typename Set>
void SetWidgetValue(Set set, int32_t group, int32_t index, const InputEventRecord& region) {
    // The linked values are set last, so one that names the same group overrides the index given
    // here. They are set even if the region itself has no group.
    if (RegionGroup::Of(group) != 0) set(RegionGroup::Of(group), index);
    if (!region.options) return;
    for (const int32_t linked : region.options->extra)
        set(RegionGroup::Of(linked), RegionGroup::IndexOf(linked));
}

void SetTopWidgetValue(int32_t group, int32_t index, const InputEventRecord& region) {
    SetWidgetValue(WidgetValueTarget::SetTopValue, group, index, region);
}

void SetWidgetValuePacked(const InputEventRecord& region) {
    // The value goes in whole as the group, because `SetWidgetValue` strips the index from it.
    SetTopWidgetValue(region.value, RegionGroup::IndexOf(region.value), region);
}

// Widgets that need nothing of the view

void OnMenuButtonEvent(const InputEvent& event) {
    if (event.kind == Kind::Release) Confirm(*event.region);
    if (event.kind == Kind::Enter) SetTopWidgetValue(RegionGroup::Choice, event.GetValue(), *event.region);
}

void OnButtonEvent(const InputEvent& event) {
    if (event.kind != Kind::Click) return;
    // A button in a group only sets its value; no key is injected for it.
    if (IsGrouped(*event.region))
        SetWidgetValuePacked(*event.region);
    else
        GetDevice().keys.InjectKey(KeyOfButton(*event.region));
}

void OnKeyEvent(const InputEvent& event) {
    const InputEventRecord& region = *event.region;
    const bool isSilent = region.type == RegionType::SilentHold;
    // `KeyOnRelease` waits for the pointer to be lifted, while the other types act as soon as it
    // goes down.
    const Kind acting = region.type == RegionType::KeyOnRelease ? Kind::Release : Kind::Press;
    if (IsGrouped(region)) {
        if (event.kind == acting) SetWidgetValuePacked(region);
    } else if (event.kind == acting) {
        GetDevice().keys.PressKeys(KeyOfButton(region), !isSilent);
    } else if (isSilent && IsLetGo(event)) {
        GetDevice().keys.ReleaseKeys(KeyOfButton(region));
    }
}

void OnThumbEvent(const InputEvent& event) {
    if (event.kind != Kind::DragSteps && event.kind != Kind::DragCell) return;
    const InputEventRecord& region = *event.region;
    const ListFacts list(region);
    const int32_t first = GetTopWidgetValue(region.value);
    // Steps count from the row now at the top, while a cell is itself the wanted top row. With the
    // top at 10, a `dy` of 5 means 15 for steps and 5 for a cell.
    const int32_t wanted = event.kind == Kind::DragSteps ? first + event.dy : event.dy;
    // With 20 rows, 8 visible and the top at 10, a wanted 15 is cut to 12, a change of 2. The
    // limit at 0 comes last, so a list of 5 rows with 8 visible stays at 0 instead of -3.
    const int32_t change = std::max(std::min(wanted, list.total - list.visible), 0) - first;
    if (change == 0) return;
    SetTopWidgetValue(region.value, first + change, region);
    if (!list.cursorGroup) return;

    const int32_t cursor = GetTopWidgetValue(*list.cursorGroup);
    // The cursor moves by the change that was really made, after the limits, so it keeps its place
    // in the view. For a `DoubleThumb` each step moves it by two, and `total` does not cap it.
    const int32_t moved = region.type == RegionType::DoubleThumb ? cursor + 2 * change
                                                                 : std::min(cursor + change, list.total - 1);
    SetTopWidgetValue(*list.cursorGroup, std::max(moved, 0), region);
}

void OnScrollZoneEvent(const InputEvent& event) {
    // Each such event moves the cursor by one row at most, so how often they arrive sets the
    // speed.
    if (event.kind != Kind::Over) return;
    const InputEventRecord& region = *event.region;
    const ListFacts list(region);
    if (!list.cursorGroup) return;

    int32_t cursor = GetTopWidgetValue(*list.cursorGroup);
    const bool isLower = RegionGroup::IndexOf(region.value) == 1;
    // At either end the cursor stays, but the top row below is still brought in line with it.
    if (isLower ? cursor < list.total - 1 : cursor > 0) {
        cursor += isLower ? 1 : -1;
        SetTopWidgetValue(*list.cursorGroup, cursor, region);
    }
    const int32_t first = GetTopWidgetValue(region.value);
    // Scrolls just far enough to show the cursor. With 5 rows visible and the top at 3, a cursor
    // at 8 gives a top of 4, and a cursor at 2 gives 2.
    const int32_t showingCursor = std::min(std::max(first, cursor - list.visible + 1), cursor);
    const int32_t newFirst = std::max(std::min(showingCursor, list.total - list.visible), 0);
    if (newFirst != first) SetTopWidgetValue(region.value, newFirst, region);
}

}  // namespace

void MainView::RepeatTap() {
    constexpr int PassesToUncover = 3;  // the screen beneath is drawn, then learns where the mouse rests
    const vorel::IntPair point = GetPointerPosition();
    // Kept in screen units, because the tap is later sent as a sample of the device's pointer.
    repeatedTap = LayoutToScreen(point.x, point.y);
    // Another call before the tap is sent moves the point and starts the count again.
    passesToTap = PassesToUncover;
}

void MainView::BeginPass() {
    // The count goes 3, 2, 1, 0, so the tap is sent at the start of the third pass, and once only.
    // Press and release follow each other directly, before the base class begins its pass.
    if (passesToTap > 0 && --passesToTap == 0) {
        const vorel::FloatVector2 point = repeatedTap.ToFloatVector2();
        for (const int32_t kind : {vorel::PointerSample::Press, vorel::PointerSample::Release})
            GetDevice().DispatchPointerSample(
                {.kind = kind, .touches = {{.x = point.x, .y = point.y}}, .mouse = true});
    }
    InputEvents::BeginPass();
}

void MainView::HandleEvent(const InputEvent& event) {
    if (!event.region) return;
    // The reference keeps the screen alive while it handles the event, even if it closes itself. A
    // result of true lets the usual handling go on, and false ends the event here.
    const vorel::Ref<ScreenBase> top = manager.GetTopScreen();
    if (!top || top->HandleWidgetEvent(event)) DispatchWidgetEvent(event);
}

void MainView::DispatchWidgetEvent(const InputEvent& event) {
    using namespace RegionType;
    switch (event.GetType()) {
        case MenuButton:
            return OnMenuButtonEvent(event);
        case HoldButton:
        case ArrowKey:
            return OnHoldButtonEvent(event);
        // Written in full, because plain `Confirm` would be ambiguous with the function of that
        // name above.
        case RegionType::Confirm:
        case MenuRow:
        case Choice:
        case WideChoice:
        case GridCell:
        case ListRow:
            return OnRowEvent(event);
        case Button:
        case LeftEndArrow:
        case RightEndArrow:
            return OnButtonEvent(event);
        case SilentHold:
        case KeyOnPress:
        case KeyOnRelease:
            return OnKeyEvent(event);
        case MenuTab:
            return OnTabEvent(event);
        case ScrollThumb:
        case DoubleThumb:
        case ListDrag:
        case FramedThumb:
            return OnThumbEvent(event);
        case ScrollZone:
            return OnScrollZoneEvent(event);
        case Deselect:
            return OnDeselectEvent(event);
        case Slider:
            // The region gives the group, and the cell under the pointer, counted in `dx`, becomes
            // its value.
            if (event.kind == Kind::DragCell) SetTopWidgetValue(event.GetValue(), event.dx, *event.region);
            return;
        case HeldChoice:
            if (event.kind == Kind::Over) SetWidgetValuePacked(*event.region);
            return;
        case Arrow:
        case LeftArrow:
        case RightArrow:
            return OnArrowEvent(event);
        case Marker:
            return OnMarkerEvent(event);
        case LeftPager:
        case RightPager:
            return OnPagerEvent(event);
        case BoxButton:
        case InstantButton:
            return OnBoxEvent(event);
        default:
            return;
    }
}

void MainView::OnRowEvent(const InputEvent& event) {
    if (!Touches(event)) return;
    const InputEventRecord& region = *event.region;
    // Set on entering and again on release, and before Confirm is injected, so that the key meets
    // the value of this row.
    SetWidgetValuePacked(region);
    if (event.kind != Kind::Release) return;

    const bool canSelect = region.type != RegionType::Confirm && region.type != RegionType::MenuRow;
    // With this option, the first release on a row only remembers it, and a second release on the
    // same row confirms. A release on another row in between moves the memory there, so that row
    // needs its own second release.
    if (canSelect && region.HasOption(RegionOption::SelectFirst) && lastConfirmed != region.GetKey())
        lastConfirmed = region.GetKey();
    else
        Confirm(region);
}

void MainView::OnHoldButtonEvent(const InputEvent& event) {
    const InputEventRecord& region = *event.region;
    if (IsLetGo(event)) GetDevice().keys.ReleaseKeys(KeyOfBit(region));
    if (event.kind != Kind::Press) return;
    GetDevice().keys.PressKeys(KeyOfBit(region));
    // The frame picks the picture, while the key bit picks the direction of flight, so the two are
    // judged apart.
    const bool pointsLeft = region.widgetFrame == 3;
    LaunchArrow(region,
                pointsLeft ? WidgetSprite::LeftKeyPressed : WidgetSprite::RightKeyPressed,
                region.value == LeftKeyBit);
}

void MainView::OnArrowEvent(const InputEvent& event) {
    const InputEventRecord& region = *event.region;
    const bool isLeft = region.type == RegionType::LeftArrow;
    uint32_t key = KeyOfButton(region);
    // In a group, the value holds a group and an index and can't name a key as well. The side then
    // gives the key unless the options do, and a plain `Arrow` has none.
    if (IsGrouped(region)) {
        const uint32_t direction = isLeft ? VirtualKey::Left : VirtualKey::Right;
        key = region.type == RegionType::Arrow ? VirtualKey::None : KeyForRegion(region, direction);
    }

    if (event.kind == Kind::Press) {
        // The value is set before the key goes down, so whatever answers the key finds it in
        // place.
        if (IsGrouped(region)) SetWidgetValuePacked(region);
        GetDevice().keys.PressKeys(key);
    } else if (event.kind == Kind::Click) {
        // Here the icon flies on a click, not on the press as for a hold button.
        const bool pointsLeft = region.widgetFrame == 0 || region.widgetFrame == 3;
        LaunchArrow(region,
                    pointsLeft ? WidgetSprite::LeftKeyPressed : WidgetSprite::RightKeyPressed,
                    isLeft || region.value == LeftKeyBit);
    } else if (IsLetGo(event)) {
        GetDevice().keys.ReleaseKeys(key);
    }
}

void MainView::LaunchArrow(const InputEventRecord& region, WidgetSprite sprite, bool fliesLeft) {
    constexpr float Speed = 10;
    // The icon is launched first, and its speed is then written into the item that the call
    // returns.
    LaunchFlyingIcon({region.widgetX, region.widgetY}, sprite, &region).velocity.x =
        fliesLeft ? -Speed : Speed;
}

void MainView::OnPagerEvent(const InputEvent& event) {
    const InputEventRecord& region = *event.region;
    // Entering the pager already sets its value; the click only confirms it.
    if (event.kind == Kind::Enter) SetWidgetValuePacked(region);
    if (event.kind != Kind::Click) return;
    Confirm(region);
    const bool isLeft = region.type == RegionType::LeftPager;
    // Starts half the region's size from the widget's corner: a widget at x 100 and 40 wide
    // launches from 120.
    LaunchFlyingIcon({region.widgetX + region.w / 2, region.widgetY + region.h / 2},
                     isLeft ? WidgetSprite::LeftArrowPressed : WidgetSprite::RightArrowPressed,
                     &region);
}

void MainView::OnMarkerEvent(const InputEvent& event) {
    if (event.kind != Kind::Press) return;
    const InputEventRecord& region = *event.region;
    SetWidgetValuePacked(region);
    OverlayItem::Marker marker = {{region.x, region.y, region.w, region.h}, {}};
    // Without options the marker still flies, with an empty list of values.
    if (region.options) marker.values = region.options->object;
    LaunchFlyingIcon({region.widgetX, region.widgetY}, std::move(marker), &region);
}

void MainView::OnBoxEvent(const InputEvent& event) {
    const InputEventRecord& region = *event.region;
    const bool isInstant = region.type == RegionType::InstantButton;
    if (event.kind != (isInstant ? Kind::Press : Kind::Click)) return;

    // No key in the options gives `None`. An `InstantButton` then sets its value instead, while a
    // `BoxButton` injects the key it got, whichever that is.
    const uint32_t key = KeyForRegion(region, VirtualKey::None);
    if (!isInstant)
        GetDevice().keys.InjectKey(key);
    else if (key != VirtualKey::None)
        GetDevice().keys.PressKeys(key, false);
    else
        SetWidgetValuePacked(region);

    // The picture needs all four numbers. With fewer, the button has done its work and nothing
    // flies.
    if (!region.options || region.options->object.size() < 4) return;
    const std::vector<int32_t>& picture = region.options->object;  // sheet, animation, time, track
    const Sheets& sheets = GameContext::Instance().sheets;
    if (const auto* animation = sheets.FindAnimation(static_cast<Sheet>(picture[0]), picture[1]))
        LaunchFlyingIconFromRegion(region, *animation, picture[2], vorel::AnimationTrack(picture[3]));
}

/// While the rows of a tab lie over the menu, another tab closes them.
void MainView::OnTabEvent(const InputEvent& event) {
    // With no menu rows showing, a tab works like a row: entering selects, and release also
    // confirms.
    if (!FindActiveRegionOfType(RegionType::MenuRow)) {
        if (Touches(event)) SetWidgetValuePacked(*event.region);
        if (event.kind == Kind::Release) Confirm(*event.region);
        return;
    }
    const vorel::Ref<GameWindow> menu = manager.FindWindowOfKind(WindowKind::PlayMenu);
    if (!menu || !Touches(event)) return;
    // The values are set on the menu itself, not through the top screen, which here is the one
    // about to be closed. `menu` keeps the window alive through `CloseTop`, so this reference
    // stays valid.
    ScreenBase& target = *menu;
    const int32_t tab = RegionGroup::IndexOf(event.GetValue());
    // Touching the tab that is already chosen leaves its rows open.
    if (target.GetSettingById(RegionGroup::Of(event.GetValue())) == tab) return;
    manager.CloseTop();
    // Handed to `SetWidgetValue` in place of the usual target, so the linked values reach the menu
    // too.
    const auto set = [&](int32_t group, int32_t index) { target.SetSettingById(group, index); };
    SetWidgetValue(set, event.GetValue(), tab, *event.region);
}

/// The selection stays while the pointer is on the selected row, or on a scroll bar.
void MainView::OnDeselectEvent(const InputEvent& event) {
    using namespace RegionType;
    const Kind kind = event.kind;
    if (kind == Kind::Press) focusCount = 0;
    if (!lastConfirmed || (kind != Kind::Press && kind != Kind::Release && kind != Kind::Drag)) return;

    const auto isOnThumb = [&](int32_t type) { return FindEventOfRegionTypeAndKind(type, kind) != nullptr; };
    constexpr int32_t Thumbs[] = {ScrollThumb, DoubleThumb, ListDrag, FramedThumb};
    // On a press or release, a scroll bar under the pointer keeps the selection. During a drag
    // only the selected row itself does.
    if (kind != Kind::Drag && std::ranges::any_of(Thumbs, isOnThumb)) return;
    const int32_t type = InputEventRecord::KeyType(*lastConfirmed);
    // The selected row is found by its type and value, and it must have an event of the same kind.
    // If it has none, the pointer acted elsewhere and the selection is dropped.
    if (!FindEventOfRegionKeyAndKind(type, InputEventRecord::KeyValue(*lastConfirmed), kind))
        ClearLastConfirmed();
}

}  // namespace game
