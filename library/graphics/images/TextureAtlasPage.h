#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {

class TextureAtlasPage;

/// An image's place on a page. Page and image share it.
struct AtlasEntry {
    TextureAtlasPage* page;  // null once the page is gone
    Weak<ImageTexture> image;
    int32_t x = -1, y = -1, width, height;
    bool placed = false;  // else the page had no room, and the image keeps a texture of its own
    bool hinted = false;  // at the place that the index told
};

/// A texture that many small images share. Main thread only.
class TextureAtlasPage {
public:
    static constexpr int32_t Side = 2048;

    /// The asked size is remembered, but every page is as large as the renderer's own.
    TextureAtlasPage(int32_t index, IntPair askedSize, Filter filter);
    /// Gives the images their pixels back.
    ~TextureAtlasPage();
    TextureAtlasPage(const TextureAtlasPage&) = delete;
    TextureAtlasPage& operator=(const TextureAtlasPage&) = delete;

    const Ref<ImageTexture>& GetImage() const { return pageImage; }
    const IntPair& GetAskedSize() const { return askedSize; }

    /// Not possible for images that need a texture of their own: larger ones, and those that repeat or are
    /// filtered in another way than the page. One that is here already stays as it is.
    ImageTexture::Placement Add(ImageTexture& image);
    /// Leaves the image without pixels, unless they never were here.
    void Remove(ImageTexture& image);
    /// Gives the image its pixels back first.
    void Detach(ImageTexture& image);
    void DetachAll() { RemoveAll(&TextureAtlasPage::Detach); }
    /// For images that are gone.
    static void Free(const Ref<AtlasEntry>& entry);
    /// Removes all images. The places that an index tells stay kept for them.
    void Reset();
    /// The highest first.
    static void SortForPacking(std::vector<Ref<ImageTexture>>& images);

    struct Usage {
        int64_t total = 0, used = 0, holes = 0;  // pixels
        int32_t count = 0, placed = 0;           // images
    };
    Usage GetUsage() const;

    // The index tells the next run where the images lay, so that they come to the same places

    Text BuildIndexLines() const;
    /// Begins an empty page with these places in mind. Images of the excluded names are forgotten, but not
    /// their places. A damaged index raises an error and changes nothing.
    void LoadIndex(const Text& text, std::span<const Text> excluded = {});

    bool IsPrebuilt() const { return prebuilt; }
    /// An image of the prebuilt picture, by its name and by the size of its encoded form; null when there is
    /// none.
    Ref<ImageTexture> FindPrebuiltImage(const Text& name, const Bytes& encoded);

    // Nothing asks for these now

    /// Cuts the image to so many pixels from its upper left corner first; 0: all of them.
    ImageTexture::Placement AddSized(ImageTexture& image, int32_t width, int32_t height);
    /// What comes from now on lies below everything so far, unless it fits into a hole.
    void LevelSkyline();
    /// Places all images anew, if anything has changed, so that what was removed leaves no holes.
    void Repack();

    // The index tells the next run where the images lay, so that they come to the same places

    /// Makes a finished picture the page. Its index tells which images lie on it.
    void SetPrebuilt(const Ref<ImageTexture>& image, const Text& index, std::span<const Text> excluded = {});
    enum class Crop { No, ToImages };
    std::vector<uint8_t> EncodePng(Crop crop) const;
    /// For developers: the page's picture, its index, and what didn't fit or lies here twice.
    void WritePageFiles(const Text& folder) const;

private:
    struct Position {
        int32_t x, y;
    };
    struct Hint {
        Position position;  // -1: there was no room
        int32_t width, height;
        AlphaClass alphaClass;
    };
    struct Index {
        std::unordered_map<Text, Hint> hints;  // by name and size
        std::vector<int32_t> skyline;
    };

    int32_t Width() const { return pageImage->GetWidth(); }
    int32_t Height() const { return pageImage->GetHeight(); }
    static Text HintKey(const Text& name, int32_t width, int32_t height);
    Index ReadIndex(const Text& text, std::span<const Text> excluded) const;

    void RemoveAll(void (TextureAtlasPage::*remove)(ImageTexture&));
    void FindPlace(AtlasEntry& entry, const Text& name);
    std::optional<Position> FindInSkyline(int32_t width, int32_t height) const;
    std::optional<Position> TakeHole(int32_t width, int32_t height, int64_t mostLeftOver);
    bool IsFree(const Position& position, int32_t width, int32_t height) const;
    void Cover(std::vector<int32_t>& columns, const Position& position, int32_t width, int32_t height) const;
    void Erase(const Ref<AtlasEntry>& entry);

    int32_t index;
    IntPair askedSize;
    Ref<ImageTexture> pageImage;
    std::vector<Ref<AtlasEntry>> entries;
    std::vector<int32_t> skyline;  // for each column, the row from which on it is free
    std::vector<IntRect> holes;    // left above the skyline by images that were removed
    Index loadedIndex;
    bool modified = false;  // since the images were last packed
    bool prebuilt = false;
};

}  // namespace vorel
