/*
 * Keeps a picture's pixels either plain or packed, and derives smaller copies and silhouettes from
 * them on demand. Reading works in both states, through `ReadPixels` or in bands through
 * `PixelRows`, while `Pixels` unpacks the whole picture so that the caller can paint.
 * `MarkChanged` has to follow the painting: it drops what was derived and widens the area that
 * waits for the renderer.
 */
#include "engine/pictures/Texture.h"

#include <algorithm>
#include <array>
#include <string>

#include "engine/pictures/Silhouette.h"
#include "engine/program/Error.h"

namespace engine {

/// Colours count by their opacity, so that those of clear pixels don't shine in.
static void AverageFour(const std::array<const uint8_t*, 4>& pixels, uint8_t* mean) {
    uint32_t alpha = 0;
    for (const uint8_t* pixel : pixels) alpha += pixel[3];
    // Nothing is written here, so `mean` must be zero beforehand, as the pixels of a new `Texture`
    // are.
    if (alpha == 0) return;

    // One opaque pixel with red 200 among three clear ones gives 200 * 255 / 255 = 200, not 50;
    // its alpha becomes (255 + 2) / 4 = 64.
    const float share = 1.0f / static_cast<float>(alpha);
    for (int channel = 0; channel < 3; ++channel) {
        uint32_t sum = 0;
        for (const uint8_t* pixel : pixels) sum += pixel[channel] * pixel[3];
        mean[channel] = static_cast<uint8_t>(static_cast<float>(sum) * share + 0.5f);
    }
    mean[3] = static_cast<uint8_t>((alpha + 2) / 4);
}

Texture::Texture(Size size, Filter filter, Wrap wrap) : filter(filter), wrap(wrap), size(size) {
    if (size.width < 0 || size.height < 0)
        throw IndexError("A picture can't be " + std::to_string(size.width) + " x " +
                         std::to_string(size.height) + " pixels large");
    pixels.resize(size_t(size.width) * size.height * 4);
}

Texture::~Texture() = default;

void Texture::MarkChanged(const Box& area) {
    const Box inside = area.Common({0, 0, size.width, size.height});
    if (inside.Width() <= 0 || inside.Height() <= 0) return;

    // Ends the references that `GetHalf` and `GetSilhouette` have given out.
    half = nullptr;
    silhouettes.clear();
    changed = changed == Box() ? inside
                               : Box{std::min(changed.left, inside.left),
                                     std::min(changed.top, inside.top),
                                     std::max(changed.right, inside.right),
                                     std::max(changed.bottom, inside.bottom)};
}

std::span<uint8_t> Texture::Pixels() {
    if (packed) {
        pixels = ReadPixels({0, 0, size.width, size.height});
        packed.reset();
    }
    return pixels;
}

std::vector<uint8_t> Texture::ReadPixels(const Box& area) const {
    const size_t rowBytes = size_t(area.Width()) * 4;
    std::vector<uint8_t> read(rowBytes * area.Height());
    if (packed) {
        packed->Read(area, read.data());
        return read;
    }
    for (int y = area.top; y < area.bottom; ++y)
        std::copy_n(&pixels[(size_t(y) * size.width + area.left) * 4],
                    rowBytes,
                    &read[size_t(y - area.top) * rowBytes]);
    return read;
}

bool Texture::Pack() {
    // A call packs one level, so calling until false packs the whole chain of halves made so far.
    if (packed) return half && half->Pack();
    packed.emplace(pixels, size);
    pixels = std::vector<uint8_t>();  // {} would keep the memory
    return true;
}

Texture& Texture::GetHalf() {
    if (half) return *half;

    PixelRows rows(*this, {0, 0, size.width, size.height});
    half = std::make_unique<Texture>(Size{(size.width + 1) / 2, (size.height + 1) / 2}, filter, wrap);
    uint8_t* mean = half->pixels.data();
    const size_t rowBytes = size_t(size.width) * 4;
    for (int y = 0; y < size.height; y += 2) {
        const uint8_t* upper = rows.Get(y);
        // `y` is even, so the row below follows directly in memory; the last row of an odd height
        // counts twice.
        const uint8_t* lower = y + 1 < size.height ? upper + rowBytes : upper;
        for (size_t left = 0; left < rowBytes; left += 8, mean += 4) {
            // With three pixels a row, `left` = 8 gives min(12, 8) = 8: the last column pairs with
            // itself.
            const size_t right = std::min(left + 4, rowBytes - 4);
            AverageFour({upper + left, upper + right, lower + left, lower + right}, mean);
        }
    }
    return *half;
}

const uint8_t* PixelRows::Get(int y) {
    if (!texture.packed) return &texture.pixels[(size_t(y) * texture.size.width + area.left) * 4];
    // Callers must not go back above `bandTop`, and a pointer from an earlier band ends when the
    // next is loaded.
    if (y >= bandEnd) {
        constexpr int Rows = PackedPixels::TileSide;
        bandTop = y;
        bandEnd = std::min((y / Rows + 1) * Rows, area.bottom);
        band.resize(size_t(area.Width()) * (bandEnd - bandTop) * 4);
        texture.packed->Read({area.left, bandTop, area.right, bandEnd}, band.data());
    }
    return &band[size_t(y - bandTop) * area.Width() * 4];
}

Silhouette& Texture::GetSilhouette(const Box& area) {
    const auto known = std::ranges::find(silhouettes, area, &Silhouette::area);
    // Adding an entry may move the others, so don't keep a reference to one area's silhouette
    // while asking for another's.
    return known != silhouettes.end() ? *known : silhouettes.emplace_back(*this, area);
}

}  // namespace engine
