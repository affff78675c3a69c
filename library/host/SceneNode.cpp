/*
 * Updates and draws a tree of nodes, parents before children. While a node's hooks run, `Turn`
 * makes it the current one and `KeyFocus` lends it the device's keys; both put back what was there
 * before, so they nest. Updating depends on drawing: a node's steps begin with its first `Draw`,
 * which calls `Update` itself.
 */
#include "library/host/SceneNode.h"

#include <utility>

#include "library/device/DeviceCanvas.h"
#include "library/device/InputLayer.h"
#include "library/device/KeyHistory.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/LibraryScreen.h"
#include "library/host/ScreenStack.h"

namespace vorel {

/// As long as it lives, the node is the current one.
class SceneNode::Turn {
public:
    explicit Turn(SceneNode& node) : outer(std::exchange(current, &node)) {}
    ~Turn() { current = outer; }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    SceneNode* const outer;
};

namespace {

/// As long as it lives, the device answers questions about keys from this history. Null: as before.
class KeyFocus {
public:
    // Without keys `device` stays null, so the destructor leaves the focus alone as well.
    explicit KeyFocus(KeyHistory* keys) : device(keys ? DeviceCanvas::GetInstance() : nullptr) {
        if (device) outer = device->SetFocusedKeyHistory(keys);
    }
    ~KeyFocus() {
        if (device) device->SetFocusedKeyHistory(outer);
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
    // Others may still hold a child, whose pointer to this node would then dangle.
    for (const Ref<SceneNode>& child : children) child->parent = nullptr;
}

void SceneNode::Adopt(const Ref<SceneNode>& node, Mode newMode, int32_t newKey) {
    LibraryScreen* const owner = GetScreen();
    // Without a screen to go to, a shared node stays here as a child: it is updated, but `Draw`
    // passes over it.
    if (newMode == Mode::Shared && owner) {
        owner->AddChild(node, newMode, newKey);
        return;
    }
    node->parent = this;
    node->mode = newMode;
    node->key = newKey;
    children.push_back(node);
}

void SceneNode::RemoveChild(const SceneNode& node) {
    std::erase_if(children, [&](const Ref<SceneNode>& child) {
        if (child.get() != &node) return false;
        child->parent = nullptr;
        return true;
    });
}

void SceneNode::TakeKeys(bool on) {
    // Repeating the same setting keeps the history and the keys in it.
    if (on != (nodeKeys != nullptr)) nodeKeys = on ? std::make_unique<KeyHistory>() : nullptr;
}

void SceneNode::Update() {
    // Comes before the checks below, so the history moves on even while the node is hidden or not
    // interactive.
    if (nodeKeys) nodeKeys->AdvanceFrame();
    const Turn turn(*this);
    OnBeforeUpdate();
    // Stops the children too, not just this node's own step.
    if (!interactive || !visible || !wasDrawn) return;
    {
        const KeyFocus focus(nodeKeys.get());
        OnUpdate();
    }
    const std::vector<Ref<SceneNode>> nodes = children;  // updates may add and remove some
    // The copy also keeps removed nodes alive, and one removed during this loop still gets its
    // update.
    for (const Ref<SceneNode>& child : nodes) child->Update();
}

bool SceneNode::TakesTouches() const {
    if (!interactive) return false;
    // Children and shared nodes aren't bound to the top screen; a node held directly by a screen
    // is.
    if (parent || mode == Mode::Shared) return true;
    const ScreenStack* stack = ScreenStack::GetInstance();
    return !stack || stack->GetTop().get() == screen;
}

void SceneNode::Draw(Graphics2D& g) {
    if (!visible) return;
    // `wasDrawn` must be true before `Update` runs, or that would return before `OnUpdate`. So an
    // interactive node has made one step before its first `OnDraw`.
    if (!std::exchange(wasDrawn, true)) Update();
    // Checked after the lines above, so that a fully transparent node still counts as drawn and
    // goes on being updated.
    if (alpha <= 0) return;

    const Turn turn(*this);
    const DrawingGuard style = g.PushTextStyle(TextStyle());
    const DrawingGuard blend = alpha < 255 ? g.PushOpacity(alpha) : DrawingGuard();
    const RegionStop stop(InputLayer::GetDrawingView(), !TakesTouches());
    OnDraw(g);
    // By index and with a copied `Ref`, since drawing may change the list, which would invalidate
    // iterators and could destroy the child.
    for (size_t i = 0; i < children.size(); ++i) {
        const Ref<SceneNode> child = children[i];
        if (child->mode == Mode::Drawn) child->Draw(g);
    }
}

}  // namespace vorel
