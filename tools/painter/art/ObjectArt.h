#pragma once

#include <cstdint>
#include <map>

#include "tools/painter/Studio.h"

namespace painter {

/// Where the middle of a footprint is seen from the origin of its anchor.
Vector MiddleOf(int width, int depth);
/// How the model stands at a rotation of the game.
Frame TurnOf(int rotation);

/// Of stairs or an escalator: it has no pictures of its own.
inline bool IsUpperEnd(const ObjectOrder& order) {
    return order.kind == game::ObjectKind::Stairs && !order.Has(game::ObjectFlag::InBuildMenu);
}

/// The animation of a record, with its markers and its glow. That of stairs holds the upper end too.
Commission CommissionObject(const ObjectOrder& order);

/// Walls, the scaffold and the doors of lifts, by their entries in the pack `objects`.
std::map<int32_t, Commission> CommissionFixedEntries();

}  // namespace painter
