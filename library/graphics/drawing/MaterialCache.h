#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;

using engine::Shader;

/// A value that a shader knows by its name. An image that is null or has no pixels is white.
struct MaterialProperty {
    std::string name;
    std::variant<int32_t, float, FloatColor, engine::Material::Matrix, Ref<ImageTexture>> value;
};

/// What many primitives have in common: the picture, its tint or grey, the blending, and the shader if it
/// isn't the usual one. It doesn't keep the picture; one that has gone is not drawn.
class MaterialEntry {
public:
    MaterialEntry(const engine::Paint& paint, const ImageTexture* image, int32_t drawTag);

    /// Whether its picture has gone.
    bool IsReleased() const { return hasPicture && texture.expired() && target.expired(); }
    /// It is needed in this frame with its picture, be that drawn anew or only shown again.
    void Keep();
    /// For the renderer; without source and clip. Not to be drawn once it is released.
    engine::Paint GetPaint() const;
    /// Lets the paint draw its own picture in the manner of this entry.
    void ApplyTo(engine::Paint& paint) const;

    // For the developers' reports
    Text GetName() const;
    const Text imageName;  // null: none
    const int32_t drawTag;

    int32_t idleSteps = 0;  // since it was last needed

private:
    Weak<engine::Texture> texture;
    Weak<engine::Target> target;
    std::shared_ptr<const engine::Material> material;
    engine::Colour tint;
    engine::Blend blend;
    bool isGrey;
    bool fadesOut;
    bool hasPicture;
};

/// Finds the material of a paint again, so that batches of thousands of primitives hold only a few. An entry
/// that the cache has dropped still serves those who hold it. Main thread only.
class MaterialCache {
public:
    static MaterialCache& GetInstance();

    /// `image` is the one whose picture the paint shows.
    const Ref<MaterialEntry>& GetForDrawState(const engine::Paint& paint, const ImageTexture* image = nullptr,
                                              int32_t drawTag = 0);

    /// A step, every few frames: drops what was not needed in the last 50, and what lost its picture.
    void Tick();

    // Nothing asks for these now

    // The image may be null in both
    /// A material of one's own, for `Graphics2D::SetEffect`.
    Ref<MaterialEntry> GetForShader(const Shader& shader, const Ref<ImageTexture>& image,
                                    const std::vector<MaterialProperty>& properties);
    /// A material like the model, with another picture.
    Ref<MaterialEntry> GetForImage(const MaterialEntry& model, const Ref<ImageTexture>& image);

    void Clear();
    size_t Count() const { return entries.size(); }

private:
    struct Key {
        const void* picture;
        const engine::Material* material;
        int32_t drawTag;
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
    std::vector<std::shared_ptr<const engine::Material>> materials;  // that entries have, no two alike
};

}  // namespace vorel
