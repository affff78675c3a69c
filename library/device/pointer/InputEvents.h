#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "library/device/pointer/InputEvent.h"
#include "library/device/pointer/PointerSample.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"
#include "library/storage/records/RefPool.h"

namespace vorel {

class Graphics2D;
class LibraryScreen;

/// What turning the mouse wheel does.
enum class WheelUse { AsScreensNeed, Keys, Zoom };

/// A view of the device: a part of the screen in which widgets draw and register their touch regions, and
/// which turns what the pointer does there into events. The regions of one frame get the pointer of the next.
///
/// Its units are screen pixels, less its origin, divided by its scale. Main thread only.
class InputEvents {
public:
    InputEvents() = default;
    virtual ~InputEvents() = default;
    InputEvents(const InputEvents&) = delete;
    InputEvents& operator=(const InputEvents&) = delete;

    // What a view is made of
    virtual void DrawContent(Graphics2D& g) = 0;
    /// Gets every event that no callback and no filter took. May open and close whatever it likes.
    virtual void HandleEvent(const InputEvent& event) = 0;
    virtual void OnKey(uint32_t /*keys*/) {}
    virtual void OnKeyUp(uint32_t /*keys*/) {}
    virtual void OnKeyCode(int32_t /*code*/, bool /*flag*/) {}
    /// Hears of the screen that runs, at `NotifyCurrentScreen`; null: there is none.
    virtual void OnScreen(LibraryScreen* /*screen*/) {}
    /// False: regions are made, but get no pointer.
    virtual bool AcceptsActiveRegion() const { return true; }
    /// Whether a screen that others cover may register regions.
    virtual bool AcceptsRegionsFrom(const LibraryScreen& /*screen*/) const { return true; }
    virtual WheelUse GetWheelUse() const { return WheelUse::AsScreensNeed; }

    // Regions

    /// Null while the view takes no regions, as outside its drawing. The event that a touch brings names the
    /// type and the value.
    Ref<InputEventRecord> AddTouchRegion(int32_t type, int32_t x, int32_t y, int32_t w, int32_t h,
                                         int32_t value, const Ref<LayoutOptions>& options = nullptr);
    /// Registers a copy of a region from an earlier frame, as pictures do that remember theirs.
    Ref<InputEventRecord> AddExistingRegion(const InputEventRecord& region, int32_t dx = 0, int32_t dy = 0);
    bool AcceptsRegions() const;
    void SetAcceptingRegions(bool accepting) { acceptingRegions = accepting; }

    // The regions that the next pass tests: in the order of the calls, once tested by priority
    std::span<const Ref<InputEventRecord>> GetActiveRegions() const { return activeRegions; }
    Ref<InputEventRecord> FindActiveRegion(int32_t type, int32_t value) const;  // null: none
    Ref<InputEventRecord> FindActiveRegionOfType(int32_t type) const;
    bool HasActiveRegionKey(const InputEventRecord& region) const {
        return FindActiveRegion(region.type, region.value) != nullptr;
    }
    void ClearActiveRegions() { activeRegions.clear(); }

    // What the pointer does to a region, for widgets that draw themselves. Without a value, only the regions
    // of the node that is being drawn count.
    bool WasRegionHit(int32_t type) const;  // pressed, and still held
    bool WasRegionPressedWithValue(int32_t type, int32_t value) const;
    bool WasRegionHitWithValue(int32_t type, int32_t value) const;  // the pointer is over it
    /// The region gets a press in the next pass, as if the pointer had gone down on it.
    void CaptureRegion(int32_t type);

    // Events of this pass that are still to be delivered, in that order. Null: none. Valid until the next
    // pass.
    using Kind = InputEvent::Kind;
    const InputEvent* FindEventOfRegionTypeAndKind(int32_t type, Kind kind) const;
    const InputEvent* FindEventOfRegionKeyAndKind(int32_t type, int32_t value, Kind kind) const;
    using EventList = std::vector<const InputEvent*>;

