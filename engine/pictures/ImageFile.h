#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "engine/drawing/Geometry.h"

namespace engine {

constexpr size_t BytesPerPixel = 4;

/// A decoded picture, its pixels in the form of `Texture::Pixels`.
struct Image {
    Size size;
    std::vector<uint8_t> pixels;
};

/// PNG, JPEG, or the first frame of a GIF. Raises a `FormatError` for anything else, for damaged data, for
/// sides over 16384 pixels and for more pixels than the caller has a use for.
Image DecodeImage(std::span<const uint8_t> file, int64_t mostPixels = std::numeric_limits<int64_t>::max());
std::vector<uint8_t> EncodePng(const Image& image);

}  // namespace engine
