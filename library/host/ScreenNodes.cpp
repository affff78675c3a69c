/*
 * Gives a screen its nodes: it holds them, picks the one that gets the keys, searches them, and
 * updates and draws them by mode. Shared nodes are the exception throughout: they compete for keys
 * when the screen isn't on top, are found from other screens, are skipped by `UpdateChildren`, and
 * are drawn by a call of their own.
 */
#include <algorithm>
#include <limits>

#include "library/host/LibraryScreen.h"
#include "library/host/SceneNode.h"
#include "library/host/ScreenStack.h"

namespace vorel {

using Mode = SceneNode::Mode;

void LibraryScreen::Adopt(const Ref<SceneNode>& node, SceneNode::Mode mode, int32_t key) {
    // Sets `screen` and not `parent`; this is where `GetScreen` ends when it climbs from a nested
    // node.
    node->screen = this;
    node->mode = mode;
    node->key = key;
    children.push_back(node);
}

void LibraryScreen::RemoveChild(const SceneNode& node) {
    std::erase_if(children, [&](const Ref<SceneNode>& child) {
        if (child.get() != &node) return false;
        // Whoever still holds the node must not reach this screen through it.
        child->screen = nullptr;
        return true;
    });
}

LibraryScreen::KeyTaker LibraryScreen::FindKeyTaker(bool isOnTop) {
    constexpr int32_t SharedFirst = 1000;
    KeyTaker taker;
    for (const Ref<SceneNode>& child : children) {
        const bool isShared = child->mode == Mode::Shared;
        if (!child->nodeKeys || !child->visible || !child->interactive || !(isOnTop || isShared)) continue;
        // A shared node with key 5 gets 1005 and beats a drawn one with key 900. Keys of unshared
        // nodes must stay below 1000 for shared ones to come first for certain.
        const int32_t order = child->key + (isShared ? SharedFirst : 0);
        // The first candidate is taken whatever its key, even a negative one. Between equals the
        // later child wins, which is also the one drawn later.
        if (!taker.history || order >= taker.order) taker = {child->nodeKeys.get(), order};
    }
    return taker;
}

// This screen's nodes come first, in whatever mode, then the shared ones of the other screens in
// stack order. The search ends at `most` finds; 0 finds nothing.
std::vector<Ref<SceneNode>> LibraryScreen::FindNodes(const NodeTest& matches, size_t most) const {
    std::vector<Ref<SceneNode>> found;
    const auto search = [&](const LibraryScreen& screen) {
        for (const Ref<SceneNode>& child : screen.children) {
            if (found.size() == most) return;
            if ((&screen == this || child->mode == Mode::Shared) && matches(*child)) found.push_back(child);
        }
    };
    search(*this);
    const ScreenStack* stack = ScreenStack::GetInstance();
    for (int32_t i = 0; stack && i < stack->GetCount(); ++i)
        if (stack->GetAt(i).get() != this) search(*stack->GetAt(i));
    return found;
}

void LibraryScreen::UpdateChildren() {
    const std::vector<Ref<SceneNode>> nodes = children;  // updates may add and remove some
    // Last to first, the reverse of the drawing order.
    for (size_t i = nodes.size(); i-- > 0;)
        if (nodes[i]->mode != Mode::Shared) nodes[i]->Update();
}

void LibraryScreen::DrawChildren(Graphics2D& g) const {
    DrawChildrenInKeyRange(g, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max());
}
void LibraryScreen::DrawChildrenInKeyRange(Graphics2D& g, int32_t low, int32_t high) const {
    DrawNodes(g, Mode::Drawn, low, high);
}
void LibraryScreen::DrawSharedChildren(Graphics2D& g) const {
    DrawNodes(g, Mode::Shared, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max());
}

// Both bounds are included. The key only selects: nodes are drawn in the order they were added,
// not sorted by key.
void LibraryScreen::DrawNodes(Graphics2D& g, SceneNode::Mode mode, int32_t low, int32_t high) const {
    for (size_t i = 0; i < children.size(); ++i) {
        // The copy keeps the node alive if its drawing removes it from the list.
        const Ref<SceneNode> child = children[i];
        if (child->mode == mode && low <= child->key && child->key <= high) child->Draw(g);
    }
}

}  // namespace vorel
