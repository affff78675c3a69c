#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/drawing/AtlasSpace.h"
#include "engine/pictures/Texture.h"

namespace engine {

struct Silhouette;

/// The graphics card's copy of a picture, or of a part of it. It is freed at the start of a frame, when only
/// the renderer still holds it.
struct CardPicture {
    Size GetSize() const { return {area.Width(), area.Height()}; }

    Box area;  // of the picture
    Wrap wrap;
    AtlasSpace::Place place = {};  // with the gutter around it; of no meaning for a texture of its own
    int left = 0, top = 0;         // where in the texture the whole picture would begin
    unsigned texture = 0;          // 0: on the atlas
    unsigned framebuffer = 0;      // of a target
    uint64_t lastBatch = 0;        // that draws with it
    uint64_t lastFrame = 0;        // likewise
    bool isLost = false;           // the renderer is gone, or needed the room
};

/// Two channels of a colour, each up to 255.
constexpr uint8_t MultiplyChannels(int value, int by) {
    return static_cast<uint8_t>((value * by + 127) / 255);
}

/// The pictures that a `GlRenderer` has on the graphics card. Those up to the size of a page share the atlas;
/// of a sheet of many frames only those lie there that are drawn.
/// There a gutter repeats their outermost texels, so that filtering at their edges reads no neighbours.
class GlPictures {
public:
    /// `beforeWriting` is told of a picture whose pixels are about to change.
    explicit GlPictures(std::function<void(const CardPicture&)> beforeWriting);
    ~GlPictures();
    GlPictures(const GlPictures&) = delete;
    GlPictures& operator=(const GlPictures&) = delete;

    std::shared_ptr<CardPicture> MakeOnAtlas(const Box& area);
    std::shared_ptr<CardPicture> MakeAlone(const Box& area, Wrap wrap);
    /// `read(x, y, texel)` gives each texel of the area: blue, green, red and alpha, which is multiplied in.
    template <typename ReadTexel>
    void Write(const CardPicture& picture, const Box& area, const ReadTexel& read);
    /// Brings the card's copy up to date. Null: the picture has no pixels.
    CardPicture* Prepare(Texture& texture);
    /// Brings up to date what is visible in a part of the picture; there must be something.
    CardPicture* Prepare(const Texture& texture, Silhouette& part);
    /// Pictures that weren't marked for long lose their place when the atlas is full.
    void MarkUsed(CardPicture& picture) const { picture.lastFrame = frame; }
    /// Null: it was never prepared.
    static const CardPicture* FindCopy(const Texture& texture) { return texture.copy.get(); }

    /// From then on, large pictures that find no room get textures of their own: to enlarge the atlas would
    /// hold up play.
    void ReserveAtlas(int pages);
    /// At the start of a frame: frees the pictures that nobody else holds.
    void FreeUnused();

    /// To the active unit; 0: the atlas.
    void Bind(unsigned texture) const;
    Size GetAtlasSize() const;
    int GetLargestSide() const { return largestSide; }

private:
    static constexpr int BytesPerTexel = 4;

    static Box AddGutter(const CardPicture& picture, const Box& area);
    template <typename ReadTexel>
    void WriteBand(const CardPicture& picture, const Box& area, const ReadTexel& read);
    std::shared_ptr<CardPicture> Make(const Box& area, Wrap wrap);
    void WritePixels(const CardPicture& picture, const Box& area, const Texture& texture);
    int CountMostPages() const;
    std::optional<AtlasSpace::Place> TakePlace(Size size);
    void MakeRoom(uint64_t unusedFrames);
    void Enlarge(int pages);
    void Free(CardPicture& picture);
    void Upload(const CardPicture& picture, const Box& area);

    const std::function<void(const CardPicture&)> beforeWriting;
    AtlasSpace space;
    std::vector<std::shared_ptr<CardPicture>> pictures;
    std::vector<uint8_t> texels;  // on their way to the graphics card
    unsigned atlas = 0, copyBuffer = 0;
    int atlasPages = 0, largestSide = 0;
    bool isReserved = false;
    uint64_t frame = 0;
};

template <typename ReadTexel>
void GlPictures::Write(const CardPicture& picture, const Box& area, const ReadTexel& read) {
    constexpr int RowsAtOnce = 64;  // else `texels` would keep the room of the largest picture
    for (int top = area.top; top < area.bottom; top += RowsAtOnce)
        WriteBand(picture, {area.left, top, area.right, std::min(top + RowsAtOnce, area.bottom)}, read);
}

template <typename ReadTexel>
void GlPictures::WriteBand(const CardPicture& picture, const Box& area, const ReadTexel& read) {
    const Box whole = AddGutter(picture, area);
    const size_t rowBytes = size_t(whole.Width()) * BytesPerTexel;
    texels.resize(rowBytes * whole.Height());
    const auto find = [&](int x, int y) {
        return &texels[(y - whole.top) * rowBytes + size_t(x - whole.left) * BytesPerTexel];
    };
    for (int y = area.top; y < area.bottom; ++y) {
        uint8_t* texel = find(area.left, y);
        if (whole.left < area.left) read(area.left, y, texel - BytesPerTexel);
        for (int x = area.left; x < area.right; ++x, texel += BytesPerTexel) read(x, y, texel);
        if (whole.right > area.right) read(area.right - 1, y, texel);
    }
    if (whole.top < area.top) std::copy_n(find(whole.left, area.top), rowBytes, texels.begin());
    if (whole.bottom > area.bottom)
        std::copy_n(find(whole.left, area.bottom - 1), rowBytes, texels.end() - rowBytes);
    Upload(picture, whole);
}

}  // namespace engine
