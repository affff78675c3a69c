#pragma once

namespace vorel {

/// An object that a screen draws besides what it draws itself.
class SceneNode {
public:
    /// The node whose hooks are running; null outside.
    static SceneNode* GetCurrent() { return current; }
    static void SetCurrent(SceneNode* node) { current = node; }

private:
    static inline SceneNode* current = nullptr;
};

}  // namespace vorel
