#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "tools/BuildCache.h"
#include "tools/painter/art/Artwork.h"
#include "tools/painter/models/Catalogue.h"
#include "tools/painter/tracing/Easel.h"

namespace painter {

/// One artwork that is wanted.
struct Commission {
    ModelOrder order;
    std::string manner;  // says all that `paint` depends on besides the model
    std::function<Artwork(Easel&)> paint;
};

/// One error with all that are not empty, if there are any. A fault in a model that many use is told once.
void ThrowFaults(const std::vector<std::string>& faults);

/// Knows all models, and paints those artworks that the cache doesn't hold as they would come out now.
class Studio {
public:
    /// Reads both palettes and `models/`.
    Studio(const std::filesystem::path& sources, const BuildCache& cache);

    /// In the order of the commissions. An error tells the faults of them all. Any thread.
    std::vector<Artwork> Paint(const std::vector<Commission>& commissions) const;

    const Catalogue& GetCatalogue() const { return catalogue; }

private:
    std::optional<Artwork> FindPainted(const Commission& commission) const;
    Artwork PaintAnew(const Commission& commission) const;

    Catalogue catalogue;
    const BuildCache& cache;
    const Digest code;  // of the painter itself
};

}  // namespace painter
