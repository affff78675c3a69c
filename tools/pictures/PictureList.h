#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tools/SourceFile.h"

/// The pictures of a pack as its `images.txt` numbers them for the game.
class PictureList {
public:
    struct Picture {
        int32_t number = -1;
        std::string name;               // of its entry in the pack
        int32_t width = 0, height = 0;  // units; 0: not told
    };

    /// The list of the pack which the source belongs to; empty when the pack has none.
    explicit PictureList(const SourceFile& source);

    /// By its number, its name, or its name without folder and extension. Ends the build when there is none.
    const Picture& Get(std::string_view word, const SourceFile& source, int line) const;

private:
    std::vector<Picture> pictures;
};
