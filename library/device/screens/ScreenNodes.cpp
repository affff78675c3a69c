/*
 * Picks which of a screen's nodes gets the keys, gathers the nodes within its reach and updates
 * its own. Shared nodes count beyond their own screen, so the update here leaves them out.
 */
#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/SceneNode.h"
#include "library/device/screens/ScreenStack.h"

namespace vorel {

LibraryScreen::KeyTaker LibraryScreen::FindKeyTaker(bool isOnTop) {
    constexpr int32_t SharedFirst = 1000;
    KeyTaker taker;
    for (const Ref<SceneNode>& child : GetChildren()) {
        const bool isShared = child->GetMode() == NodeMode::Shared;
        KeyHistory* const keys = child->GetNodeKeys();
        if (!keys || !child->IsVisible() || !child->interactive || !(isOnTop || isShared)) continue;
        // A shared node with key 5 gets 1005 and beats a plain one with 999. On a tie the later
        // child wins.
        const int32_t order = child->GetKey() + (isShared ? SharedFirst : 0);
        if (!taker.history || order >= taker.order) taker = {keys, order};
    }
    return taker;
}

NodeHolder::Nodes LibraryScreen::GetReachableNodes() const {
    Nodes nodes = GetChildren();
    const ScreenStack* stack = ScreenStack::GetInstance();
    for (int32_t i = 0; stack && i < stack->GetCount(); ++i) {
        const Ref<LibraryScreen> other = stack->GetAt(i);
        if (other.get() == this) continue;
        for (const Ref<SceneNode>& child : other->GetChildren())
            if (child->GetMode() == NodeMode::Shared) nodes.push_back(child);
    }
    return nodes;
}

void LibraryScreen::UpdateChildren() {
    const Nodes nodes = GetChildren();  // updates may add and remove some
    // The last child is updated first, and the copied list keeps removed ones alive until the loop
    // ends.
    for (size_t i = nodes.size(); i-- > 0;)
        if (nodes[i]->GetMode() != NodeMode::Shared) nodes[i]->Update();
}

}  // namespace vorel
