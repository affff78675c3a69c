/*
 * Finds room for signs by lifting a box above each taken one that it overlaps, until it is free or
 * beyond its reach.
 */
#include "game/field/painting/SignPlaces.h"

#include <algorithm>

namespace game {
namespace {

bool Covers(const vorel::IntRect& a, const vorel::IntRect& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Bottom() && b.y < a.Bottom();
}

}  // namespace

std::optional<int> SignPlaces::Take(vorel::IntRect box, int reach) {
    const int wanted = box.y;
    const auto isInTheWay = [&](const vorel::IntRect& other) { return Covers(box, other); };
    for (auto other = std::ranges::find_if(taken, isInTheWay); other != taken.end();
         other = std::ranges::find_if(taken, isInTheWay)) {
        // The new place may meet another box, so the search starts again; it ends because y only
        // falls.
        box.y = other->y - box.height;
        if (wanted - box.y > reach) return std::nullopt;
    }
    taken.push_back(box);
    return wanted - box.y;
}

}  // namespace game
