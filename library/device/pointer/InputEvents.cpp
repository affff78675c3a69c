/*
 * Collects the touch regions that widgets register while a view draws, and converts between screen
 * pixels and the units of the view. `BeginDraw` opens the registration, `Draw` runs the content
 * with its graphics at hand, and `EndDraw` closes it again. Fit scales change the zoom of the
 * graphics in between, and the logical size follows that zoom, so its result depends on when it is
 * asked for.
 */
#include "library/device/pointer/InputEvents.h"

#include <algorithm>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/screens/SceneNode.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

void InputEvents::NotifyCurrentScreen() {
    const ScreenStack* const stack = ScreenStack::GetInstance();
    const Ref<LibraryScreen> screen = stack ? stack->GetCurrent() : nullptr;
    OnScreen(screen.get());
}

// Regions

bool InputEvents::AcceptsRegions() const {
    if (acceptingRegions) return true;
    // A picture that is being painted remembers the regions that belong to it.
    const Graphics2D* g = Graphics2D::GetCurrent();
    return g && !g->IsImmediate() && !g->IsInBatch();
}

Ref<InputEventRecord> InputEvents::AddTouchRegion(int32_t type, int32_t x, int32_t y, int32_t w, int32_t h,
                                                  int32_t value, const Ref<LayoutOptions>& options) {
    if (!AcceptsRegions()) return nullptr;

    Ref<InputEventRecord> region = regionPool.Take();
    region->owner = this;
    region->type = type;
    region->x = x, region->y = y, region->w = w, region->h = h;
    region->seen = {x, y, w, h};
    region->value = value;
    region->options = options;
    region->node = SceneNode::GetCurrent();
    if (type == scrollbarType) {
        FitScrollbar(*region);
        if (pointerDown) return region;  // the drag that it has begun belongs to the list
    }
    if (AcceptsActiveRegion()) activeRegions.push_back(region);
    return region;
}

Ref<InputEventRecord> InputEvents::AddExistingRegion(const InputEventRecord& region, int32_t dx, int32_t dy) {
    if (!AcceptsRegions()) return nullptr;

    Ref<InputEventRecord> copy = regionPool.Take();
    *copy = region;
    // Set after the assignment, which brought along the owner of the source. The node stays that
    // of the source.
    copy->owner = this;
    copy->x += dx;
    copy->y += dy;
    copy->seen.x += dx;
    copy->seen.y += dy;
    // Otherwise the copy of a kept region could take over its priority of -10.
    copy->keepCount = 0;
    // The copy gets options of its own, so that setting a flag there leaves the source as it was.
    if (region.options) copy->options = region.options->Copy();
    if (AcceptsActiveRegion()) activeRegions.push_back(copy);
    return copy;
}

// The reference points into the list itself, so it must not be held while regions are added or
// cleared.
const Ref<InputEventRecord>& InputEvents::GetActiveRegion(int32_t index) const {
    if (index < 0 || index >= GetActiveRegionCount())
        throw IndexError("view: no touch region " + std::to_string(index));
    return activeRegions[static_cast<size_t>(index)];
}

Ref<InputEventRecord> InputEvents::FindActiveRegion(int32_t type, int32_t value) const {
    for (const Ref<InputEventRecord>& region : activeRegions)
        if (region->type == type && region->value == value) return region;
    return nullptr;
}
Ref<InputEventRecord> InputEvents::FindActiveRegionOfType(int32_t type) const {
    for (const Ref<InputEventRecord>& region : activeRegions)
        if (region->type == type) return region;
    return nullptr;
}

// Place and size

IntPair InputEvents::LayoutPoint(float x, float y) const {
    // The scale is in percent: at 300 and an origin of 60, pixel 360 becomes (360 - 60) / 3 = 100.
    const float unit = scale / 100;
    return {TruncateToInt((x - static_cast<float>(originX)) / unit),
            TruncateToInt((y - static_cast<float>(originY)) / unit)};
}
// With a touch offset of -50, a finger at y 800 counts as 750. `LayoutToScreen` takes the offset
// off again, so both must treat it alike.
IntPair InputEvents::ScreenToLayout(int32_t x, int32_t y) const {
    return LayoutPoint(static_cast<float>(x), static_cast<float>(y + touchOffset));
}
IntPair InputEvents::LayoutToScreen(int32_t x, int32_t y) const {
    return {TruncateToInt(static_cast<float>(x) * scale / 100 + static_cast<float>(originX)),
            TruncateToInt(static_cast<float>(y) * scale / 100 + static_cast<float>(originY - touchOffset))};
}
// Unlike `ScreenToLayout`, this adds no touch offset to the point.
bool InputEvents::ContainsScreenPoint(const InputEventRecord& region, float x, float y) const {
    const IntPair point = LayoutPoint(x, y);
    return region.Contains(point.x, point.y);
}