    /// Asked before an event reaches the view; false: dropped. Works while its screen is on top, until the
    /// screen closes. Captures weakly.
    using Filter = std::function<bool(const InputEvent&)>;
    void AddScreenFilter(LibraryScreen& screen, Filter filter);
    void RemoveScreenFilters(const LibraryScreen& screen);

    // The first of each among the active regions; null: none
    Ref<InputEventRecord> FindScrollTarget() const;

    // Place and size, in pixels of the screen. The scale is in percent.
    void SetOrigin(int32_t x, int32_t y) { originX = x, originY = y; }
    void SetSize(int32_t w, int32_t h) { width = w, height = h; }
    void SetScale(float percent) { scale = percent; }
    int32_t GetOriginX() const { return originX; }
    int32_t GetOriginY() const { return originY; }
    int32_t GetWidth() const { return width; }
    int32_t GetHeight() const { return height; }
    float GetScale() const { return scale; }
    // In units of the view, or of the present fit scale
    virtual int32_t GetLogicalWidth() const;
    virtual int32_t GetLogicalHeight() const;

    // A finger's place counts by the touch offset away from it
    IntPair ScreenToLayout(int32_t x, int32_t y) const;
    IntPair LayoutToScreen(int32_t x, int32_t y) const;
    bool ContainsScreenPoint(const InputEventRecord& region, float x, float y) const;

    /// Makes what was laid out for the host's base size fit into a smaller view, until it is popped or the
    /// drawing ends. False: it fits as it is, and nothing is to be popped. See `FitScaleGuard`.
    bool PushFitScale(Graphics2D& g);
    bool PushFitScaleFor(Graphics2D& g, int32_t baseWidth, int32_t baseHeight);
    void PopFitScale();

    // Pointer
    IntPair GetPointerPosition() const { return pointerPosition; }  // in the last pass, in units of the view
    bool IsPointerDown() const { return pointerDown; }

    // For the input layer, which calls them for all its views
    virtual void ReceivePointerSample(const PointerSample& sample);
    virtual void BeginPass();
    void PressHeldRegion();
    /// Whether the region keeps the pointer from those beneath it.
    virtual bool HitTest(const Ref<InputEventRecord>& region);
    virtual void Dispatch();
    virtual void BeginDraw();
    void Draw(Graphics2D& g);
    virtual void EndDraw(Graphics2D& g);
    /// Forgets the pointer, and drops all events of the next two passes.
    virtual void SuppressPointer() { suppressedPasses = 2; }
    /// Forgets what is pressed and what the pointer is over.
    void ClearHits();

    // Nothing asks for these now

    void NotifyCurrentScreen();

    // The regions that the next pass tests
    int32_t GetActiveRegionCount() const { return static_cast<int32_t>(activeRegions.size()); }
    const Ref<InputEventRecord>& GetActiveRegion(int32_t index) const;

    // What the pointer does to a region, for widgets that draw themselves
    bool IsPointerOverRegion(int32_t type) const;

    // Events of this pass that are still to be delivered, in that order
    const InputEvent* FindEventOfRegionType(int32_t type) const;
    const InputEvent* FindEventOfRegionKey(int32_t type, int32_t value) const;
    const InputEvent* FindEventOfKeyValue(int64_t key) const;  // see `InputEventRecord::GetKey`
    const InputEvent* FindEventWithOption(int32_t flag, std::optional<Kind> kind = {}) const;
    EventList FindEventsOfRegionType(int32_t type) const;
    EventList FindEventsOfRegionTypeAndKind(int32_t type, Kind kind) const;
    EventList FindEventsOfRegionKey(int32_t type, int32_t value) const;
    EventList FindEventsOfRegionKeyAndKind(int32_t type, int32_t value, Kind kind) const;
    EventList FindEventsWithOption(int32_t flag) const;
    EventList FindEventsWithOptionAndKind(int32_t flag, Kind kind) const;

