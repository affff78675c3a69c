/*
 * Packs pixels into images, makes the parts that show or mark them, and turns whole artworks into
 * bytes and back for the cache. `Writer` and `Reader` mirror each other: both walk through an
 * artwork in the same order, and the bytes hold no names or types to tell a mismatch by. A change
 * to one needs the same change in the other.
 */
#include "tools/painter/art/Artwork.h"

#include <cstring>
#include <type_traits>
#include <utility>

#include "library/foundation/values/Error.h"

namespace painter {

namespace {

// Only the cache of this machine holds these bytes, so values are stored as they lie in memory.

struct Writer {
    // Takes numbers and plain structs such as `Box`. A type that holds pointers must not come this
    // way, as its addresses would mean nothing when read back.
    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Pass(const T& value) {
        const size_t size = bytes.size();
        bytes.resize(size + sizeof(T));
        std::memcpy(&bytes[size], &value, sizeof(T));
    }
    template <class T>
    void Pass(const std::vector<T>& items) {
        Pass(items.size());
        for (const T& item : items) Pass(item);
    }
    void Pass(const Png& png) {
        Pass(png.size());
        bytes.insert(bytes.end(), png.begin(), png.end());
    }
    void Pass(const Image& image) { Pass(image.box), Pass(image.seasons); }

    std::vector<uint8_t> bytes;
};

struct Reader {
    std::span<const uint8_t> Take(size_t count) {
        // Checked before the cut, since `subspan` and `first` don't check the count themselves.
        if (count > rest.size()) throw vorel::EndOfStreamError("a picture in the cache ends too early");
        return std::exchange(rest, rest.subspan(count)).first(count);
    }
    size_t TakeCount() {
        size_t count = 0;
        Pass(count);
        return count;
    }

    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Pass(T& value) { std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T)); }
    template <class T>
    void Pass(std::vector<T>& items) {
        // Nothing is reserved by the count, so one that is too large ends at the check in `Take`.
        for (size_t left = TakeCount(); left > 0; --left) Pass(items.emplace_back());
    }
    void Pass(Png& png) {
        const std::span<const uint8_t> bytes = Take(TakeCount());
        png.assign(bytes.begin(), bytes.end());
    }
    void Pass(Image& image) { Pass(image.box), Pass(image.seasons); }

    std::span<const uint8_t> rest;
};

}  // namespace

Image Image::Of(const Cutout& cutout) {
    return {cutout.box, {cutout.picture.ToPng()}};
}

// The box keeps its full size, so its width is about twice that of the stored pixels.
Image Image::OfLight(const Cutout& cutout) {
    return {cutout.box, {cutout.picture.Halved().ToPng()}};
}

Cutout Image::ToCutout(int season) const {
    Cutout cutout(box);
    Picture stored = Picture::FromPng(In(season));
    // Different widths are the sign of an image from `OfLight`, which is stretched to fill the
    // box.
    if (stored.width == cutout.picture.width)
        cutout.picture = std::move(stored);
    else
        cutout.picture.DrawEnlarged(stored);
    return cutout;
}

vorel::AnimationPart Shown(int image, const Box& cell, int x, int y) {
    return {.kind = image,
            .sourceX = cell.left,
            .sourceY = cell.top,
            .width = cell.width,
            .height = cell.height,
            .x = x,
            .y = y};
}

vorel::AnimationPart Marker(int32_t kind, Vector seen) {
    // Rounding away from zero would turn -2.5 into -3; here it becomes -2, as 2.5 becomes 3. The
    // extra 0.001 lifts halves that came out slightly too small.
    const auto nearest = [](float value) {
        return int32_t(std::floor(value + 0.501f));
    };  // halves go up at every turn
    return {.kind = kind, .x = nearest(seen.x), .y = nearest(seen.y)};
}

Artwork Artwork::FromBytes(std::span<const uint8_t> bytes) {
    Reader reader{bytes};
    Artwork artwork;
    reader.Pass(artwork.images), reader.Pass(artwork.picture), reader.Pass(artwork.glow);
    return artwork;
}

std::vector<uint8_t> Artwork::ToBytes() const {
    Writer writer;
    writer.Pass(images), writer.Pass(picture), writer.Pass(glow);
    // A member of a local object is not moved by a plain `return`, so this spares a copy.
    return std::move(writer.bytes);
}

}  // namespace painter
