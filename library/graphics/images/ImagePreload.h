#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;
class ThreadJob;

/// Decodes images on workers, so that the frames which first draw them needn't. Those that are drawn before
/// their turn load themselves as ever. Main thread only.
class ImagePreload {
public:
    /// Makes room for so many pages of 2048 x 2048 pixels on the graphics card, where there is one.
    static void ReserveCardSpace(int32_t pages);

    /// In their order. Passes over nulls and what isn't made from encoded bytes. What is loaded stays, as if
    /// it had just been drawn.
    explicit ImagePreload(const std::vector<Ref<ImageTexture>>& images);
    /// Gives up those that weren't begun.
    ~ImagePreload();
    ImagePreload(const ImagePreload&) = delete;
    ImagePreload& operator=(const ImagePreload&) = delete;

    /// Decodes what is left alongside the workers, and hands all images their pixels.
    void Finish();

private:
    struct Work;

    const Ref<Work> work;
    std::vector<Ref<ThreadJob>> workers;
};

}  // namespace vorel
