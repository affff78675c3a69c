/*
 * Keeps painted texts in a list in order of use. Get moves what it finds to the front and puts new
 * pictures there, so the oldest is at the back and dropping needs to look nowhere else. This
 * relies on frame numbers that don't decrease.
 */
#include "library/graphics/letters/TextImageCache.h"

#include <algorithm>

#include "library/graphics/images/ImageTexture.h"

namespace vorel {

TextImageCache& TextImageCache::Shared() {
    static TextImageCache cache;
    return cache;
}

Ref<ImageTexture> TextImageCache::Get(const Key& key, int32_t frame,
                                      const std::function<Ref<ImageTexture>()>& render) {
    if (const auto entry = std::ranges::find(entries, key, &Entry::key); entry != entries.end()) {
        entry->lastUsedFrame = frame;
        // Splicing relinks the node without copying it, so the iterator stays valid for the next
        // line.
        entries.splice(entries.begin(), entries, entry);
        return entry->image;
    }

    // A screen with more texts than this keeps them all, rather than paint them in turn.
    constexpr size_t UsualCount = 100;
    constexpr int32_t FramesInUse = 5;
    // With 101 entries at frame 100, the last one goes if it was used at frame 94 or before. One
    // at most is dropped per call.
    if (entries.size() > UsualCount && frame - entries.back().lastUsedFrame > FramesInUse) DropOldest();

    const Ref<ImageTexture> image = render();
    if (image) entries.push_front({key, image, frame});
    return image;
}

void TextImageCache::Purge(int32_t frame) {
    constexpr int32_t FramesKept = 40;
    while (!entries.empty() && frame - entries.back().lastUsedFrame > FramesKept) DropOldest();
}

void TextImageCache::Clear() {
    while (!entries.empty()) DropOldest();
}

// The list must not be empty; the callers check that first.
void TextImageCache::DropOldest() {
    entries.back().image->Dispose();
    entries.pop_back();
}

}  // namespace vorel
