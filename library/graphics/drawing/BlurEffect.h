#pragma once

#include <cstdint>
#include <memory>

#include "engine/drawing/Renderer.h"

namespace vorel {

/// Makes a picture soft. It is shrunk to a quarter of its width and height; then each pass mixes every pixel
/// from four places around it, which lie farther apart from pass to pass.
class BlurEffect {
public:
    int32_t iterations = 3;
    float spread = 0.6f;  // how much farther in each pass, in pixels of the small picture

    /// Source and destination may be the same. The destination stays set as the renderer's target.
    void ProcessImage(engine::Renderer& renderer, const std::shared_ptr<engine::Target>& source,
                      const std::shared_ptr<engine::Target>& destination);

private:
    std::shared_ptr<engine::Target> buffer, next;  // small, and kept for the next frame
};

}  // namespace vorel
