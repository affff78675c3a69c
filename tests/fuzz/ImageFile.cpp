#include "engine/pictures/ImageFile.h"

#include <cstdlib>

#include "engine/program/Error.h"

/// What can be decoded has all its pixels, and comes back from a PNG as it was. The seeds are 8 x 8 pixels,
/// made by ImageMagick: convert -size 8x8 gradient:red-blue -strip baseline.jpg
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const engine::Image image = engine::DecodeImage({data, size});
        const auto pixels = static_cast<size_t>(image.size.width) * static_cast<size_t>(image.size.height);
        if (image.pixels.size() != pixels * 4) std::abort();
        if (pixels <= 4096 && engine::DecodeImage(engine::EncodePng(image)).pixels != image.pixels)
            std::abort();
    } catch (const engine::FormatError&) {
    }
    return 0;
}
