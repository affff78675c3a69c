#pragma once

#include <cstdint>

namespace game {

/// The animations of `cursors`: cell markers and editing buttons.
namespace CursorPicture {
enum : int32_t {
    CellMarker = 0,  // time: what it marks
    EditButton = 2,  // time 0 effects on neighbours, 1 details, 2 confirm
    Pointer = 5,
    RoundButton = 13,  // time 6: finish the works now
    Vignette = 24,
    AreaDone = 58,
    SeeThroughButton = 69,  // time 0 off, 1 on
};
}  // namespace CursorPicture

}  // namespace game
