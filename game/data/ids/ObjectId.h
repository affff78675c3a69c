#pragma once

#include <cstdint>

namespace game {

/// The records of the table `objects` that code knows by number.
namespace ObjectId {
enum : int32_t {
    // Tiles
    Empty = 0,
    Grass = 1,
    Track = 2,
    Platform = 3,
    Plot = 4,
    ClosedArea = 5,
    Rock = 6,
    Hall = 9,
    Earth = 10,
    BasementPlatform = 11,
    BasementTrack = 12,
    Pavement = 20,
    BookingHall = 21,
    Lawn = 22,
    Road = 23,
    Verge = 29,
    Crossing = 42,
    FloorOpening = 51,
    Footpath = 54,
    ViaductRim = 58,
    BasementVerge = 61,
    RockBed = 62,
    Threshold = 63,
    Works = 307,

    // Fixtures
    CrossingSignal = 56,
    CrossingBarrier = 57,
    Steps = 59,
    PlatformPost = 60,
    WayOutMat = 64,
    EntryGate = 109,
    WideEntryGate = 110,
    TicketMachine = 111,
    ExitGate = 201,
    WideExitGate = 204,

    // Facilities with a rule of their own
    Washroom = 114,       // one user slot for each gender
    RoundBench = 120,     // always drawn behind its users
    LevelUpSample = 126,  // shown by the developer's menu
    StaffedShop = 172,    // an attendant performs on it

    // Never on the map
    RemoveTool = 7,    // first in the build menu
    Undergrowth = 92,  // the picture of land that nobody has built on, here and there
    PlatformLamp = 100,
    ToLet = 401,       // the picture of a facility of 2 cells without a tenant
    LargeToLet = 402,  // of 4 cells
};

inline constexpr int32_t All[] = {
    Empty,           Grass,         Track,        Platform,     Plot,
    ClosedArea,      Rock,          Hall,         Earth,        BasementPlatform,
    BasementTrack,   Pavement,      BookingHall,  Lawn,         Road,
    Verge,           Crossing,      FloorOpening, Footpath,     ViaductRim,
    BasementVerge,   RockBed,       Threshold,    Works,        CrossingSignal,
    CrossingBarrier, Steps,         PlatformPost, WayOutMat,    EntryGate,
    WideEntryGate,   TicketMachine, ExitGate,     WideExitGate, Washroom,
    RoundBench,      LevelUpSample, StaffedShop,  RemoveTool,   Undergrowth,
    PlatformLamp,    ToLet,         LargeToLet};

/// Has no record; only the ordering by boxes names it.
inline constexpr int32_t Ditch = 13;
}  // namespace ObjectId

}  // namespace game
