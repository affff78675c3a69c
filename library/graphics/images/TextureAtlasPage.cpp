/*
 * Packs images into the one texture of a page and gives their pixels back. `Add` finds a place,
 * copies the pixels there and lets go of the image's own texture; `Detach` copies them out again,
 * and `Remove` drops them. An `AtlasEntry` ties image and page together. Free room is known in two
 * ways: `skyline` holds for each column the first row below what was placed, and `holes` lists
 * places given up since. A place from a loaded index is tried before both.
 */
#include "library/graphics/images/TextureAtlasPage.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <utility>

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/images/TexturePixels.h"

namespace vorel {
namespace {

constexpr int32_t Gap = 1;       // pixels between images
// In a hole of 20 x 10, an image of 18 x 9 leaves 2 x 1 = 2 pixels, which is close enough; one of
// 15 x 8 leaves 5 x 2 = 10, which isn't.
constexpr int64_t CloseFit = 4;  // pixels in the corner that a hole may leave over
constexpr int64_t AnyFit = std::numeric_limits<int64_t>::max();

bool Overlap(const IntRect& a, const IntRect& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Bottom() && b.y < a.Bottom();
}

}  // namespace

TextureAtlasPage::TextureAtlasPage(int32_t index, IntPair askedSize, Filter filter)
    : index(index),
      askedSize(askedSize),
      pageImage(ImageTexture::Create(Side, Side, {.filter = filter})),
      skyline(Side) {
    pageImage->SetName(u"atlas page " + BoxedInt::ToText(index));
}

TextureAtlasPage::~TextureAtlasPage() {
    DetachAll();
}

// Images

ImageTexture::Placement TextureAtlasPage::Add(ImageTexture& image) {
    using enum ImageTexture::Placement;
    // Hinted but not placed means that the index gives the image no place. That is done too, so
    // the caller doesn't try the next page.
    const auto answer = [](const AtlasEntry& entry) {
        return entry.placed || entry.hinted ? Done : PageFull;
    };
    if (image.atlasEntry && image.atlasEntry->page == this) return answer(*image.atlasEntry);
    // Comes before the texture is looked at: an image with a place on a page has none, and
    // `Detach` gives it back.
    if (image.atlasEntry) image.atlasEntry->page->Detach(image);

    const engine::Texture* texture = image.texture.get();
    if (!texture || texture->filter != pageImage->texture->filter || texture->wrap != engine::Wrap::Clamp ||
        image.GetWidth() > Width() || image.GetHeight() > Height())
        return NotPossible;

    image.GetAlphaClass();
    const auto entry = MakeRef<AtlasEntry>(AtlasEntry{.page = this,
                                                      .image = image.weak_from_this(),
                                                      .width = image.GetWidth(),
                                                      .height = image.GetHeight()});
    FindPlace(*entry, image.GetFullName());
    if (entry->placed) {
        CopyPixels(
            *image.texture, {0, 0, entry->width, entry->height}, *pageImage->texture, entry->x, entry->y);
        image.SetTexture(nullptr);
    }
    // Without a place, the image keeps its texture but is listed all the same, so that `Repack`
    // can try it again.
    entries.push_back(entry);
    image.atlasEntry = entry;
    image.atlasPage = index;
    image.ofMainThread = true;
    return answer(*entry);
}

// A size below 1 keeps that of the image. Source and target are equally large, so nothing is
// scaled: 20 and 0 for an image of 32 x 16 keep its left 20 columns in full height.
ImageTexture::Placement TextureAtlasPage::AddSized(ImageTexture& image, int32_t width, int32_t height) {
    const IntRect kept = {
        0, 0, width > 0 ? width : image.GetWidth(), height > 0 ? height : image.GetHeight()};
    image.ResizeRegion(kept.width, kept.height, kept, Filter::Point);
    return Add(image);
}

void TextureAtlasPage::Remove(ImageTexture& image) {
    const Ref<AtlasEntry> entry = std::exchange(image.atlasEntry, nullptr);
    image.atlasPage = -1;
    Erase(entry);
}

void TextureAtlasPage::Detach(ImageTexture& image) {
    const AtlasEntry& entry = *image.atlasEntry;
    if (entry.placed) {
        const auto own =
            std::make_shared<engine::Texture>(engine::Size{entry.width, entry.height}, image.options.filter);
        // Must come before `Remove`, which drops the entry that tells the area and may clear the
        // pixels there.
        CopyPixels(*pageImage->texture, image.GetArea(), *own, 0, 0);
        image.SetTexture(own);
    }
    Remove(image);
}

void TextureAtlasPage::RemoveAll(void (TextureAtlasPage::*remove)(ImageTexture&)) {
    for (const Ref<AtlasEntry>& entry : std::vector(entries)) {
        if (const Ref<ImageTexture> image = entry->image.lock()) {
            (this->*remove)(*image);
        } else {  // a worker let go of it, and `Free` is still to come
            Erase(entry);
            entry->page = nullptr;
        }
    }
}

void TextureAtlasPage::Free(const Ref<AtlasEntry>& entry) {
    if (entry->page) entry->page->Erase(entry);
}

void TextureAtlasPage::Erase(const Ref<AtlasEntry>& entry) {
    std::erase(entries, entry);
    if (!entry->placed) return;
    entry->placed = false;
    modified = true;
    if (entry->hinted) return;  // the index keeps the place for when the image comes back
    // The gap isn't part of the hole and stays covered in `skyline`, so the next image here keeps
    // its distance too. The pixels are cleared, since a smaller image would have the old ones
    // beside it.
    const IntRect& hole = holes.emplace_back(IntRect{entry->x, entry->y, entry->width, entry->height});
    pageImage->FillRect(hole, ColorArgb());
}

void TextureAtlasPage::Reset() {
    RemoveAll(&TextureAtlasPage::Remove);
    holes.clear();
    skyline = loadedIndex.skyline;
    skyline.resize(static_cast<size_t>(Width()));
    modified = false;
}

// Columns at 10, 40 and 25 all go to 40: from then on, new places lie below everything or in
// holes.
void TextureAtlasPage::LevelSkyline() {
    std::ranges::fill(skyline, std::ranges::max(skyline));
}

void TextureAtlasPage::Repack() {
    if (!modified) return;
    std::vector<Ref<ImageTexture>> images;
    for (const Ref<AtlasEntry>& entry : entries)
        if (const Ref<ImageTexture> image = entry->image.lock()) images.push_back(image);
    // The list above holds the images while they are off the page. They need their pixels back,
    // since `Add` copies from the image's own texture.
    DetachAll();

    loadedIndex = {};
    Reset();
    pageImage->Fill(ColorArgb());
    SortForPacking(images);
    for (const Ref<ImageTexture>& image : images) Add(*image);
    modified = false;
}

void TextureAtlasPage::SortForPacking(std::vector<Ref<ImageTexture>>& images) {
    std::ranges::stable_sort(images, std::greater(), [](const Ref<ImageTexture>& image) {
        return std::pair(image->GetHeight(), image->GetWidth());
    });
}

TextureAtlasPage::Usage TextureAtlasPage::GetUsage() const {
    Usage usage;
    usage.total = int64_t{Width()} * Height();
    usage.count = static_cast<int32_t>(entries.size());
    for (const Ref<AtlasEntry>& entry : entries) {
        if (!entry->placed) continue;
        usage.used += int64_t{entry->width} * entry->height;
        ++usage.placed;
    }
    for (const IntRect& hole : holes) usage.holes += int64_t{hole.width} * hole.height;
    return usage;
}

// Places

void TextureAtlasPage::FindPlace(AtlasEntry& entry, const Text& name) {
    const auto hint = loadedIndex.hints.find(HintKey(name, entry.width, entry.height));
    std::optional<Position> position;
    if (hint != loadedIndex.hints.end()) {
        position = hint->second.position;
        // If the place is taken, the image stays unhinted and is placed like one that the index
        // doesn't know.
        entry.hinted = position->x == -1 || IsFree(*position, entry.width, entry.height);
        if (position->x == -1) return;
    }
    if (!entry.hinted) {
        modified = true;
        // A hole that fits closely comes first, then the skyline, and only then a hole that wastes
        // room. What an image leaves of a hole isn't listed again.
        position = TakeHole(entry.width, entry.height, CloseFit);
        if (!position) {
            position = FindInSkyline(entry.width, entry.height);
            if (position) Cover(skyline, *position, entry.width, entry.height);
        }
        if (!position) position = TakeHole(entry.width, entry.height, AnyFit);
        if (!position) return;
    }
    entry.x = position->x;
    entry.y = position->y;
    entry.placed = true;
}

bool TextureAtlasPage::IsFree(const Position& position, int32_t width, int32_t height) const {
    const IntRect area = {position.x, position.y, width, height};
    return std::ranges::none_of(entries, [&](const Ref<AtlasEntry>& entry) {
        return entry->placed && Overlap(area, {entry->x, entry->y, entry->width, entry->height});
    });
}

/// The highest place, and of those the one furthest to the left.
std::optional<TextureAtlasPage::Position> TextureAtlasPage::FindInSkyline(int32_t width,
                                                                          int32_t height) const {
    // With columns at 5 5 5 2 2 2 2 2 2 2, an image of 4 x 3 could lie at column 0, row 5; the
    // search then jumps to column 3 and finds row 2, which wins.
    std::optional<Position> best;
    for (auto left = skyline.begin(); skyline.end() - left >= width;) {
        const auto right = left + std::min<std::ptrdiff_t>(width + Gap, skyline.end() - left);
        const int32_t top = *std::max_element(left, right);
        if (top <= Height() - height && (!best || top < best->y))
            best = {static_cast<int32_t>(left - skyline.begin()), top};
        // No column of a level is better than its first.
        left = std::find_if(left, skyline.end(), [level = *left](int32_t row) { return row != level; });
    }
    return best;
}

// For an image of 4 x 3 at column 3, row 2, columns 3 to 7 go to 2 + 3 + 1 = 6, the gap included.
// Columns that already reach further down stay.
void TextureAtlasPage::Cover(std::vector<int32_t>& columns, const Position& position, int32_t width,
                             int32_t height) const {
    const int32_t right = std::min(position.x + width + Gap, Width());
    for (int32_t x = position.x; x < right; ++x) {
        int32_t& column = columns[static_cast<size_t>(x)];
        column = std::max(column, position.y + height + Gap);
    }
}

std::optional<TextureAtlasPage::Position> TextureAtlasPage::TakeHole(int32_t width, int32_t height,
                                                                     int64_t mostLeftOver) {
    const auto leftOver = [&](const IntRect& hole) {
        if (hole.width < width || hole.height < height) return AnyFit;
        return int64_t{hole.width - width} * (hole.height - height);
    };
    const auto best = std::ranges::min_element(holes, {}, leftOver);
    // A hole that is too small counts as `AnyFit`, which doesn't exceed a limit of `AnyFit`, hence
    // the check of its own.
    if (best == holes.end() || leftOver(*best) == AnyFit || leftOver(*best) > mostLeftOver)
        return std::nullopt;
    const Position position = {best->x, best->y};
    holes.erase(best);
    return position;
}

}  // namespace vorel
