#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "library/foundation/values/Ref.h"

namespace vorel {

class ImageTexture;

/// The pictures that animations name by number. An image pack fills one and shares it with its animations.
struct ImageSet {
    std::vector<Ref<ImageTexture>> images;
    std::unordered_map<int32_t, Ref<ImageTexture>> replacements;  // shown in place of the images
};

}  // namespace vorel
