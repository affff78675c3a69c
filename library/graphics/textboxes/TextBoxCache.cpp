/*
 * Keeps laid out boxes by key, with the frame of their last use, which `Find` renews. `Add`
 * doesn't look for an equal key, so call it only after `Find` gave null.
 */
#include "library/graphics/textboxes/TextBoxCache.h"

#include <algorithm>

#include "library/graphics/textboxes/TextBox.h"

namespace vorel {

Ref<TextBox> TextBoxCache::Find(const Key& key, int32_t frame) {
    for (Entry& entry : entries) {
        if (!(entry.key == key)) continue;
        entry.lastFrame = frame;
        return entry.box;
    }
    return nullptr;
}

void TextBoxCache::Add(const Key& key, const Ref<TextBox>& box, int32_t frame) {
    if (!entries.empty() && entries.size() >= usualSize) {
        const auto oldest =
            std::min_element(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
                return a.lastFrame < b.lastFrame;
            });
        // In frame 10 a box last used in 8 gives way; if the oldest is from 9, all may still be in
        // use, and the list grows beyond its usual size.
        if (oldest->lastFrame < frame - 1) {
            *oldest = {key, box, frame};
            return;
        }
    }
    entries.push_back({key, box, frame});
}

void TextBoxCache::Resize(size_t count) {
    Clear();
    usualSize = count;
}

}  // namespace vorel
