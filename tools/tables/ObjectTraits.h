#pragma once

#include "tools/tables/Record.h"

namespace tables {

namespace ObjectKind {
constexpr int Scenery = 4, Facility = 5, Stairs = 6, Hall = 7, Lift = 8, Gate = 10, Unbuilt = 11,
              TicketMachine = 13;
}

namespace ObjectFlag {
constexpr int IsObject = 8, HasRatings = 0x10, BareGround = 0x40, ClosedArea = 0x80, InBuildMenu = 0x800,
              FloorOpening = 0x4000, RemoveTool = 0x8000, Escalator = 0x40000, TwoFacings = 0x400000;
}

/// What the painter, the stages and the other tables need to know of an object.
struct ObjectTraits {
    explicit ObjectTraits(const Record& object);

    bool Has(int flag) const { return (flags & flag) != 0; }
    bool IsRated() const { return Has(ObjectFlag::HasRatings) && Has(ObjectFlag::InBuildMenu); }
    bool IsUsable() const;

    int kind, flags;
    int width, depth, height;
    int userSlots;
};

}  // namespace tables
