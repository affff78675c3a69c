#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/drawing/Geometry.h"
#include "engine/pictures/PackedPixels.h"

namespace engine {

enum class Filter { Point, Linear };
enum class Wrap { Clamp, Repeat };

struct CardPicture;
struct Silhouette;

/// A picture that can be drawn: four bytes a pixel (red, green, blue, alpha not multiplied in), rows from the
/// top. The renderer takes over what was marked as changed when the picture is next drawn, so making,
/// painting and freeing one needs no window. One thread at a time.
class Texture {
public:
    /// All pixels transparent.
    explicit Texture(Size size, Filter filter = Filter::Linear, Wrap wrap = Wrap::Clamp);
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;
    ~Texture();

    Size GetSize() const { return size; }

    std::span<uint8_t> Pixels();
    /// The pixels of an area, which must lie inside, row by row.
    std::vector<uint8_t> ReadPixels(const Box& area) const;
    /// Keeps the pixels in less memory, until `Pixels` is asked for them; or else those of the next smaller
    /// copy that `GetHalf` has made. False: all are packed.
    bool Pack();
    /// To be called after painting, with what was painted; what lies outside is cut off.
    void MarkChanged(const Box& area);
    void MarkChanged() { MarkChanged({0, 0, size.width, size.height}); }

    // Both are worked out when first asked for, and hold until the pixels change
    /// Half as wide and high, rounded up.
    Texture& GetHalf();
    /// The area must lie inside.
    Silhouette& GetSilhouette(const Box& area);

    Filter filter;
    Wrap wrap;
    int32_t lastUse = 0;  // a frame, for whoever frees pictures that aren't needed any more

private:
    friend class GlPictures;
    friend class PixelRows;

    Size size;
    std::vector<uint8_t> pixels;  // none while they are packed
    std::optional<PackedPixels> packed;
    Box changed;                        // not yet with the renderer
    std::shared_ptr<CardPicture> copy;  // the renderer's; it frees those that nobody else holds
    std::unique_ptr<Texture> half;
    std::vector<Silhouette> silhouettes;
};

/// The rows of an area of a picture, to be read from top to bottom. Only a few are unpacked at a time.
class PixelRows {
public:
    PixelRows(const Texture& texture, const Box& area) : texture(texture), area(area), bandEnd(area.top) {}

    /// An even row and the next are there together, if the area begins at one.
    const uint8_t* Get(int y);

private:
    const Texture& texture;
    const Box area;
    std::vector<uint8_t> band;
    int bandTop = 0, bandEnd;
};

}  // namespace engine
