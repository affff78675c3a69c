#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "library/graphics/images/TextureAtlasPage.h"

namespace vorel {

/// The pages on which small images lie together, so that many of them can be drawn at once. What changes it
/// may be called on any thread, and waits for the main thread.
class TextureAtlas {
public:
    static TextureAtlas& Instance();

    static constexpr int32_t MaxPages = 1024, AllPages = -1;

    /// While it is off, no page is made and no image gets onto one.
    std::atomic<bool> enabled = true;

    // Pages, main thread only

    int32_t PageCount() const { return static_cast<int32_t>(pages.size()); }
    /// Null when the page was never made, or cleared. An `IndexError` past the last one.
    TextureAtlasPage* GetPage(int32_t index) const;

    /// An empty page; a former one gives its images their pixels back.
    void CreatePage(int32_t index, int32_t width, int32_t height, Filter filter = Filter::Linear);
    /// A page that was made for another size is replaced. Below 1, any will do.
    void EnsurePage(int32_t index, int32_t size);
    void Clear();

    /// Makes the page if it isn't there. What goes wrong is logged, and not possible.
    ImageTexture::Placement AddImage(int32_t index, ImageTexture& image);
    // Off its page, if it is on one
    void TakeOutImage(ImageTexture& image);  // with its pixels
    void RemoveImage(ImageTexture& image);   // without

    /// Puts the images on the pages from `first` on, filling one after the other. Images that find no room
    /// keep textures of their own. With an index, the first page begins anew with its places.
    void AddImages(int32_t first, int32_t count, int32_t size, std::vector<Ref<ImageTexture>> images,
                   const Text& index = nullptr);

    bool HasPrebuiltPages() const;  // main thread only
    /// See `TextureAtlasPage::FindPrebuiltImage`.
    Ref<ImageTexture> FindPrebuiltImage(const Text& name, const Bytes& encoded);

    // Nothing asks for these now

    void ClearPage(int32_t index);
    void RepackPages(int32_t index);  // or `AllPages`
    void SetPrebuiltPage(int32_t index, const Ref<ImageTexture>& image, const Text& indexText,
                         std::span<const Text> excluded = {});

    // Write the files of pages that have images into a folder of the user's files
    void ExportPage(int32_t index);
    void ExportAll() { ExportPage(AllPages); }

private:
    /// The page of that number or all pages; without those that don't exist.
    std::vector<TextureAtlasPage*> SelectPages(int32_t index) const;

    std::vector<std::unique_ptr<TextureAtlasPage>> pages;
};

}  // namespace vorel
