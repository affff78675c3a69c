/*
 * Loads a table of named images from a pack and draws pieces of them. A sprite names its image by
 * the row in the table, and the loaded images keep the same order. Its source is measured in the
 * design width, and is scaled to the real image when drawn.
 */
#include "game/screens/views/SpriteSheet.h"

#include <cmath>

#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/storage/files/ResourcePack.h"

using vorel::ImageTexture;
using vorel::IntRect;
using vorel::Ref;

namespace game {

void SpriteSheet::Load(const vorel::ResourcePack& pack) {
    for (size_t i = 0; i < table.size(); ++i) {
        // Guarded one by one, so an image that fails leaves its own entry empty and the others
        // still load.
        vorel::RunAndLogErrors([&] {
            const vorel::Bytes bytes = pack.ReadBytes(table[i].name);
            if (!bytes.IsNull()) images[i] = ImageTexture::LoadFromBytes(bytes);
        });
    }
}

const Ref<ImageTexture>& SpriteSheet::GetImage(const Sprite& sprite) const {
    return images.at(static_cast<size_t>(sprite.image));
}

IntRect SpriteSheet::GetSource(const Sprite& sprite) const {
    const Ref<ImageTexture>& image = GetImage(sprite);
    if (!image) return sprite.source;
    // An image designed 256 wide and loaded 512 wide gives 2, so a source x of 10 becomes 20. The
    // width sets the ratio for heights too.
    const float ratio = static_cast<float>(image->GetDisplayWidth()) /
                        static_cast<float>(table[static_cast<size_t>(sprite.image)].designWidth);
    const auto scaled = [ratio](int32_t length) {
        return static_cast<int32_t>(std::lround(static_cast<float>(length) * ratio));
    };
    const IntRect& source = sprite.source;
    return {scaled(source.x), scaled(source.y), scaled(source.width), scaled(source.height)};
}

void SpriteSheet::Draw(vorel::Graphics2D& g, const Sprite& sprite, const vorel::FloatRect& target) const {
    g.DrawRegionScaled(GetImage(sprite), target, GetSource(sprite));
}

}  // namespace game
