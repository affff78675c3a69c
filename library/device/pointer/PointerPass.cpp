/*
 * Turns the samples of mouse and fingers into events for regions and delivers them pass by pass.
 * BeginPass opens a pass, PressHeldRegion and HitTest collect events in newEvents, and Dispatch
 * adds what the pointer has left, fills eventQueue and hands the events to callbacks or handlers.
 * Two lists carry over from pass to pass: currentHits, the regions the pointer was last over, and
 * pressedHits, those that took the press. Until UpdateHits runs, both describe the pass before,
 * and this is how entering, staying and leaving are told apart. Samples that arrive during a pass
 * wait for EndPass, so a pass works on one state of the pointer.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "library/device/pointer/InputEvents.h"
#include "library/device/screens/WidgetValueTarget.h"
#include "library/foundation/values/Numbers.h"

// How the samples of the pointer and the regions of the last draw become events.

namespace vorel {
namespace {

constexpr int32_t ClickDistance = 15;  // units; from there on it was a drag

// Stays squared so that AddRelease can compare it with a squared limit; TrackPinch takes the root
// itself.
int64_t SquaredDistance(IntPair a, IntPair b) {
    const int64_t dx = a.x - b.x, dy = a.y - b.y;
    return dx * dx + dy * dy;
}

/// The whole steps of a drag in one direction; the anchor moves on by them.
int32_t TakeSteps(float& anchor, int32_t position, float step, std::optional<float> min,
                  std::optional<float> max) {
    // A step of zero or less yields no steps, so nothing is divided by it.
    if (!(step > 0)) return 0;
    // The limits cut the position, not the steps. The upper one comes last, so it wins if the two
    // cross.
    if (min) position = std::max(position, TruncateToInt(*min));
    if (max) position = std::min(position, TruncateToInt(*max));
    // With the anchor at 100 and steps of 20, position 150 gives 2 steps and moves the anchor to
    // 140. The remaining 10 units are not lost: they count towards the next step.
    const int32_t steps = TruncateToInt((static_cast<float>(position) - anchor) / step);
    anchor += static_cast<float>(steps) * step;
    return steps;
}

// With start 100, length 200 and 4 cells, a cell is 50 long and position 270 lies in cell 3.
// Positions outside give numbers outside the range, which AddPressedDrag limits afterwards.
int32_t CellAt(int32_t position, int32_t start, int32_t length, int32_t count) {
    if (count <= 1) return 0;
    return TruncateToInt(static_cast<float>(position - start) /
                         (static_cast<float>(length) / static_cast<float>(count)));
}

/// The first of the cells in sight, moved no further than it takes to show the given one.
int32_t FirstInSight(int32_t cell, int32_t first, int32_t count) {
    // With first 10 and 5 cells in sight, cell 17 gives 13, so that 13 to 17 show; cell 8 gives 8,
    // and cell 12 leaves 10 as it is.
    if (cell >= first + count) return cell - count + 1;
    return std::min(cell, first);
}

}  // namespace

// Samples

void InputEvents::ReceivePointerSample(const PointerSample& sample) {
    // A handler may run while a sample arrives. Applying it at once would change current under the
    // running pass, so EndPass applies it later, in order of arrival.
    if (passRunning)
        pendingSamples.push_back(sample);
    else
        ApplySample(sample);
}

void InputEvents::ApplySample(const PointerSample& sample) {
    // Only fingers are shifted by touchOffset. TrackPinch gets the same offset, so its slots agree
    // with the position in current.
    const int32_t offset = sample.mouse ? 0 : touchOffset;
    // A later sample overwrites an earlier one, so after a press and a drag between two passes
    // only the drag is left in current.
    static_cast<PointerSample&>(current) = sample;
    if (!sample.touches.empty()) {
        current.x = sample.touches[0].x;
        current.y = sample.touches[0].y + static_cast<float>(offset);
    }
    // EndPass resets the kind of pressStart, so this keeps the first sample for a pass. BeganOn
    // needs it to find a press that a drag or release has already replaced in current.
    if (pressStart.IsEmpty()) pressStart = current;
    TrackPinch(sample, offset);
}

// Keeps the places of two fingers in touchSlots and adds up how their distance changes until
// AddPinch hands the sum to a region.
void InputEvents::TrackPinch(const PointerSample& sample, int32_t offset) {
    const auto distance = [this]() -> std::optional<int32_t> {
        if (!touchSlots[0] || !touchSlots[1]) return std::nullopt;
        return TruncateToInt(std::sqrt(static_cast<double>(SquaredDistance(*touchSlots[0], *touchSlots[1]))));
    };
    // Must be measured before the slots change below, as the change is the difference between the
    // two measurements.
    const std::optional<int32_t> before = distance();
    // A finger that rests is in no sample, and keeps its place.
    const bool first =
        sample.kind == PointerSample::Press && !sample.touches.empty() && sample.touches[0].id == 0;
    if (first || sample.kind == PointerSample::Cancel) touchSlots = {};
    for (const PointerTouch& touch : sample.touches) {
        // The id is the index of the slot, so further fingers take no part in a pinch.
        if (touch.id < 0 || touch.id > 1) continue;
        std::optional<IntPair>& slot = touchSlots[static_cast<size_t>(touch.id)];
        if (sample.LiftsTouches())
            slot.reset();
        else
            slot = IntPair{TruncateToInt(touch.x), TruncateToInt(touch.y) + offset};
    }
    const std::optional<int32_t> now = distance();
    // Several samples may come before a pass, so the changes add up: distances 100, 130 and 125
    // give 30 - 5 = 25.
    if (before && now) {
        pinchChange += *now - *before;
        return;
    }
    // The pair has just formed, or there is no pair. A change that no region has taken yet is
    // dropped, and a new pair remembers where it started.
    pinchChange = 0;
    if (!now) return;
    pinchStartPoints = {*touchSlots[0], *touchSlots[1]};
    pinchStarted = true;
}

// The pass

void InputEvents::BeginPass() {
    passRunning = true;
    newEvents.clear();
    eventQueue.clear();
    nextEvent = 0;

    // Regions that are no longer active get a Cancel and lose their hits. It goes straight into
    // eventQueue, ahead of all that Dispatch appends. Walking backwards keeps the remaining
    // indexes right while entries are erased, and the copied reference keeps the record alive for
    // the event.
    for (Hits* hits : {&pressedHits, &currentHits}) {
        for (size_t i = hits->size(); i-- > 0;) {
            const Ref<InputEventRecord> region = (*hits)[i].region;
            if (HasActiveRegionKey(*region)) continue;
            eventQueue.push_back({.kind = Kind::Cancel, .region = region});
            hits->erase(hits->begin() + static_cast<ptrdiff_t>(i));
        }
    }

    // Sorts by insertion: few regions have a priority of their own, and nothing is allocated.
    const auto lowerPriority = [](const Ref<InputEventRecord>& a, const Ref<InputEventRecord>& b) {
        return a->GetPriority() < b->GetPriority();
    };
    // Ascending by priority. upper_bound puts a region behind those of equal priority, so these
    // keep their order.
    for (auto region = activeRegions.begin(); region != activeRegions.end(); ++region)
        std::rotate(
            std::upper_bound(activeRegions.begin(), region, *region, lowerPriority), region, region + 1);

    if (!current.IsEmpty()) pointerPosition = LayoutPoint(current);
}

// Gives the region that CaptureRegion chose a press of its own, though the pointer may have gone
// down elsewhere. Has to run after BeginPass, which empties newEvents. The hit starts at the
// pointer's present place, so a drag that follows is measured from there.
void InputEvents::PressHeldRegion() {
    if (!heldRegion) return;
    const Ref<InputEventRecord> region = std::exchange(heldRegion, nullptr);
    const PointerState& state = current.IsEmpty() ? last : current;
    AddEvent(Kind::Enter, region);
    AddEvent(Kind::Press, region);
    pressOwnerType = region->type;
    AddHit(pressedHits, region, state.IsEmpty() ? IntPair() : LayoutPoint(state));
}

// Adds the events that the current sample means for this region, and returns whether the region
// keeps the pointer from others: false if it was missed or lets presses through.
bool InputEvents::HitTest(const Ref<InputEventRecord>& region) {
    if (current.IsEmpty()) return false;
    const IntPair point = LayoutPoint(current);
    if (!region->Contains(point.x, point.y)) return false;
    // While a region of another type owns the press, such a region reacts to nothing but a new
    // press. An owner of -1 means that there is none.
    if (region->HasOption(LayoutOptions::OwnPressesOnly) && current.kind != PointerSample::Press &&
        pressOwnerType != -1 && pressOwnerType != region->type)
        return false;

    // Events from this index on belong to this region, so AddPinch can find its place among them.
    const size_t firstEvent = newEvents.size();
    switch (current.kind) {
        case PointerSample::Press:
            AddPress(region, point);
            break;
        case PointerSample::Release:
            AddRelease(region, point);
            break;
        case PointerSample::Drag:
            AddDrag(region, point);
            break;
        default:
            break;
    }
    AddPinch(region, firstEvent);
    return !region->HasOption(LayoutOptions::PassThrough);
}

void InputEvents::AddEvent(Kind kind, const Ref<InputEventRecord>& region, IntPair change) {
    newEvents.push_back({.kind = kind, .region = region, .dx = change.x, .dy = change.y});
}

void InputEvents::AddHit(Hits& hits, const Ref<InputEventRecord>& region, IntPair point) {
    hits.push_back({region, point, point.ToFloatVector2()});
}

// Compares keys, not records, because a region may have a new record since the hit was stored.
InputEvents::RegionHit* InputEvents::FindHit(Hits& hits, const InputEventRecord& region) {
    for (RegionHit& hit : hits)
        if (hit.region->GetKey() == region.GetKey()) return &hit;
    return nullptr;
}

/// The press came in this same pass.
bool InputEvents::BeganOn(const InputEventRecord& region) const {
    const IntPair start = LayoutPoint(pressStart);
    return pressStart.kind == PointerSample::Press && region.Contains(start.x, start.y);
}

// Enter and Press are separate: a region already in pressedHits is entered again without a second
// Press.
void InputEvents::AddPress(const Ref<InputEventRecord>& region, IntPair point) {
    if (FindHit(currentHits, *region)) return;
    AddEvent(Kind::Enter, region);
    if (FindHit(pressedHits, *region)) return;
    pressOwnerType = region->type;
    AddEvent(Kind::Press, region);
    AddHit(pressedHits, region, point);
}

void InputEvents::AddRelease(const Ref<InputEventRecord>& region, IntPair point) {
    if (FindHit(currentHits, *region)) {
        if (const RegionHit* pressed = FindHit(pressedHits, *region)) {
            // A distance of 14 units is a click, as 196 < 225; 9 across and 12 down make exactly
            // 225 and so a drag. That last movement is sent before the Release.
            if (SquaredDistance(pressed->press, point) < ClickDistance * ClickDistance)
                AddEvent(Kind::Click, region);
            else
                AddDrag(region, point);
        }
        AddEvent(Kind::Release, region);
    } else if (BeganOn(*region)) {
        // Press and release both fell into this pass, so no hit was ever stored and the whole
        // course of a click is sent at once.
        pressOwnerType = region->type;
        for (const Kind kind : {Kind::Press, Kind::Click, Kind::Release, Kind::Leave, Kind::PressLeave})
            AddEvent(kind, region);
    } else {
        // The pointer came from elsewhere and was let go here: no Press and no Click.
        for (const Kind kind : {Kind::Enter, Kind::Release, Kind::Leave}) AddEvent(kind, region);
    }
}

void InputEvents::AddDrag(const Ref<InputEventRecord>& region, IntPair point) {
    RegionHit* const pressed = FindHit(pressedHits, *region);
    if (FindHit(currentHits, *region)) {
        if (pressed)
            AddPressedDrag(*pressed, region, point);
        else
            AddEvent(Kind::DragOver, region);
        return;
    }
    // Not over the region in the last pass. If the press began here in this one, Press and the way
    // covered since are made up for; otherwise the pointer was only dragged in.
    AddEvent(Kind::Enter, region);
    if (!BeganOn(*region)) return;
    const IntPair start = LayoutPoint(pressStart);
    pressOwnerType = region->type;
    AddEvent(Kind::Press, region);
    AddEvent(Kind::Drag, region, point - start);
    // Erased before AddHit, since adding to the vector may move its elements and leave the pointer
    // dangling.
    if (pressed) pressedHits.erase(pressedHits.begin() + (pressed - pressedHits.data()));
    AddHit(pressedHits, region, start);
}

// Tries whole steps first, then a cell of the grid, then a plain Drag. One event is added in every
// case, and UpdateHits needs it to see that the pointer is still over the region.
void InputEvents::AddPressedDrag(RegionHit& hit, const Ref<InputEventRecord>& region, IntPair point) {
    const LayoutOptions* options = region->options.get();
    if (options && (options->stepX > 0 || options->stepY > 0)) {
        const IntPair steps = TakeDragSteps(hit, *region, point);
        if (steps.x != 0 || steps.y != 0) {
            AddEvent(Kind::DragSteps, region, steps);
            return;
        }
    }
    if (!options || options->grid.size() < 6) {
        // Measured from the press, not from the previous event, so a handler must not add these
        // up.
        AddEvent(Kind::Drag, region, point - hit.press);
        return;
    }
    const std::vector<int32_t>& grid = options->grid;
    const int32_t columns = grid[4], rows = grid[5];
    IntPair cell = {CellAt(point.x, grid[0], grid[2], columns), CellAt(point.y, grid[1], grid[3], rows)};
    // The grid scrolls: the result is the first cell to show, not the cell under the pointer. Both
    // directions use the same two numbers.
    if (grid.size() >= 8)
        cell = {FirstInSight(cell.x, grid[6], grid[7]), FirstInSight(cell.y, grid[6], grid[7])};
    AddEvent(Kind::DragCell,
             region,
             {std::max(std::min(cell.x, columns - 1), 0), std::max(std::min(cell.y, rows - 1), 0)});
}

IntPair InputEvents::TakeDragSteps(RegionHit& hit, const InputEventRecord& region, IntPair point) {
    const LayoutOptions& options = *region.options;
    std::optional<float> minX = options.minX, maxX = options.maxX, minY = options.minY, maxY = options.maxY;

    // A list's thumb moves no further than the list.
    const bool isList = region.value != 0 && region.value != -1 && options.object.size() >= 2;
    // Limits set in the options come first. For a list, object holds the number of rows and how
    // many are visible.
    if (!minX && !minY && isList) {
        const int32_t first = WidgetValueTarget::GetTopValue(region.value & 0x7FFF0000);
        const int32_t lastFirst = std::max(options.object[0] - options.object[1], 0);
        const bool down = options.stepY > 0;
        const float anchor = down ? hit.anchor.y : hit.anchor.x;
        // With 100 rows, 10 visible, row 30 on top, steps of 4 and the anchor at 200, the limits
        // are 79 and 441: at most 30 steps back and 60 on, to row 90. The extra unit keeps
        // truncation of a fractional limit from costing the last step.
        const float step = down ? options.stepY : options.stepX;
        (down ? minY : minX) = anchor - static_cast<float>(first) * step - 1;
        (down ? maxY : maxX) = anchor + static_cast<float>(lastFirst - first) * step + 1;
    }
    return {TakeSteps(hit.anchor.x, point.x, options.stepX, minX, maxX),
            TakeSteps(hit.anchor.y, point.y, options.stepY, minY, maxY)};
}

void InputEvents::AddPinch(const Ref<InputEventRecord>& region, size_t firstEvent) {
    // From pixels of the screen to units of the layout: at scale 200, 50 pixels become 25.
    const int32_t change = TruncateToInt(static_cast<float>(pinchChange) / (scale / 100));
    const auto beganInside = [&](IntPair point) {
        return ContainsScreenPoint(*region, static_cast<float>(point.x), static_cast<float>(point.y));
    };
    // Both fingers must have started inside. The first region that takes the change sets it to
    // zero below, so no other gets it.
    if (pinchChange == 0 || !std::ranges::all_of(pinchStartPoints, beganInside)) return;

    InputEvent event = {.region = region, .pinchStartPoints = pinchStartPoints};
    for (size_t i = 0; i < touchSlots.size(); ++i) event.touchPoints[i] = touchSlots[i].value_or(IntPair());

    const auto isPositive = [](const InputEvent& other) { return other.IsPositive(); };
    // Goes before the region's first event that is not positive, so a closing event stays last and
    // UpdateHits still reads it so.
    auto place =
        std::find_if_not(newEvents.begin() + static_cast<ptrdiff_t>(firstEvent), newEvents.end(), isPositive);
    if (pinchStarted) {
        event.kind = Kind::PinchStart;
        // Inserting invalidates iterators, so the place is taken anew from the result, just behind
        // PinchStart.
        place = newEvents.insert(place, event) + 1;
    }
    event.kind = Kind::Pinch;
    event.pinchChange = change;
    newEvents.insert(place, event);
    pinchChange = 0;
}

// The end of the pass

void InputEvents::Dispatch() {
    // Drops the events but still notes whether the pointer is down. With its kind reset, current
    // counts as empty, and UpdateHits is skipped.
    if (suppressedPasses > 0) {
        --suppressedPasses;
        if (!current.IsEmpty()) pointerDown = current.IsDown();
        current.kind = PointerSample::None;
        newEvents.clear();
        eventQueue.clear();
    }
    const size_t firstNew = eventQueue.size();
    // The order matters: UpdateHits adds the Leave events before newEvents is copied, and
    // ClearHits comes before QueueOverEvents, so a pointer that is up gets no Over. Without a
    // sample the hits stay, or a resting finger would seem to have left.
    if (!current.IsEmpty()) UpdateHits();
    eventQueue.insert(eventQueue.end(), newEvents.begin(), newEvents.end());
    if (!pointerDown) ClearHits();
    QueueOverEvents(firstNew);
    PlaceEvents();

    // Also when an event's handler fails.
    struct PassEnd {
        InputEvents& view;
        ~PassEnd() { view.EndPass(); }
    } const end{*this};
    DeliverEvents();
}

/// Finds out what the pointer has left, and what it is over now.
void InputEvents::UpdateHits() {
    for (size_t i = currentHits.size(); i-- > 0;) {
        const int64_t key = currentHits[i].region->GetKey();
        const auto ofRegion = [key](const InputEvent& event) { return event.region->GetKey() == key; };
        const auto latest = std::find_if(newEvents.rbegin(), newEvents.rend(), ofRegion);
        if (latest != newEvents.rend() && latest->IsPositive()) continue;
        const InputEventRecord& left = *currentHits[i].region;
        const Ref<InputEventRecord> region = FindActiveRegion(left.type, left.value);
        if (!region) continue;

        // Behind the region's latest event, or at the end if it has none. base() of a reverse
        // iterator points just past its element.
        auto place = latest == newEvents.rend() ? newEvents.end() : latest.base();
        place = newEvents.insert(place, {.kind = Kind::Leave, .region = region});
        if (FindHit(pressedHits, *region))
            newEvents.insert(place + 1, {.kind = Kind::PressLeave, .region = region});
    }

    currentHits.clear();
    for (const Ref<InputEventRecord>& region : activeRegions) {
        const auto isOver = [&](const InputEvent& event) {
            return event.IsPositive() && event.region->GetKey() == region->GetKey();
        };
        if (std::ranges::any_of(newEvents, isOver)) AddHit(currentHits, region, LayoutPoint(current));
    }
    // Leaving ends the press for that region: when the pointer is dragged back, it gets DragOver,
    // not Drag.
    std::erase_if(pressedHits, [this](const RegionHit& hit) { return !FindHit(currentHits, *hit.region); });
    pinchStarted = false;
    pointerDown = current.IsDown();
}

void InputEvents::QueueOverEvents(size_t firstNew) {
    const auto isPositive = [](const InputEvent& event) { return event.IsPositive(); };
    auto place =
        std::find_if(eventQueue.begin() + static_cast<ptrdiff_t>(firstNew), eventQueue.end(), isPositive);
    if (place != eventQueue.end()) ++place;
    // Sent in passes without a sample too, as long as the pointer is down. They follow the first
    // positive new event, or go to the end, and carry the record of the latest draw if there is
    // one.
    for (const RegionHit& hit : currentHits) {
        const Ref<InputEventRecord> active = FindActiveRegion(hit.region->type, hit.region->value);
        place = eventQueue.insert(place, {.kind = Kind::Over, .region = active ? active : hit.region});
    }
}

/// Tells all events where the pointer is.
void InputEvents::PlaceEvents() {
    const PointerState& state = current.IsEmpty() ? last : current;
    if (state.IsEmpty()) return;
    const IntPair point = LayoutPoint(state);
    const PointerTouch touch = state.touches.empty() ? PointerTouch() : state.touches[0];
    for (InputEvent& event : eventQueue) {
        if (event.kind == Kind::Cancel) continue;
        event.x = point.x;
        event.y = point.y;
        // Without a time there is no speed, and no division by zero. A way of 20 in 0.5 seconds
        // gives 40.
        if (!(touch.seconds > 0)) continue;
        event.speedX = TruncateToInt(touch.dx / touch.seconds);
        event.speedY = touch.dy / touch.seconds;
    }
}

void InputEvents::DeliverEvents() {
    if (eventQueue.empty()) return;
    // Looked up once, so a screen that a handler opens does not change the filter for the rest of
    // the pass.
    const Filter accepts = FindTopFilter();
    while (nextEvent < eventQueue.size()) {
        // Copied, and nextEvent moved on, before the handler runs: its queries through FindEvent
        // then see only the events still to come.
        const InputEvent event = eventQueue[nextEvent++];
        // A callback of the region itself comes before the filter, which therefore cannot hold it
        // back.
        if (event.region->options && event.region->options->callback) {
            const auto callback = event.region->options->callback;
            callback(event);
        } else if (accepts && !accepts(event)) {
            continue;
        } else if (event.GetType() == scrollbarType) {
            HandleScrollbarEvent(event);
        } else {
            HandleEvent(event);
        }
    }
}

void InputEvents::EndPass() {
    if (!current.IsEmpty()) last = current;
    pressStart.kind = current.kind = PointerSample::None;
    passRunning = false;
    // Only after the kinds are reset, so the first waiting sample becomes the pressStart of the
    // next pass.
    for (const PointerSample& sample : pendingSamples) ApplySample(sample);
    pendingSamples.clear();

    // Regions that take only their own presses stay deaf for one pass after the release.
    const bool released = pressOwnerType != -1 && !pointerDown;
    // The pass of the release sets ownerClearPending, and the next one clears the owner. A new
    // press in between resets the flag and keeps its own owner.
    if (released && ownerClearPending) pressOwnerType = -1;
    ownerClearPending = released && !ownerClearPending;
}

void InputEvents::ClearHits() {
    pressedHits.clear();
    currentHits.clear();
}

}  // namespace vorel
