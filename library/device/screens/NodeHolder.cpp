#include "library/device/screens/NodeHolder.h"

#include <algorithm>

#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/SceneNode.h"

namespace vorel {

// The nodes hear nothing of it: their hooks would reach into a holder that is half gone.
NodeHolder::~NodeHolder() {
    for (const Ref<SceneNode>& child : children) {
        child->holder = nullptr;
        if (child->attachments > 0) --child->attachments;
    }
}

void NodeHolder::Adopt(Ref<SceneNode> node, NodeMode mode, int32_t key) {
    LibraryScreen* const screen = GetScreen();
    const bool wasHeld = node->holder != nullptr;
    node->LeaveHolder();
    node->holder = mode == NodeMode::Shared && screen ? screen : this;
    node->mode = mode;
    node->key = key;
    node->holder->children.push_back(node);
    if (!wasHeld) node->Attach();
}

void NodeHolder::RemoveChild(SceneNode& node) {
    node.Detach();
}

void NodeHolder::DrawNodes(Graphics2D& g, NodeMode mode, int32_t low, int32_t high) const {
    const auto isChosen = [&](const Ref<SceneNode>& child) {
        return child->holder == this && child->mode == mode && low <= child->key && child->key <= high;
    };
    if (std::ranges::none_of(children, isChosen)) return;

    const Nodes nodes = children;  // their hooks may add and remove some
    for (const Ref<SceneNode>& child : nodes)
        if (isChosen(child)) child->Draw(g);
}

}  // namespace vorel
