#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class Graphics2D;
class ImageTexture;
class ResourcePack;
}  // namespace vorel

namespace game {

/// Pieces of a few images that a view draws before any image pack is loaded.
class SpriteSheet {
public:
    struct Image {
        vorel::Text name;
        int32_t designWidth;  // in which its sprites are measured, however many pixels it has
    };
    struct Sprite {
        int32_t image;
        vorel::IntPair offset;  // of its corner from its origin
        vorel::IntRect source;
    };

    /// The table outlives it.
    explicit SpriteSheet(std::span<const Image> table) : table(table), images(table.size()) {}

    /// What is missing or damaged draws nothing.
    void Load(const vorel::ResourcePack& pack);
    const vorel::Ref<vorel::ImageTexture>& GetImage(const Sprite& sprite) const;
    vorel::IntRect GetSource(const Sprite& sprite) const;  // in the units of that image
    void Draw(vorel::Graphics2D& g, const Sprite& sprite, const vorel::FloatRect& target) const;

private:
    std::span<const Image> table;
    std::vector<vorel::Ref<vorel::ImageTexture>> images;
};

}  // namespace game
