#pragma once

#include <array>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class ImageTexture;
}

namespace game {

/// A list of the server's pictures, each with three texts. What has come once is kept among the player's
/// files, and serves when the server can't be reached.
class ImageListCache {
public:
    struct Entry {
        vorel::Text name;
        std::array<vorel::Text, 3> texts;
        vorel::Ref<vorel::ImageTexture> picture = nullptr;
    };

    /// Raises an error for a line with too few fields, or with a name that is no plain one.
    static std::vector<Entry> Parse(const vorel::Bytes& list);

    /// On a worker. Unless every picture can be had, nothing changes.
    void Load();
    bool IsReady() const { return isReady; }
    const std::vector<Entry>& GetEntries() const { return entries; }

private:
    std::vector<Entry> entries;
    bool isReady = false;
};

}  // namespace game
