#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/drawing/Geometry.h"
#include "library/foundation/lists/Array.h"

namespace vorel {

enum class ImageEncoding { Gif, Png, Jpeg };

class ImageTexture;

/// The whole image as a PNG file.
Bytes EncodeAsPng(ImageTexture& image);

// What the files of pictures tell without being decoded

std::optional<ImageEncoding> DetectEncoding(const Bytes& file);
/// In pixels; 0 x 0 when the file doesn't tell.
engine::Size ReadEncodedSize(const Bytes& file);

/// The colour table of a whole GIF file, or else that of its first picture; empty when there is none. A file
/// that ends before that is known raises an `IndexError`.
std::span<uint8_t> FindGifPalette(const Bytes& file);

struct PaletteRange {
    int32_t firstTarget = 0, firstSource = 0, count = 256;
};

/// Writes the colours, three bytes each, over those of a GIF file, as many as both sides have. Files without
/// a colour table stay as they are, as do all when the palette is null.
void ReplacePalette(const Bytes& file, const Bytes& palette, PaletteRange range = {});

}  // namespace vorel
