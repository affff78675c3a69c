#pragma once

namespace game {

struct FacingAnchor;
class MapCell;

/// The anchor of the half of stairs or an escalator that stands on the upper floor. Null: off the map.
const MapCell* FindUpperEnd(const FacingAnchor& stairs);

}  // namespace game
