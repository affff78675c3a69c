#pragma once

#include <cstdint>
#include <memory>
#include <typeinfo>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class Graphics2D;
class LibraryScreen;
class SceneNode;

enum class NodeMode {
    Drawn,       // updated and drawn by its holder
    Shared,      // belongs to a screen; drawn over all screens, and found from each
    UpdatedOnly  // by its holder
};

/// What owns scene nodes: a screen, or another node. Main thread only.
class NodeHolder {
public:
    using Nodes = std::vector<Ref<SceneNode>>;

    NodeHolder() = default;
    virtual ~NodeHolder();
    NodeHolder(const NodeHolder&) = delete;
    NodeHolder& operator=(const NodeHolder&) = delete;

    const Nodes& GetChildren() const { return children; }

    // Nodes of a class, and with that name unless it is null. A screen looks at its own, then at the shared
    // ones of the other screens.

    /// The screen that its nodes belong to; null: none yet.
    virtual LibraryScreen* GetScreen() = 0;

    // Nothing asks for these now

    /// Takes the node from whoever had it. By its `key` a screen chooses what it draws.
    template <typename Node>
    Ref<Node> AddChild(const Ref<Node>& node, NodeMode mode = NodeMode::Drawn, int32_t key = 0) {
        Adopt(node, mode, key);
        return node;
    }
    template <typename Node>
    Ref<Node> AddChildWithDefaults(const Ref<Node>& node) {
        return AddChild(node, node->defaultMode, node->defaultKey);
    }
    /// Detaches it, which ends it unless somebody else has attached it too.
    static void RemoveChild(SceneNode& node);

    // Nodes of a class, and with that name unless it is null
    enum class Match { WithSubclasses, ExactClass };
    template <typename Node = SceneNode>
    std::vector<Ref<Node>> FindAllChildren(const Text& name = nullptr,
                                           Match match = Match::WithSubclasses) const {
        std::vector<Ref<Node>> all;
        for (const Ref<SceneNode>& child : GetReachableNodes()) {
            const Ref<Node> node = std::dynamic_pointer_cast<Node>(child);
            if (!node || (!name.IsNull() && node->GetName() != name)) continue;
            if (match == Match::WithSubclasses || typeid(*node) == typeid(Node)) all.push_back(node);
        }
        return all;
    }
    /// The first of them; null: none.
    template <typename Node = SceneNode>
    Ref<Node> FindChild(const Text& name = nullptr, Match match = Match::WithSubclasses) const {
        const std::vector<Ref<Node>> all = FindAllChildren<Node>(name, match);
        return all.empty() ? nullptr : all.front();
    }

protected:
    virtual Nodes GetReachableNodes() const { return children; }  // to whoever looks for one
    /// Draws the nodes of this mode whose keys lie in the range, both ends included.
    void DrawNodes(Graphics2D& g, NodeMode mode, int32_t low = INT32_MIN, int32_t high = INT32_MAX) const;

private:
    friend class SceneNode;

    void Adopt(Ref<SceneNode> node, NodeMode mode, int32_t key);

    Nodes children;  // in the order in which they are drawn
};

}  // namespace vorel
