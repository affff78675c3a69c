#pragma once

#include <cstdint>
#include <map>

#include "tools/painter/Studio.h"

namespace painter {

/// The codes of the table `objects` that decide how a record is painted.
namespace ObjectCode {
enum Kind : int32_t { Facility = 5, Stairs = 6, Lift = 8, Gate = 10, TicketMachine = 13 };
enum Flag : int32_t {
    IsObject = 8,
    HasRatings = 0x10,
    Animated = 0x400,
    InBuildMenu = 0x800,
    FixedFacing = 0x2000,
    Escalator = 0x40000,
    TwoFacings = 0x400000,
};
}  // namespace ObjectCode

/// Where the middle of a footprint is seen from the origin of its anchor.
Vector MiddleOf(int width, int depth);
/// How the model stands at a rotation of the game.
Frame TurnOf(int rotation);

/// Of stairs or an escalator: it has no pictures of its own.
inline bool IsUpperEnd(const ObjectOrder& order) {
    return order.kind == ObjectCode::Stairs && !(order.flags & ObjectCode::InBuildMenu);
}

/// The animation of a record, with its markers and its glow. That of stairs holds the upper end too.
Commission CommissionObject(const ObjectOrder& order);

/// Walls, the scaffold and the doors of lifts, by their entries in the pack `objects`.
std::map<int32_t, Commission> CommissionFixedEntries();

}  // namespace painter
