#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "library/device/screens/NodeHolder.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/foundation/values/ScopedValue.h"

namespace vorel {

class KeyHistory;
class RenderLayer;

/// How a node's own layer is made.
struct NodeLayerSettings {
    bool enabled = false;
    int32_t order = 0, scale = 1;  // as for `RenderLayer::Create`

    bool operator==(const NodeLayerSettings&) const = default;
};

/// An object that a screen owns, updates and draws besides what it draws itself. It can own others in turn,
/// which are updated after it and drawn over it. Main thread only.
class SceneNode : public NodeHolder, public std::enable_shared_from_this<SceneNode> {
public:
    explicit SceneNode(Text name);
    ~SceneNode() override;

    NodeMode GetMode() const { return mode; }
    int32_t GetKey() const { return key; }
    SceneNode* GetParent() const;  // null: a screen holds it, or nobody
    LibraryScreen* GetScreen() override { return holder ? holder->GetScreen() : nullptr; }

    NodeMode defaultMode = NodeMode::Drawn;  // both for `AddChildWithDefaults`
    int32_t defaultKey = 0;

    // Place and look, in units

    void SetPosition(FloatVector2 newPosition);
    void SetSize(FloatVector2 newSize);
    void SetPositionAndSize(const FloatRect& area);
    bool IsVisible() const { return visible; }

    int32_t alpha = 255;           // at 0 it isn't drawn, but goes on
    bool relativeToOrigin = true;  // else its place counts from the corner of the view

    // A frame

    enum class Force { No, Yes };  // whether it takes a step even when it is passive, hidden or new
    void Update(Force force = Force::No);
    void Draw(Graphics2D& g);
    /// Moves it there and draws it, without its background, its style and its `alpha`.
    void DrawAt(Graphics2D& g, const FloatRect& area);

    // After `OnBeforeUpdate` and `OnDrawBackground`. They capture weakly.
    std::function<void(SceneNode& node)> updateCallback;
    std::function<void(SceneNode& node, Graphics2D& g)> drawCallback;

    // Input

    /// Has steps, keys and touch regions. While a child is drawn, it is as its parent is.
    bool interactive = false;
    KeyHistory* GetNodeKeys() const { return nodeKeys.get(); }  // null: it takes none

    // For its holder. Only an interactive node hears of them.
    struct LayoutHint {
        int32_t width, height;
        int32_t margin = 5, flags = 0;
    };

    // A layer of its own size, which `OnRenderLayer` paints and `OnDraw` shows. While its screen is covered,
    // the picture stays, unless it is marked.

    bool layerEnabled = true;  // else the picture stays as it is
    ColorArgb layerClearColor{0, 0, 0, 0};
    static inline bool suspendLayerDirtying = false;

    /// The node whose hooks are running; null outside.
    static SceneNode* GetCurrent() { return current; }
    /// As long as it lives, the node is the current one.
    struct Turn : ScopedValue<SceneNode*> {
        [[nodiscard]] explicit Turn(SceneNode& node) : ScopedValue(current, &node) {}
    };

    // Nothing asks for these now

    const Text& GetName() const { return name; }

    // It lives as long as it has been attached more often than detached. Being added attaches it.
    void Attach();
    void Detach();
    /// Takes it from its holder, and ends its children, the last one first.
    void Destroy();
    bool IsDestroyed() const { return destroyed; }

    // Place and look, in units
    FloatVector2 GetSize() const { return size; }
    void SetVisible(bool on);

    // Input

    /// Has keys of its own, which it gets while it is the node with the highest key on the screen on top. A
    /// shared one comes before all others.
    void TakeKeys(bool on);

    // For its holder
    bool HandleKey(int32_t keyCode) { return !interactive || OnKey(keyCode); }  // true: the key goes on
    std::optional<int32_t> HandlePointer(int32_t x, int32_t y);                 // nothing: not handled
    bool TestPointer(int32_t x, int32_t y) { return interactive && OnPointerTest(x, y); }
    void Command(int32_t command, int32_t value);
    LayoutHint GetLayoutHint();

    // A layer of its own size, which `OnRenderLayer` paints and `OnDraw` shows
    void SetLayerSettings(const NodeLayerSettings& settings);
    /// Null unless the settings enable it and the node is attached.
    const Ref<RenderLayer>& GetLayer() const { return layer; }
    void MarkLayerDirty() { layerDirty = layerDirty || !suspendLayerDirtying; }
    bool IsLayerBlurred() const;
    void SetLayerBlurred(bool on);

protected:
    virtual void OnAttached() {}
    virtual void OnDetached() {}
    virtual void OnDestroyed() {}
    virtual void OnMoved() {}  // like the next one, also before each drawing
    virtual void OnResized() {}
    virtual void OnVisibilityChanged() {}

    virtual void OnBeforeUpdate() {}  // in each update
    /// The step of an interactive node that can be seen and has been drawn. The device's keys are its own.
    virtual void OnUpdate() {}
    virtual void OnDrawBackground(Graphics2D& /*g*/) {}  // also while it is hidden
    virtual void OnDraw(Graphics2D& /*g*/, const FloatRect& /*area*/) {}
    virtual void OnRenderLayer(Graphics2D& /*g*/, RenderLayer& /*layer*/) {}

    virtual bool OnKey(int32_t /*keyCode*/) { return true; }
    virtual std::optional<int32_t> OnPointer(int32_t /*x*/, int32_t /*y*/) { return std::nullopt; }
    virtual bool OnPointerTest(int32_t /*x*/, int32_t /*y*/) { return false; }
    virtual void OnCommand(int32_t /*command*/, int32_t /*value*/) {}
    virtual void OnMeasure(LayoutHint& /*hint*/) {}

private:
    friend class NodeHolder;

    void LeaveHolder();
    bool IsOnTopScreen();
    bool IsInteractiveWhileDrawn();
    void ApplyLayerSettings();
    bool RenderIntoLayer(Graphics2D& g, RenderLayer& target);

    const Text name;
    NodeHolder* holder = nullptr;
    NodeMode mode = NodeMode::Drawn;
    int32_t key = 0;
    int32_t attachments = 0;
    bool destroyed = false;

    FloatVector2 position, size;
    bool visible = true;
    int32_t drawCount = 0;
    std::unique_ptr<KeyHistory> nodeKeys;

    NodeLayerSettings layerSettings;
    Ref<RenderLayer> layer;
    bool layerDirty = false;
    bool layerForceDraw = false;  // once, whatever else holds

    static inline SceneNode* current = nullptr;
};

}  // namespace vorel
