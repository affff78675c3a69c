#pragma once

#include <array>
#include <climits>
#include <cstdint>

#include "library/device/pointer/LayoutOptionPool.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class InputEvents;
class SceneNode;

/// A touch region: where a widget was drawn, in units of its view. Regions with the same type and value are
/// the same one, whatever the frame.
struct InputEventRecord {
    InputEvents* owner = nullptr;  // the view that it lies in
    int32_t type = -1;             // of the widget
    int32_t x = 0, y = 0, w = 0, h = 0;
    IntRect seen;                // of that, the widget itself, without the room around it
    int32_t value = 0;           // a group in the high half, an index in the low one
    Ref<LayoutOptions> options;  // null: none
    // For the widget: its place without margins (INT_MAX: unknown), and its frame
    int32_t widgetX = INT_MAX, widgetY = INT_MAX, widgetFrame = 0;
    int32_t keepCount = 0;            // above 0: tested after all others
    const SceneNode* node = nullptr;  // that drew it; only to be compared

    static int64_t MakeKey(int32_t type, int32_t value);
    static int32_t KeyType(int64_t key) { return static_cast<int32_t>(key >> 32); }
    static int32_t KeyValue(int64_t key) { return static_cast<int32_t>(key); }
    int64_t GetKey() const { return MakeKey(type, value); }

    bool HasOption(int32_t flag) const { return options && options->HasFlag(flag); }
    int32_t GetPriority() const;  // one of the following, the first of which get the pointer first
    static constexpr std::array<int32_t, 5> Priorities = {3, 2, 1, 0, -10};
    bool Contains(int32_t px, int32_t py) const { return IntRect{x, y, w, h}.Contains(px, py); }

    void SetWidgetPlace(int32_t newX, int32_t newY) { widgetX = newX, widgetY = newY; }
    void SetWidget(int32_t newX, int32_t newY, int32_t frame) {
        SetWidgetPlace(newX, newY);
        widgetFrame = frame;
    }
    void Reset() { *this = InputEventRecord(); }
};

/// What the pointer did to a region.
struct InputEvent {
    /// There is no hovering: all begins with a press. A click brings `Click`, then `Release`; a drag ends
    /// with `Release` alone. Both then bring `Leave` and `PressLeave`.
    enum class Kind : int32_t {
        Press = 0,
        Release = 1,
        Enter = 2,
        Leave = 3,
        DragOver = 4,    // a drag that began elsewhere
        Click = 5,       // released close to where it was pressed
        PressLeave = 6,  // follows `Leave` on a region that was pressed
        Drag = 7,        // dx, dy: from where it was pressed
        DragSteps = 8,   // dx, dy: steps since the last event
        DragCell = 9,    // dx, dy: column and row of the options' grid
        Cancel = 10,     // the region is no longer drawn
        PinchStart = 11,
        Pinch = 12,  // two fingers, or the wheel
        Over = 13    // in every frame while the pointer is on it
    };
    using TouchPair = std::array<IntPair, 2>;

    Kind kind = Kind::Press;
    Ref<InputEventRecord> region;
    int32_t x = 0, y = 0;  // of the pointer, in units of the view
    int32_t dx = 0, dy = 0;
    int32_t speedX = 0;  // of a finger, pixels a second
    float speedY = 0;

    int32_t pinchChange = 0;          // by how much the two fingers moved apart, in units of the view
    TouchPair pinchStartPoints = {};  // pixels of the screen
    TouchPair touchPoints = {};

    int32_t GetType() const { return region->type; }
    int32_t GetValue() const { return region->value; }
    /// Whether the pointer is on the region.
    bool IsPositive() const { return IsPositiveKind(kind); }
    static bool IsPositiveKind(Kind kind);

    // Nothing asks for these now

    Text ToString() const;  // for logs: "click on 2:7"
};

}  // namespace vorel
