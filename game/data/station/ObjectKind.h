#pragma once

#include <cstdint>

namespace game {

enum class ObjectKind : int32_t {
    Ground,
    Track,
    Platform,
    Sunken,
    Scenery,
    Facility,
    Stairs,
    Hall,
    Lift,
    Walkway,  // laid as a line
    Gate,
    Unbuilt,
    Pavement,
    TicketMachine,
    Seat,  // has a front layer
    Door,
};

enum class ObjectFlag : int32_t {
    StartsUnlocked = 0x1,
    StaysBeneath = 0x4,  // a floor that objects stand on
    IsObject = 0x8,      // makes a `RatedMapObject`
    HasRatings = 0x10,
    Unwalled = 0x20,  // no wall faces it, and what stands on it survives growth
    BareGround = 0x40,
    ClosedArea = 0x80,
    Selectable = 0x200,
    Animated = 0x400,
    InBuildMenu = 0x800,   // also has a detail window
    BuildableOn = 0x1000,  // also gives access to a front
    FixedFacing = 0x2000,
    FloorOpening = 0x4000,
    RemoveTool = 0x8000,
    TakesSkyColour = 0x10000,
    HidesUsers = 0x20000,   // they go inside
    Escalator = 0x40000,    // its footprint turns
    TwoFacings = 0x400000,  // rotations 1 and 2 only
    Immovable = 0x800000,
    Permanent = 0x1000000,  // can't be removed
    GivesNoSatisfaction = 0x2000000,
    RaisesAllFares = 0x4000000,
    WearsOut = 0x8000000,  // "out of order", not "sold out"
    Blocked = 0x10000000,  // nobody walks on it
};

/// Where an object works well.
enum class FloorNeed : int32_t { Platform, Hall, Any };

enum class BuildTab : int32_t { Shops, Services, Decor, Ways, None };

}  // namespace game
