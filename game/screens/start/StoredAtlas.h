#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "game/context/packs/Sheet.h"
#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class ImageTexture;
}

namespace game {

/// A sheet, and how large an image of it may be to lie on the texture atlas.
struct AtlasGroup {
    static constexpr int32_t OffAtlas = -1;

    Sheet sheet;
    int32_t side = OffAtlas;  // pixels

    friend bool operator==(const AtlasGroup&, const AtlasGroup&) = default;
};

/// Where an image lay.
struct StoredAtlasRect {
    explicit StoredAtlasRect(const vorel::Text& line);
    bool MatchesImage(const vorel::ImageTexture& image) const;

    vorel::Text name;
    int32_t x, y, width, height;
};

struct StoredAtlasPage {
    /// Raises an error when the text is damaged.
    StoredAtlasPage(int32_t number, const vorel::Text& indexText);

    int32_t number;
    vorel::Text indexText;
    int32_t side;
    std::vector<StoredAtlasRect> rects;
};

/// The pages of the texture atlas as an earlier start left them, so that the images need not be packed again.
class StoredAtlas {
public:
    using Images = std::span<const vorel::Ref<vorel::ImageTexture>>;

    /// Describes the atlas as it is now. Main thread only.
    static vorel::Bytes SaveAtlasIndex(std::span<const AtlasGroup> groups);
    /// Nothing: the block is empty, damaged, or was made for other groups.
    static std::optional<StoredAtlas> LoadAtlasIndex(const vorel::Bytes& block,
                                                     std::span<const AtlasGroup> groups);

    /// Whether some page holds nothing but such images.
    bool HasStoredPageFor(Images images) const;
    int32_t FindStoredPageOf(const vorel::Text& name) const;  // -1: none
    /// Makes the pages of these numbers, empty, with their places in mind. Main thread only.
    void RestoreStoredPages(const std::set<int32_t>& numbers) const;

private:
    std::vector<StoredAtlasPage> pages;
};

}  // namespace game
