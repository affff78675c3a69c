#pragma once

#include <cstdint>
#include <utility>

#include "library/foundation/Text.h"

namespace vorel {

class Graphics2D;

/// An object that a screen owns, updates and draws besides what it draws itself.
class SceneNode {
public:
    enum class Mode {
        Drawn,       // updated and drawn by its screen
        Shared,      // drawn over all screens, and found from each
        UpdatedOnly  // by its screen
    };

    explicit SceneNode(Text name) : name(std::move(name)) {}
    virtual ~SceneNode() = default;
    SceneNode(const SceneNode&) = delete;
    SceneNode& operator=(const SceneNode&) = delete;

    const Text& GetName() const { return name; }
    Mode GetMode() const { return mode; }
    int32_t GetKey() const { return key; }

    void Update() { OnUpdate(); }
    void Draw(Graphics2D& g) { OnDraw(g); }

    /// The node whose hooks are running; null outside.
    static SceneNode* GetCurrent() { return current; }
    static void SetCurrent(SceneNode* node) { current = node; }

protected:
    virtual void OnUpdate() {}
    virtual void OnDraw(Graphics2D& /*g*/) {}

private:
    friend class LibraryScreen;

    const Text name;
    Mode mode = Mode::Drawn;
    int32_t key = 0;  // by which screens choose what they draw

    static inline SceneNode* current = nullptr;
};

}  // namespace vorel