    // Regions

    /// Regions of the first type become scrollbars: a press moves the list that has one of the other types.
    void SetScrollbarTypes(int32_t scrollbar, std::vector<int32_t> contents);

    // The first of each among the active regions
    Ref<InputEventRecord> FindScrollbarRegion() const { return FindActiveRegionOfType(scrollbarType); }

    // Place and size, in pixels of the screen
    void SetOriginX(int32_t x) { originX = x; }
    void SetOriginY(int32_t y) { originY = y; }
    void SetWidth(int32_t w) { width = w; }
    void SetHeight(int32_t h) { height = h; }

    // A finger's place counts by the touch offset away from it

    /// Moves fingers by so many pixels, upwards if negative, so that they don't hide what they touch.
    void SetTouchOffset(int32_t pixels) { touchOffset = pixels; }
    int32_t GetTouchOffset() const { return touchOffset; }

    // The notch in the edge of a phone, for a view that reaches down to the end of the screen
    bool ReachesCutoutEdge() const;
    int32_t GetCutoutSide() const;  // as `Display` has it; 0 for any other view
    struct SafeMargins {
        int32_t left = 0, top = 0, right = 0, bottom = 0;
    };
    /// How far, in units of the view, whatever must be seen and touched keeps from its edges.
    SafeMargins GetSafeMargins() const;

    bool IsFitScalePushed() const { return !fitScales.empty(); }

    // Pointer
    const PointerState& GetCurrentState() const { return current; }
    /// Where the mouse rests, in units of the view; see `MouseInput::GetHoverPoint`.
    std::optional<IntPair> GetMousePoint() const;
    /// Where the mouse rests in content that is drawn at `place`, scrolled by `scroll` and zoomed in percent;
    /// `fallback` when the player isn't using it. Nothing while its left button is held.
    std::optional<IntPair> GetMousePointInContent(IntPair place, IntPair fallback, IntPair scroll,
                                                  int32_t zoom) const;

private:
    friend class RegionStop;

    /// A region that is pressed, or under the pointer.
    struct RegionHit {
        Ref<InputEventRecord> region;
        IntPair press;        // where it began
        FloatVector2 anchor;  // the same, moved on by whole drag steps
    };
    struct ScreenInputFilter {
        Weak<LibraryScreen> screen;
        Filter accepts;
    };
    struct FitScale {
        Graphics2D* g;
        float zoomBefore;
    };
    using Hits = std::vector<RegionHit>;

    // The pass, in PointerPass.cpp
    void ApplySample(const PointerSample& sample);
    void TrackPinch(const PointerSample& sample, int32_t offset);
    void AddPress(const Ref<InputEventRecord>& region, IntPair point);
    void AddRelease(const Ref<InputEventRecord>& region, IntPair point);
    void AddDrag(const Ref<InputEventRecord>& region, IntPair point);
    void AddPressedDrag(RegionHit& hit, const Ref<InputEventRecord>& region, IntPair point);
    static IntPair TakeDragSteps(RegionHit& hit, const InputEventRecord& region, IntPair point);
    void AddPinch(const Ref<InputEventRecord>& region, size_t firstEvent);
    void AddEvent(Kind kind, const Ref<InputEventRecord>& region, IntPair change = {});
    static void AddHit(Hits& hits, const Ref<InputEventRecord>& region, IntPair point);
    static RegionHit* FindHit(Hits& hits, const InputEventRecord& region);
    bool BeganOn(const InputEventRecord& region) const;
    void UpdateHits();
    void QueueOverEvents(size_t firstNew);
    void PlaceEvents();
    void DeliverEvents();
    void EndPass();

