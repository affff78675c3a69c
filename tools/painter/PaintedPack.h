#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "tools/PackWriter.h"
#include "tools/painter/art/Artwork.h"

namespace painter {

/// Numbers the images and animations of a pack that has no folder of its own, and writes its lists.
class PaintedPack {
public:
    /// The image must outlive the pack. One that is there already keeps its number.
    int32_t AddImage(const Image& image);
    /// Its parts name the images by their numbers in the pack.
    void SetAnimation(int32_t entry, Flipbook flipbook) { animations[entry] = std::move(flipbook); }
    /// Its parts name these images, which are added.
    void SetAnimation(int32_t entry, Flipbook flipbook, const std::vector<Image>& ownImages);

    /// Entries that were not set show nothing. The later seasons have only the images that differ from the
    /// first.
    void Write(PackWriter& pack, int season = 0) const;

private:
    std::vector<const Image*> images;
    std::map<int32_t, Flipbook> animations;
};

}  // namespace painter
