/*
 * Implements the life, update, drawing and input of a node in a screen's tree. Attaching and
 * detaching count up and down, and the node is destroyed, with its children, when the count
 * reaches zero. Drawing drives the rest: `Draw` sets up the style, `DrawAt` places the node and
 * updates it on its first draw, and `Update` otherwise skips nodes that have not been drawn. A
 * node may also own a render layer, which calls back into `RenderIntoLayer` for its picture. Hooks
 * and callbacks may remove nodes, so loops run over copies and `destroyed` is checked again after
 * them.
 */
#include "library/device/screens/SceneNode.h"

#include <algorithm>
#include <utility>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyHistory.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"

namespace vorel {
namespace {

/// As long as it lives, the device answers questions about keys from this history. Null: as before.
class KeyFocus {
public:
    explicit KeyFocus(KeyHistory* keys) : device(keys ? DeviceCanvas::GetInstance() : nullptr) {
        // Remembers the history that had the focus, so that nested focuses are undone from the
        // inside out.
        if (device) outer = device->keys.SetFocusedKeyHistory(keys);
    }
    ~KeyFocus() {
        if (device) device->keys.SetFocusedKeyHistory(outer);
    }
    KeyFocus(const KeyFocus&) = delete;
    KeyFocus& operator=(const KeyFocus&) = delete;

private:
    DeviceCanvas* const device;
    KeyHistory* outer = nullptr;
};

}  // namespace

SceneNode::SceneNode(Text name) : name(std::move(name)) {}
SceneNode::~SceneNode() {
    if (layer) layer->Release();
}

SceneNode* SceneNode::GetParent() const {
    // Null when a screen holds the node, or nobody does.
    return dynamic_cast<SceneNode*>(holder);
}

bool SceneNode::IsOnTopScreen() {
    const ScreenStack* stack = ScreenStack::GetInstance();
    return !stack || stack->GetTop().get() == GetScreen();
}

// Coming and going

void SceneNode::Attach() {
    ++attachments;
    destroyed = false;
    OnAttached();
    ApplyLayerSettings();
}

void SceneNode::Detach() {
    // Holds on to the node to the end of this method, as `Destroy` takes it out of its holder.
    const Ref<SceneNode> self = shared_from_this();
    if (attachments > 0) --attachments;
    OnDetached();
    // A node attached twice survives the first call and stays with its holder.
    if (attachments == 0) Destroy();
}

void SceneNode::Destroy() {
    // Set before any hook runs, so that a second call from within one returns at once.
    if (std::exchange(destroyed, true)) return;
    const Ref<SceneNode> self = shared_from_this();  // its holder may have been the only one
    LeaveHolder();
    // A copy, because each child erases itself from `children` as it goes. The last one goes
    // first, and however often a child was attached, it ends here.
    const Nodes ending = children;
    for (size_t i = ending.size(); i-- > 0;) ending[i]->Destroy();
    // Must be zero before the next line, which then releases the layer without making a new one.
    attachments = 0;
    ApplyLayerSettings();
    OnDestroyed();
}

void SceneNode::LeaveHolder() {
    // `holder` is cleared before the list is changed, and the temporary reference keeps the node
    // alive while its entry is erased.
    if (holder) std::erase(std::exchange(holder, nullptr)->children, shared_from_this());
}

// Place and look

void SceneNode::SetPosition(FloatVector2 newPosition) {
    position = newPosition;
    OnMoved();
}

void SceneNode::SetSize(FloatVector2 newSize) {
    size = newSize;
    OnResized();
}

void SceneNode::SetPositionAndSize(const FloatRect& area) {
    SetPosition({area.x, area.y});
    SetSize({area.width, area.height});
}

void SceneNode::SetVisible(bool on) {
    visible = on;
    OnVisibilityChanged();
}

// A frame

void SceneNode::Update(Force force) {
    if (destroyed) return;
    // Comes before all the checks for visibility, so the key history moves on for a hidden node
    // too.
    if (nodeKeys) nodeKeys->AdvanceFrame();
    const Turn turn(*this);
    OnBeforeUpdate();
    if (updateCallback) updateCallback(*this);
    if (destroyed) return;
    // The hook and the callback above have run by now even for a node that is hidden or not
    // interactive; only `OnUpdate` and the children are left out.
    if (force == Force::No && (!interactive || !visible || drawCount == 0)) return;
    {
        // The focus ends with this block, before the children are updated.
        const KeyFocus focus(nodeKeys.get());
        OnUpdate();
    }
    const Nodes nodes = children;  // updates may add and remove some
    for (const Ref<SceneNode>& child : nodes)
        if (child->mode != NodeMode::Shared) child->Update();
}

bool SceneNode::IsInteractiveWhileDrawn() {
    if (mode == NodeMode::Shared) return interactive;
    const SceneNode* const parent = GetParent();
    // A child takes its parent's flag, not its own. As `Draw` replaces that flag while it draws, a
    // node directly on a covered screen passes false down to all that is drawn below it.
    return parent ? parent->interactive : interactive && IsOnTopScreen();
}

void SceneNode::Draw(Graphics2D& g) {
    const Turn turn(*this);
    const DrawingGuard origin = relativeToOrigin ? DrawingGuard() : g.PushOrigin(0, 0);
    const DrawingGuard style = g.PushTextStyle(TextStyle());
    OnDrawBackground(g);
    if (drawCallback) drawCallback(*this, g);

    const ScopedValue asDrawn(interactive, IsInteractiveWhileDrawn());
    const DrawingGuard blend = alpha < 255 ? g.PushOpacity(std::max(alpha, 0)) : DrawingGuard();
    DrawAt(g, {position.x, position.y, size.x, size.y});
}

void SceneNode::DrawAt(Graphics2D& g, const FloatRect& area) {
    if (!visible) return;
    SetPositionAndSize(area);
    // Counted before the update, which would skip a node with a count of 0. The layer is rendered
    // right after it, so that the first draw already has a picture.
    if (++drawCount == 1) {
        Update();
        if (layer) layer->RenderNow();
    }
    // A fully transparent node has still been placed, counted and updated by now; just its drawing
    // is left out.
    if (destroyed || alpha <= 0) return;
    {
        const RegionStop stop(InputLayer::GetDrawingView(), !interactive);
        OnDraw(g, area);
    }
    DrawNodes(g, NodeMode::Drawn);
}

// Input

void SceneNode::TakeKeys(bool on) {
    // Asking for the same again keeps the history that is there.
    if (on != (nodeKeys != nullptr)) nodeKeys = on ? std::make_unique<KeyHistory>(name) : nullptr;
}

std::optional<int32_t> SceneNode::HandlePointer(int32_t x, int32_t y) {
    return interactive ? OnPointer(x, y) : std::nullopt;
}

void SceneNode::Command(int32_t command, int32_t value) {
    if (interactive) OnCommand(command, value);
}

SceneNode::LayoutHint SceneNode::GetLayoutHint() {
    // Fractions are cut off, so a width of 10.9 becomes 10. Only an interactive node may then
    // change the hint.
    LayoutHint hint = {TruncateToInt(size.x), TruncateToInt(size.y)};
    if (interactive) OnMeasure(hint);
    return hint;
}

// Its layer

void SceneNode::SetLayerSettings(const NodeLayerSettings& settings) {
    // The same settings again leave the layer and its picture alone.
    if (std::exchange(layerSettings, settings) != settings) ApplyLayerSettings();
}

void SceneNode::ApplyLayerSettings() {
    if (layer) std::exchange(layer, nullptr)->Release();
    // Settings made before the node is attached wait here; `Attach` calls this again.
    if (!layerSettings.enabled || attachments == 0) return;

    // The layer holds the node weakly and so doesn't keep it alive. Once the node is gone, it
    // draws nothing and its size is 0 by 0.
    const auto draw = [weak = weak_from_this()](Graphics2D& g, RenderLayer& target) {
        const Ref<SceneNode> node = weak.lock();
        return node && node->RenderIntoLayer(g, target);
    };
    const auto getSize = [weak = weak_from_this()] {
        const Ref<SceneNode> node = weak.lock();
        return node ? LayerSize{TruncateToInt(node->size.x), TruncateToInt(node->size.y)} : LayerSize{0, 0};
    };
    layer = RenderLayer::Create(draw, nullptr, getSize, layerSettings.order, layerSettings.scale);
}

bool SceneNode::RenderIntoLayer(Graphics2D& g, RenderLayer& target) {
    const bool isShown = GetScreen() && drawCount > 0 && layerEnabled;
    const bool isDue = isShown && (layerDirty || target.IsDirty() || IsOnTopScreen());
    // The forced draw is used up in any case, and it happens even if the node is not shown.
    if (!std::exchange(layerForceDraw, false) && !isDue) return false;

    g.ClearTarget(layerClearColor);
    // Cleared before the hook runs, so a hook that marks the layer dirty again gets another
    // drawing next time.
    if (std::exchange(layerDirty, false)) target.RedrawSubLayers();
    OnRenderLayer(g, target);
    return true;
}

bool SceneNode::IsLayerBlurred() const {
    return layer && layer->IsBlurOn();
}

void SceneNode::SetLayerBlurred(bool on) {
    if (!layer) return;
    if (!on && layer->IsBlurOn()) layerForceDraw = true;  // the sharp picture is gone
    layer->SetBlur(on);
}

}  // namespace vorel
