#pragma once

#include <mutex>
#include <string>

#include "tools/painter/MapOrders.h"
#include "tools/painter/models/ModelBuilder.h"
#include "tools/painter/tracing/Painter.h"

namespace painter {

/// Holds the model of one order while its pictures are painted, and notes the names that they depend on. Any
/// thread.
class Easel {
public:
    Easel(const Catalogue& catalogue, const ModelOrder& order)
        : catalogue(catalogue), line{Split(order.model), order.place} {}

    Model Build(const Stance& stance = {});
    Sprite Paint(const Stance& stance, const View& view) { return PaintSprite(Build(stance), view); }
    /// Without a shadow on the ground.
    Sprite PaintAfloat(const Stance& stance, const View& view);

    /// Ends the build with the place of the model, its name and the fault.
    [[noreturn]] void Refuse(const std::string& fault) const;
    /// Refuses a body that leaves its room. `when` says in which picture.
    void CheckRoom(const Box& body, const Box& room, const std::string& when) const;

    const Names& Used() const { return used; }

private:
    const Catalogue& catalogue;
    const Line line;
    std::mutex mutex;
    Names used;
};

}  // namespace painter
