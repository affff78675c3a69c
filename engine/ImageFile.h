#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

/// A decoded picture, its pixels in the form of `Texture::Pixels`.
struct Image {
    Size size;
    std::vector<uint8_t> pixels;
};

/// PNG, JPEG, or the first frame of a GIF. Raises a `FormatError` for anything else, for damaged data and for
/// sides over 16384 pixels.
Image DecodeImage(std::span<const uint8_t> file);
std::vector<uint8_t> EncodePng(const Image& image);

}  // namespace engine
