/*
 * Answers what widgets and screens ask about hits and events, chooses the filter for events, and
 * lets a scrollbar move its list. The questions about hits read pressedHits and currentHits as the
 * last pass left them, and the region held by CaptureRegion counts as hit before its press is
 * sent. The searches for events start at nextEvent, so a handler finds only what has not been
 * delivered. DeliverEvents uses FindTopFilter and HandleScrollbarEvent; the latter relies on
 * options that FitScrollbar has written.
 */
#include <algorithm>
#include <utility>

#include "library/device/pointer/InputEvents.h"
#include "library/device/screens/SceneNode.h"
#include "library/device/screens/ScreenStack.h"
#include "library/device/screens/WidgetValueTarget.h"

// What widgets and screens ask a view during the frame, and what they have it do with the events.

namespace vorel {
namespace {

bool IsOf(const InputEventRecord& region, int32_t type, int32_t value) {
    return region.type == type && region.value == value;
}

/// For questions of widgets, which know only their own node.
bool IsHereAndOf(const InputEventRecord& region, int32_t type) {
    return region.type == type && region.node == SceneNode::GetCurrent();
}

/// Into the first row in sight, when the cursor's own row is not.
void MoveCursorIntoSight(int32_t group, int32_t first, int32_t visible, int32_t total, int32_t step) {
    const int32_t cursor = WidgetValueTarget::GetTopValue(group);
    // The cursor counts cells and first counts rows, hence the factor. Without cells in a row
    // there is nothing to move, and the remainder below would divide by zero.
    if (step <= 0 || (cursor >= first * step && cursor < (first + visible) * step)) return;
    const int32_t last = total * step - 1;
    // Keeps the column: with 5 cells a row, 20 rows, 4 visible and row 10 first, cursor 13 lies
    // outside 50 to 69 and moves to 50 + 3 = 53. The limit of 99 matters when the last row is
    // reached.
    WidgetValueTarget::SetTopValue(group, std::min(std::min(first * step, last) + cursor % step, last));
}

}  // namespace

// Hits

bool InputEvents::WasRegionHit(int32_t type) const {
    // The held region counts by its type alone, whatever node is asking; stored hits must also
    // belong to the current node.
    return (heldRegion && heldRegion->type == type) ||
           std::ranges::any_of(pressedHits,
                               [&](const RegionHit& hit) { return IsHereAndOf(*hit.region, type); });
}
bool InputEvents::IsPointerOverRegion(int32_t type) const {
    return (heldRegion && heldRegion->type == type) ||
           std::ranges::any_of(currentHits,
                               [&](const RegionHit& hit) { return IsHereAndOf(*hit.region, type); });
}
// Asks by type and value, which need no node, so this also works from outside the widget.
bool InputEvents::WasRegionPressedWithValue(int32_t type, int32_t value) const {
    return (heldRegion && IsOf(*heldRegion, type, value)) ||
           std::ranges::any_of(pressedHits,
                               [&](const RegionHit& hit) { return IsOf(*hit.region, type, value); });
}
bool InputEvents::WasRegionHitWithValue(int32_t type, int32_t value) const {
    return (heldRegion && IsOf(*heldRegion, type, value)) ||
           std::ranges::any_of(currentHits,
                               [&](const RegionHit& hit) { return IsOf(*hit.region, type, value); });
}

void InputEvents::CaptureRegion(int32_t type) {
    // If no region of the type is active, an earlier capture stays. PressHeldRegion uses it up.
    if (Ref<InputEventRecord> region = FindActiveRegionOfType(type)) heldRegion = std::move(region);
}

// Events

bool InputEvents::EventMatch::operator()(const InputEvent& event) const {
    // A condition that is not set accepts everything, so the queries below fill in just those they
    // need, and an empty match finds the next event.
    return (!type || event.GetType() == type) && (!value || event.GetValue() == value) &&
           (!option || event.region->HasOption(*option)) && (!kind || event.kind == kind);
}

const InputEvent* InputEvents::FindEvent(const EventMatch& matches) const {
    // Starts behind the event being delivered. The pointer leads into eventQueue, so it must not
    // be kept beyond the pass: BeginPass clears the queue.
    for (size_t i = nextEvent; i < eventQueue.size(); ++i)
        if (matches(eventQueue[i])) return &eventQueue[i];
    return nullptr;
}
InputEvents::EventList InputEvents::FindEvents(const EventMatch& matches) const {
    EventList found;
    // In order of delivery; these pointers are bound to the queue as well.
    for (size_t i = nextEvent; i < eventQueue.size(); ++i)
        if (matches(eventQueue[i])) found.push_back(&eventQueue[i]);
    return found;
}

const InputEvent* InputEvents::FindEventOfRegionType(int32_t type) const {
    return FindEvent({.type = type});
}
const InputEvent* InputEvents::FindEventOfRegionTypeAndKind(int32_t type, Kind kind) const {
    return FindEvent({.type = type, .kind = kind});
}
const InputEvent* InputEvents::FindEventOfRegionKey(int32_t type, int32_t value) const {
    return FindEvent({.type = type, .value = value});
}
const InputEvent* InputEvents::FindEventOfRegionKeyAndKind(int32_t type, int32_t value, Kind kind) const {
    return FindEvent({.type = type, .value = value, .kind = kind});
}
const InputEvent* InputEvents::FindEventOfKeyValue(int64_t key) const {
    // The key packs type and value into one number, and is taken apart here.
    return FindEventOfRegionKey(InputEventRecord::KeyType(key), InputEventRecord::KeyValue(key));
}
const InputEvent* InputEvents::FindEventWithOption(int32_t flag, std::optional<Kind> kind) const {
    return FindEvent({.option = flag, .kind = kind});
}
InputEvents::EventList InputEvents::FindEventsOfRegionType(int32_t type) const {
    return FindEvents({.type = type});
}
InputEvents::EventList InputEvents::FindEventsOfRegionTypeAndKind(int32_t type, Kind kind) const {
    return FindEvents({.type = type, .kind = kind});
}
InputEvents::EventList InputEvents::FindEventsOfRegionKey(int32_t type, int32_t value) const {
    return FindEvents({.type = type, .value = value});
}
InputEvents::EventList InputEvents::FindEventsOfRegionKeyAndKind(int32_t type, int32_t value,
                                                                 Kind kind) const {
    return FindEvents({.type = type, .value = value, .kind = kind});
}
InputEvents::EventList InputEvents::FindEventsWithOption(int32_t flag) const {
    return FindEvents({.option = flag});
}
InputEvents::EventList InputEvents::FindEventsWithOptionAndKind(int32_t flag, Kind kind) const {
    return FindEvents({.option = flag, .kind = kind});
}

// Filters

void InputEvents::AddScreenFilter(LibraryScreen& screen, Filter filter) {
    // Held weakly, so a filter does not keep its screen alive. A further filter for the same
    // screen takes precedence over the older one.
    screenFilters.push_back({screen.weak_from_this(), std::move(filter)});
}
void InputEvents::RemoveScreenFilters(const LibraryScreen& screen) {
    // Takes all filters of this screen and, on the way, those whose screen is gone.
    std::erase_if(screenFilters, [&](const ScreenInputFilter& filter) {
        const Ref<LibraryScreen> owner = filter.screen.lock();
        return !owner || owner.get() == &screen;
    });
}

/// The newest one of the top screen; null: none.
InputEvents::Filter InputEvents::FindTopFilter() {
    // Has to come before the search: the pointer of a vanished screen locks to null and would
    // match a missing top screen.
    std::erase_if(screenFilters, [](const ScreenInputFilter& filter) {
        const Ref<LibraryScreen> owner = filter.screen.lock();
        return !owner || owner->GetState() == LibraryScreen::State::Closed;
    });
    const ScreenStack* stack = ScreenStack::GetInstance();
    const Ref<LibraryScreen> top = stack ? stack->GetTop() : nullptr;
    // Backwards, so the newest comes first. Filters of screens below the top have no effect.
    for (size_t i = screenFilters.size(); i-- > 0;)
        if (screenFilters[i].screen.lock() == top) return screenFilters[i].accepts;
    return nullptr;
}

// Scrollbars

void InputEvents::SetScrollbarTypes(int32_t scrollbar, std::vector<int32_t> contents) {
    scrollbarType = scrollbar;
    scrollContentTypes = std::move(contents);
}

Ref<InputEventRecord> InputEvents::FindScrollTarget() const {
    // The first match in activeRegions wins, so the order there decides between several lists.
    for (const Ref<InputEventRecord>& region : activeRegions)
        if (std::ranges::find(scrollContentTypes, region->type) != scrollContentTypes.end()) return region;
    return nullptr;
}

/// Stretches the bar across its list. Its options then hold how many cells a row has, and whether it lies.
void InputEvents::FitScrollbar(InputEventRecord& bar) const {
    if (!bar.options) bar.options = LayoutOptionPool::Get();
    // Read before object is overwritten. The step goes back to the same place, so fitting a bar
    // again keeps it.
    const int32_t step = bar.options->object.empty() ? 1 : bar.options->object[0];
    // The direction must be stored before the bar is stretched: one that is 10 wide and 300 high
    // becomes 400 wide across such a list, and its shape would then say that it lies.
    bar.options->object = {step, bar.w > bar.h};

    const Ref<InputEventRecord> list = FindScrollTarget();
    if (!list) return;
    if (bar.w < bar.h)
        bar.x = list->x, bar.w = list->w;
    else
        bar.y = list->y, bar.h = list->h;
}

/// A press on the bar shows that place of the list, and the drag that follows moves the list.
void InputEvents::HandleScrollbarEvent(const InputEvent& event) {
    if (event.kind != Kind::Press) return;
    const Ref<InputEventRecord> list = FindScrollTarget();
    // A list without its total and visible rows cannot be scrolled from here.
    if (!list || !list->options || list->options->object.size() < 2) return;

    const InputEventRecord& bar = *event.region;
    const std::vector<int32_t>& numbers = list->options->object;
    const int32_t total = numbers[0], visible = numbers[1], cursorKey = numbers.size() > 2 ? numbers[2] : -1;
    // FitScrollbar must have run for this bar, as both entries are read without a check.
    const int32_t step = bar.options->object[0];
    const bool lies = bar.options->object[1] != 0;
    const int32_t length = lies ? bar.w : bar.h;

    // A press inside the list itself does not make it jump; it only goes on to the capture below.
    if (length > 0 && !list->Contains(event.x, event.y)) {
        const int32_t pressedRow = (lies ? event.x - bar.x : event.y - bar.y) * total / length;
        // Centres the visible rows on the press. On a bar 200 long with 50 rows and 10 visible, a
        // press at 100 means row 25 and first row 20; at 190 it means row 47, and 42 is cut to 40.
        // A list shorter than its view stays at 0.
        const int32_t first = std::max(std::min(pressedRow - visible / 2, total - visible), 0);
        if (cursorKey != -1) MoveCursorIntoSight(cursorKey & ~0xFFFF, first, visible, total, step);
        WidgetValueTarget::SetTopValue(list->value & ~0xFFFF, first);
    }
    // The event went to the bar, so the list needs a press of its own before it can be dragged;
    // PressHeldRegion sends it.
    CaptureRegion(list->type);
}

}  // namespace vorel
