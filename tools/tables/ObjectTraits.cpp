#include "tools/tables/ObjectTraits.h"

namespace tables {

namespace {

constexpr Word ObjectKinds[] = {{"ground", 0},
                                {"track", 1},
                                {"platform", 2},
                                {"scenery", ObjectKind::Scenery},
                                {"facility", ObjectKind::Facility},
                                {"stairs", ObjectKind::Stairs},
                                {"hall", ObjectKind::Hall},
                                {"lift", ObjectKind::Lift},
                                {"walkway", 9},
                                {"gate", ObjectKind::Gate},
                                {"unbuilt", ObjectKind::Unbuilt},
                                {"pavement", 12},
                                {"ticket-machine", ObjectKind::TicketMachine},
                                {"door", 15}};

constexpr Word ObjectFlags[] = {{"starts-unlocked", 1},
                                {"stays-beneath", 4},
                                {"is-object", ObjectFlag::IsObject},
                                {"has-ratings", ObjectFlag::HasRatings},
                                {"unwalled", 0x20},
                                {"bare-ground", ObjectFlag::BareGround},
                                {"closed-area", ObjectFlag::ClosedArea},
                                {"selectable", 0x200},
                                {"animated", 0x400},
                                {"in-build-menu", ObjectFlag::InBuildMenu},
                                {"buildable-on", 0x1000},
                                {"fixed-facing", 0x2000},
                                {"floor-opening", ObjectFlag::FloorOpening},
                                {"remove-tool", ObjectFlag::RemoveTool},
                                {"takes-sky-colour", 0x10000},
                                {"hides-users", 0x20000},
                                {"escalator", ObjectFlag::Escalator},
                                {"two-facings", ObjectFlag::TwoFacings},
                                {"immovable", 0x800000},
                                {"permanent", 0x1000000},
                                {"gives-no-satisfaction", 0x2000000},
                                {"raises-all-fares", 0x4000000},
                                {"wears-out", 0x8000000},
                                {"blocked", 0x10000000}};

}  // namespace

ObjectTraits::ObjectTraits(const Record& object)
    : kind(object.GetCode("kind", ObjectKinds)),
      flags(object.GetFlags(ObjectFlags)),
      width(object.GetPair("size", {1, 4}, 1).first),
      depth(object.GetPair("size", {1, 4}, 1).last),
      height(object.GetNumber("height", {}, 0)),
      userSlots(object.GetNumber("users", {}, 0)) {}

bool ObjectTraits::IsUsable() const {
    return (kind == ObjectKind::Facility && Has(ObjectFlag::HasRatings)) || kind == ObjectKind::Gate ||
           kind == ObjectKind::TicketMachine;
}

}  // namespace tables
