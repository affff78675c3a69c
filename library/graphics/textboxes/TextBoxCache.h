#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/letters/TextStyle.h"

namespace vorel {

class TextBox;

/// Keeps the boxes of texts that are drawn again and again.
class TextBoxCache {
public:
    /// All that a layout depends on.
    struct Key {
        size_t hash;  // of the text; compared first
        Text text;
        TextStyle style;
        int32_t pixelSize;
        float width, height;
        ColorArgb color;
        int32_t lineSpacing, anchor;
        float zoom;

        friend bool operator==(const Key&, const Key&) = default;
    };

    /// Null when there is none. Hold the box while it is drawn: what it draws may empty the cache.
    Ref<TextBox> Find(const Key& key, int32_t frame);
    /// Takes the place of the box that was used longest ago, but of none used in this frame or the last one.
    void Add(const Key& key, const Ref<TextBox>& box, int32_t frame);
    void Clear() { entries.clear(); }

    // Nothing asks for these now

    /// Empties it. It keeps so many boxes, and more only while they are all in use.
    void Resize(size_t count);
    size_t Size() const { return entries.size(); }

private:
    struct Entry {
        Key key;
        Ref<TextBox> box;
        int32_t lastFrame;
    };

    std::vector<Entry> entries;
    size_t usualSize = 20;
};

}  // namespace vorel
