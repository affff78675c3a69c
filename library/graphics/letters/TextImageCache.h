#pragma once

#include <cstdint>
#include <functional>
#include <list>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;

/// Keeps the pictures of texts while they are drawn, because painting one takes long. Main thread only.
class TextImageCache {
public:
    struct Key {
        Text text;
        ColorArgb color;  // opaque: a text that fades stays one picture
        int32_t size;     // points
        bool isOutline;

        friend bool operator==(const Key&, const Key&) = default;
    };

    /// The cache of all drawing contexts.
    static TextImageCache& Shared();

    /// The picture that is kept, else what `render` paints. A null one is asked for again the next time.
    Ref<ImageTexture> Get(const Key& key, int32_t frame, const std::function<Ref<ImageTexture>()>& render);
    /// Once a frame: disposes of those that are no longer asked for.
    void Purge(int32_t frame);
    void Clear();

private:
    struct Entry {
        Key key;
        Ref<ImageTexture> image;
        int32_t lastUsedFrame;
    };

    void DropOldest();

    std::list<Entry> entries;  // the one that was used last comes first
};

}  // namespace vorel
