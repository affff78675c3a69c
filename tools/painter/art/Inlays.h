#pragma once

#include <string>

#include "tools/BuildCache.h"
#include "tools/SourceFile.h"
#include "tools/painter/Studio.h"

namespace painter {

/// Lays painted pictures into drawings, wherever a `<use>` has one of these for its `href`:
///
///     model:LINE    a line of the model language, with its origin at the place of the element
///     lights:LINE   its night layer
///     host:LINE     the sixteen cells of a host
///     sheet:NAME    the icons of all `portraits`, `goods` or `cars`
class Inlays {
public:
    /// All three must outlive it.
    Inlays(const Studio& studio, const MapOrders& orders, const BuildCache& cache)
        : studio(studio), orders(orders), cache(cache) {}

    /// The drawing with those pictures in it; as it is, if it names none. Any thread.
    std::string Fill(const SourceFile& drawing) const;

private:
    Image ComposeSheet(const ModelOrder& order) const;

    const Studio& studio;
    const MapOrders& orders;
    const BuildCache& cache;
};

}  // namespace painter
