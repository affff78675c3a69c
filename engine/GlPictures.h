#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/AtlasSpace.h"
#include "engine/Texture.h"

namespace engine {

/// The graphics card's copy of a picture. It is freed at the start of a frame, when only the renderer still
/// holds it.
struct CardPicture {
    Size size;
    Wrap wrap;
    AtlasSpace::Place place = {};  // of no meaning for a texture of its own
    unsigned texture = 0;          // 0: on the atlas
    unsigned framebuffer = 0;      // of a target
    uint64_t lastBatch = 0;        // that draws with it
    bool isLost = false;           // the renderer is gone
};

/// Two channels of a colour, each up to 255.
constexpr uint8_t MultiplyChannels(int value, int by) {
    return static_cast<uint8_t>((value * by + 127) / 255);
}

/// The pictures that a `GlRenderer` has on the graphics card. Those up to the size of a page share the atlas.
class GlPictures {
public:
    /// `beforeWriting` is told of a picture whose pixels are about to change.
    explicit GlPictures(std::function<void(const CardPicture&)> beforeWriting);
    ~GlPictures();
    GlPictures(const GlPictures&) = delete;
    GlPictures& operator=(const GlPictures&) = delete;

    std::shared_ptr<CardPicture> MakeOnAtlas(Size size);
    std::shared_ptr<CardPicture> MakeAlone(Size size, Wrap wrap);
    /// The pixels have their opacity multiplied in.
    void Write(const CardPicture& picture, const Box& area, std::span<const uint8_t> pixels);
    /// Brings the card's copy up to date. Null: the picture has no pixels.
    CardPicture* Prepare(Texture& texture);
    /// Null: it was never prepared.
    static const CardPicture* FindCopy(const Texture& texture) { return texture.copy.get(); }

    void ReserveAtlas(int pages);
    /// Those that nobody else holds.
    void FreeUnused();

    /// To the active unit; 0: the atlas.
    void Bind(unsigned texture) const;
    int GetLargestSide() const { return largestSide; }

private:
    const std::function<void(const CardPicture&)> beforeWriting;
    AtlasSpace space;
    std::vector<std::shared_ptr<CardPicture>> pictures;
    std::vector<uint8_t> multiplied;  // pixels on their way to the graphics card
    unsigned atlas = 0, copyBuffer = 0;
    int atlasPages = 0, largestSide = 0;
};

}  // namespace engine
