#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "engine/Renderer.h"
#include "library/foundation/Ref.h"

namespace vorel {

/// What primitives that wait in a batch have in common: the picture, its tint or grey, and the blending. It
/// doesn't keep the picture; one that has gone is not drawn.
class MaterialEntry {
public:
    explicit MaterialEntry(const engine::Paint& paint);

    /// Whether its picture has gone.
    bool IsReleased() const { return hasPicture && texture.expired() && target.expired(); }
    /// The picture is needed in this frame, be it drawn anew or only shown again.
    void KeepPicture() const;
    /// For the renderer; without source and clip. Not to be drawn once it is released.
    engine::Paint GetPaint() const;

    int32_t idleSteps = 0;  // since it was last asked for

private:
    Weak<engine::Texture> texture;
    Weak<engine::Target> target;
    engine::Colour tint;
    engine::Blend blend;
    bool isGrey;
    bool fadesOut;
    bool hasPicture;
};

/// Finds the material of a paint again, so that a batch of thousands of primitives holds only a few.
class MaterialCache {
public:
    const Ref<MaterialEntry>& Get(const engine::Paint& paint);
    /// Drops what was not asked for in the last 50 steps, and what lost its picture.
    void Tick();
    void Clear() { entries.clear(); }
    size_t Count() const { return entries.size(); }

private:
    struct Key {
        const void* picture;
        engine::Colour tint;
        engine::Blend blend;
        bool isGrey;
        bool fadesOut;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct KeyHash {
        size_t operator()(const Key& key) const;
    };

    std::unordered_map<Key, Ref<MaterialEntry>, KeyHash> entries;
};

}  // namespace vorel
