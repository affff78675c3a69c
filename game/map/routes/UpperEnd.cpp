/*
 * Finds the upper half of stairs by moving from the cell where they are left, by an offset that
 * depends on their facing and on whether they are an escalator.
 */
#include "game/map/routes/UpperEnd.h"

#include "game/map/GridMap.h"
#include "game/map/routes/FacingAnchor.h"

namespace game {

const MapCell* FindUpperEnd(const FacingAnchor& stairs) {
    // From where they are left on the upper floor
    static constexpr FacingAnchor::ByFacing OfStairs = {{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    // For the third facing this moves by (1, 0), where plain stairs move by (1, 1).
    static constexpr FacingAnchor::ByFacing OfEscalator = {{{0, 0}, {0, 0}, {1, 0}, {0, 1}}};
    const bool moves = stairs.GetDefinition().HasFlag(ObjectFlag::Escalator);
    const vorel::IntPair offset = (moves ? OfEscalator : OfStairs).at(stairs.facing);
    return stairs.upperExitCell->GetMap().GetCellAtOffset(*stairs.upperExitCell, offset.x, offset.y);
}

}  // namespace game