std::optional<IntPair> InputEvents::GetMousePoint() const {
    const DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (!device || !KeyPoll::GetInput().IsPointerInside()) return std::nullopt;
    const std::optional<FloatVector2> point = device->mouse.GetHoverPoint();
    return point ? std::optional(LayoutPoint(point->x, point->y)) : std::nullopt;
}
std::optional<IntPair> InputEvents::GetMousePointInContent(IntPair place, IntPair fallback, IntPair scroll,
                                                           int32_t zoom) const {
    if (KeyPoll::GetInput().IsHeld(engine::Input::Button::Left)) return std::nullopt;
    const std::optional<IntPair> point = GetMousePoint();
    if (!point) return fallback;
    // A point at 150 in content placed at 50, with a zoom of 200 and scrolled by 30, gives 30 +
    // 100 * 100 / 200 = 80. Multiplying first keeps the precision of the division.
    return scroll +
           IntPair{Divide((point->x - place.x) * 100, zoom), Divide((point->y - place.y) * 100, zoom)};
}

int32_t InputEvents::GetLogicalWidth() const {
    return LogicalLength(width);
}
int32_t InputEvents::GetLogicalHeight() const {
    return LogicalLength(height);
}
int32_t InputEvents::LogicalLength(int32_t pixels) const {
    // The small addition keeps a quotient that comes out just below a whole number from losing a
    // unit.
    const int32_t length = TruncateToInt(static_cast<float>(pixels) * 100 / scale + 0.01f);
    const float zoom = currentGraphics ? currentGraphics->GetZoom() : scale;
    // A fitted view counts more units: 1080 pixels at a scale of 300 are 360, and with a zoom of
    // 240, which is 80 percent of the scale, 360 * 100 / 80 = 450.
    return zoom == scale ? length : TruncateToInt(static_cast<float>(length) * 100 / (zoom * 100 / scale));
}

// Drawing

void InputEvents::BeginDraw() {
    regionPool.Reclaim();
    acceptingRegions = true;
}

void InputEvents::Draw(Graphics2D& g) {
    // The destructor also runs when the content throws, so no pointer to these graphics outlives
    // the drawing. Clearing the list sets no zoom back.
    struct Bracket {
        InputEvents& view;
        Bracket(InputEvents& view, Graphics2D& g) : view(view) {
            view.currentGraphics = &g;
            view.fitScales.clear();
        }
        ~Bracket() {
            view.currentGraphics = nullptr;
            view.fitScales.clear();
        }
    } const bracket(*this, g);
    DrawContent(g);
}

void InputEvents::EndDraw(Graphics2D& /*g*/) {
    acceptingRegions = false;
}

bool InputEvents::PushFitScale(Graphics2D& g) {
    const IntPair base = Display::GetBaseSize();
    return PushFitScaleFor(g, base.x, base.y);
}
bool InputEvents::PushFitScaleFor(Graphics2D& g, int32_t baseWidth, int32_t baseHeight) {
    // One factor serves both directions, and the 100 keeps small layouts from growing. A view of
    // 360 by 300 units with a base of 450 by 400 gives 80 and 75, so 75 wins, and a scale of 300
    // becomes a zoom of 225.
    const int32_t percent = std::min(
        {Divide(GetLogicalWidth() * 100, baseWidth), Divide(GetLogicalHeight() * 100, baseHeight), 100});
    if (percent == 100) return false;
    fitScales.push_back({&g, g.GetZoom()});
    g.SetZoom(static_cast<float>(percent) * scale / 100);
    return true;
}
void InputEvents::PopFitScale() {
    if (fitScales.empty()) return;
    fitScales.back().g->SetZoom(fitScales.back().zoomBefore);
    fitScales.pop_back();
}

// With the zoom equal to the scale, `LogicalLength` gives the unfitted size for these graphics as
// well. The list of fit scales isn't touched, so this guard has to end before the fit scale around
// it is popped.
UnfittedGuard::UnfittedGuard(const InputEvents& view, Graphics2D& g) : g(g), zoomBefore(g.GetZoom()) {
    g.SetZoom(view.GetScale());
}
UnfittedGuard::~UnfittedGuard() {
    g.SetZoom(zoomBefore);
}

}  // namespace vorel