    struct EventMatch {
        std::optional<int32_t> type = {}, value = {}, option = {};
        std::optional<Kind> kind = {};
        bool operator()(const InputEvent& event) const;
    };
    const InputEvent* FindEvent(const EventMatch& matches) const;
    EventList FindEvents(const EventMatch& matches) const;
    Filter FindTopFilter();
    void FitScrollbar(InputEventRecord& bar) const;
    void HandleScrollbarEvent(const InputEvent& event);

    IntPair LayoutPoint(float x, float y) const;
    IntPair LayoutPoint(const PointerState& state) const { return LayoutPoint(state.x, state.y); }
    int32_t LogicalLength(int32_t pixels) const;

    // Regions and hits
    RefPool<InputEventRecord> regionPool;
    std::vector<Ref<InputEventRecord>> activeRegions;
    Hits pressedHits, currentHits;
    Ref<InputEventRecord> heldRegion;  // gets a press in the next pass
    int32_t pressOwnerType = -1;       // of the region where the press began
    bool ownerClearPending = false;
    bool acceptingRegions = false;

    // Events of the running pass
    std::vector<InputEvent> newEvents, eventQueue;
    size_t nextEvent = 0;  // in the queue
    std::vector<ScreenInputFilter> screenFilters;
    int32_t suppressedPasses = 0;

    // Pointer
    PointerState pressStart, current;           // the first and the latest of this pass
    PointerState last;                          // the latest of an earlier one
    std::vector<PointerSample> pendingSamples;  // came while a pass was running
    bool passRunning = false;
    bool pointerDown = false;
    IntPair pointerPosition;
    std::array<std::optional<IntPair>, 2> touchSlots;  // the fingers of a pinch, pixels
    InputEvent::TouchPair pinchStartPoints;
    int32_t pinchChange = 0;  // pixels
    bool pinchStarted = false;

    // Scrollbars
    int32_t scrollbarType = -1;
    std::vector<int32_t> scrollContentTypes;

    // Place and drawing
    int32_t originX = 0, originY = 0;
    int32_t width = 0, height = 0;
    float scale = 100;
    int32_t touchOffset = 0;
    Graphics2D* currentGraphics = nullptr;
    std::vector<FitScale> fitScales;
};

/// As long as it lives, what was laid out for the host's base size, or for another, fits into the view.
class [[nodiscard]] FitScaleGuard {
public:
    FitScaleGuard(InputEvents& view, Graphics2D& g) : view(view), isPushed(view.PushFitScale(g)) {}
    FitScaleGuard(InputEvents& view, Graphics2D& g, int32_t baseWidth, int32_t baseHeight)
        : view(view), isPushed(view.PushFitScaleFor(g, baseWidth, baseHeight)) {}
    ~FitScaleGuard() {
        if (isPushed) view.PopFitScale();
    }
    FitScaleGuard(const FitScaleGuard&) = delete;
    FitScaleGuard& operator=(const FitScaleGuard&) = delete;

private:
    InputEvents& view;
    const bool isPushed;
};

/// As long as it lives, the view is drawn at its own scale again: for the background of what is fitted.
class [[nodiscard]] UnfittedGuard {
public:
    UnfittedGuard(const InputEvents& view, Graphics2D& g);
    ~UnfittedGuard();
    UnfittedGuard(const UnfittedGuard&) = delete;
    UnfittedGuard& operator=(const UnfittedGuard&) = delete;

private:
    Graphics2D& g;
    const float zoomBefore;
};

/// No region is made in the view as long as it lives. Null: no view.
class [[nodiscard]] RegionStop {
public:
    RegionStop(InputEvents* view, bool stops) : view(stops ? view : nullptr) {
        if (!this->view) return;
        wasAccepting = view->acceptingRegions;
        view->SetAcceptingRegions(false);
    }
    ~RegionStop() {
        if (view) view->SetAcceptingRegions(wasAccepting);
    }
    RegionStop(const RegionStop&) = delete;
    RegionStop& operator=(const RegionStop&) = delete;

private:
    InputEvents* const view;
    bool wasAccepting = false;
};

}  // namespace vorel
