#pragma once

#include <cstdint>

namespace game {

/// The animations of `objects` that belong to no definition. All others have the number of their `ObjectId`.
namespace ObjectPicture {
enum : int32_t {
    BookingHallWall = 25,
    Wall = 300,
    BasementWall = 301,
    PlatformEnd = 302,
    SeatBack = 303,
    BasementPlatformEnd = 304,
    GateRailing = 306,
    LiftDoorsOpening = 352,  // + 2 x the rotation
    LiftDoorsClosing = 353,  // + 2 x the rotation
    Scaffold = 400,          // tracks 0 back poles, 1 crates, 2 front
};
}  // namespace ObjectPicture

}  // namespace game
