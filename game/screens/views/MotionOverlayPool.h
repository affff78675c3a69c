#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class Graphics2D;
class ImageTexture;
class InputEvents;
struct InputEventRecord;
}  // namespace vorel

namespace game {

class Agent;

/// Something that glows over all views for 400 ms, grows and fades.
struct OverlayItem {
    /// The picture of a button that was pressed.
    struct Flash {
        vorel::Ref<vorel::ImageTexture> image;  // null: nothing to see
        vorel::FloatVector2 size;               // in units of its view
        vorel::IntRect source;
        float factor = 1;  // of its place and size
    };
    /// A tab of the build menu.
    struct Sparkle {};
    /// A passenger whom the player has picked, wherever they walk.
    struct AgentGhost {
        vorel::Weak<Agent> agent;
    };
    /// An object on the map.
    struct ObjectGlow {
        int32_t floor, x, y;  // of its cell
        int32_t definitionId;
        int32_t time;  // of its animation
    };
    /// Only notes what was touched.
    struct Marker {
        vorel::IntRect area;
        std::vector<int32_t> values;
    };
    using Content = std::variant<Flash, Sparkle, AgentGhost, ObjectGlow, Marker>;

    /// True: its time is over.
    bool Update();
    void Draw(vorel::Graphics2D& g) const;

    const vorel::InputEvents* owner;  // the view in whose units it lies
    Content content;
    vorel::FloatVector2 place;
    vorel::FloatVector2 velocity = {}, acceleration = {};  // by the second; it brakes, but never turns back
    int64_t regionKey = 0;                                 // of what was touched; 0: nothing
    int64_t startTime = 0, lastUpdate = 0;                 // ms since 1970
};

/// The overlays of all views. The root layer owns it, and draws it last.
class MotionOverlayPool {
public:
    static MotionOverlayPool& GetInstance();

    /// The item can be changed until the next drawing.
    OverlayItem& Spawn(const vorel::InputEvents& owner, vorel::FloatVector2 place,
                       OverlayItem::Content content, const vorel::InputEventRecord* region = nullptr);
    void Clear() { items.clear(); }
    void RemoveOwner(const vorel::InputEvents& owner);
    const std::vector<OverlayItem>& GetItems() const { return items; }

    // Once a frame, in this order
    void DrawAll(vorel::Graphics2D& g) const;
    void UpdateAll();

private:
    std::vector<OverlayItem> items;  // the oldest first
};

}  // namespace game
