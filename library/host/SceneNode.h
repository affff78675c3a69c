#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"

namespace vorel {

class Graphics2D;
class KeyHistory;
class LibraryScreen;

/// An object that a screen owns, updates and draws besides what it draws itself. It can own others in turn.
/// Main thread only.
class SceneNode {
public:
    enum class Mode {
        Drawn,       // updated and drawn by its owner
        Shared,      // drawn over all screens, and found from each
        UpdatedOnly  // by its owner
    };

    explicit SceneNode(Text name);
    virtual ~SceneNode();
    SceneNode(const SceneNode&) = delete;
    SceneNode& operator=(const SceneNode&) = delete;

    const Text& GetName() const { return name; }
    Mode GetMode() const { return mode; }
    int32_t GetKey() const { return key; }
    SceneNode* GetParent() const { return parent; }
    /// The one that owns it, be it through its parents; null: none.
    LibraryScreen* GetScreen() const { return parent ? parent->GetScreen() : screen; }

    /// Children are updated after their parent and drawn over it. A shared one goes to the screen.
    template <typename Node>
    Ref<Node> AddChild(const Ref<Node>& node, Mode newMode = Mode::Drawn, int32_t newKey = 0) {
        Adopt(node, newMode, newKey);
        return node;
    }
    void RemoveChild(const SceneNode& node);

    bool visible = true;
    int32_t alpha = 255;       // at 0 it isn't drawn, but goes on
    bool interactive = false;  // has steps, keys and touch regions

    /// Has keys of its own, which it gets while it is the node with the highest key on the screen on top. A
    /// shared one comes before all others.
    void TakeKeys(bool on);
    KeyHistory* GetNodeKeys() const { return nodeKeys.get(); }  // null: it takes none

    void Update();
    void Draw(Graphics2D& g);

    /// The node whose hooks are running; null outside.
    static SceneNode* GetCurrent() { return current; }

protected:
    virtual void OnBeforeUpdate() {}  // in each update
    /// The step of an interactive node that can be seen and has been drawn. The device's keys are its own.
    virtual void OnUpdate() {}
    virtual void OnDraw(Graphics2D& /*g*/) {}

private:
    friend class LibraryScreen;
    class Turn;

    void Adopt(const Ref<SceneNode>& node, Mode newMode, int32_t newKey);
    bool TakesTouches() const;

    const Text name;
    Mode mode = Mode::Drawn;
    int32_t key = 0;  // by which screens choose what they draw
    LibraryScreen* screen = nullptr;
    SceneNode* parent = nullptr;
    std::vector<Ref<SceneNode>> children;
    std::unique_ptr<KeyHistory> nodeKeys;
    bool wasDrawn = false;

    static inline SceneNode* current = nullptr;
};

}  // namespace vorel
