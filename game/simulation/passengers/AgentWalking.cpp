/*
 * Sets the pace of a passenger and turns a trip to a target cell into queued commands. PlanNextLeg
 * is the entry: inside the target's region it plans the last approach, otherwise it takes one link
 * from routeLegs, queues the way onto it and closes with a Decide command. The legs left over stay
 * in routeLegs between calls, so they are checked against the map before the next one is taken.
 * MoveToward handles single steps and falls back on WalkSpeed when it is given no usable speed.
 */
#include <cmath>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/map/GridMap.h"
#include "game/map/routes/Routes.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/passengers/Agent.h"

namespace game {
namespace {

using vorel::IntPair;
using Op = AgentCommand::Op;

// Pixels a step
constexpr float PlainSpeed = 2.23F;
// Speeds from 0 up to this count as not given, and MoveToward puts WalkSpeed in their place.
constexpr float LeastSpeed = 0.1F;

constexpr int NightPercent = 150;
constexpr int PathOffsetY = 7;  // people walk a little in front of a cell's centre

/// How those who board hurry, from that many passengers on.
constexpr struct {
    // The rows must run from the largest crowd down, because WalkSpeed takes the first that fits:
    // 120 passengers miss 200 and get 6.69.
    int crowd;
    float speed;
} CrowdPaces[] = {{200, 11.15F}, {100, 6.69F}, {50, 4.46F}};

/// What is walked on: the floor beneath an object, unless the object is a way itself.
const ObjectDefinition& GetFooting(const MapCell& cell) {
    const ObjectDefinition& top = cell.CellDefinition();
    const bool isWay =
        top.kind == ObjectKind::Walkway || top.kind == ObjectKind::Stairs || top.kind == ObjectKind::Lift;
    return isWay ? top : cell.CellDefinitionEx(Occupant::Excluded);
}

// Compares x and y but not the floor, so lift links on different storeys of one column match.
bool AreInOneShaft(const FacingAnchor& a, const FacingAnchor& b) {
    return a.linkType == LinkType::Lift && b.linkType == LinkType::Lift &&
           a.lowerEntryCell->GetX() == b.lowerEntryCell->GetX() &&
           a.lowerEntryCell->GetY() == b.lowerEntryCell->GetY();
}

Op GetRideOp(const FacingAnchorEntry& leg) {
    const bool up = leg.way == LinkWay::Up;
    if (leg.anchor.linkType == LinkType::Door) return up ? Op::CrossForward : Op::CrossBack;
    if (leg.anchor.GetDefinition().HasFlag(ObjectFlag::Escalator))
        return up ? Op::EscalatorUp : Op::EscalatorDown;
    return up ? Op::StairUp : Op::StairDown;
}

}  // namespace

float Agent::WalkSpeed() const {
    if (HasFlag(AgentFlag::InsideObject)) return PlainSpeed;
    // A crowd below 50 matches no row, and the passenger goes on at the ordinary pace.
    if (HasFlag(AgentFlag::CrowdPace)) {
        const int crowd = context.simulation.CountCrowd();
        for (const auto& pace : CrowdPaces)
            if (crowd >= pace.crowd) return pace.speed;
    }
    return static_cast<float>(WalkPercent()) * PlainSpeed / 100;
}

// Percentages are chained in whole numbers: a type at 80 on a floor of 150 gives 120, and at night
// 120 * 150 / 100 = 180.
int Agent::WalkPercent() const {
    const int own = type->GetWalkPercent();
    const MapCell* cell = FindCellUnder();
    if (!cell) return own;

    const ObjectDefinition& footing = GetFooting(*cell);
    const int percent = own * footing.GetWalkSpeedPercent() / 100;
    // On the link itself the type's own percentage drops out, so everybody climbs at the pace of
    // the stairs. The night factor is left out for stairs in both cases.
    if (footing.kind == ObjectKind::Stairs)
        return HasFlag(AgentFlag::OnFloorLink) ? footing.GetWalkSpeedPercent() : percent;
    return context.calendar.IsDaytime() ? percent : percent * NightPercent / 100;
}

/// True once the point is less than a step away; that rest is not walked.
bool Agent::MoveToward(IntPair point, float speed) {
    // A negative speed means a jump: the passenger is put on the point at once and keeps the
    // direction.
    if (speed < 0) {
        SetPosition(point, direction);
        return true;
    }
    if (speed < LeastSpeed) speed = WalkSpeed();

    const float dx = static_cast<float>(point.x) - x;
    const float dy = static_cast<float>(point.y) - y;
    const float squaredDistance = dy * dy + dx * dx;
    // Comparing squares spares the root. A distance of zero also ends here, so the divisions below
    // can't divide by zero.
    if (speed * speed >= squaredDistance) return true;

    const float distance = std::sqrt(squaredDistance);
    // With dx 30, dy 40 and speed 5 the distance is 50 and the velocity (3, 4). Only the velocity
    // is set; the position is left as it is.
    velocityX = dx * speed / distance;
    velocityY = dy * speed / distance;
    return false;
}

void Agent::PushPath(IntPair to) {
    const IntPair from = GetPoint();
    // Paths are shifted by PathOffsetY, so someone already at the goal may stand on the point
    // itself or 7 pixels off it. Neither needs a path.
    if (from.x == to.x && (from.y == to.y || from.y == to.y + PathOffsetY)) return;

    const std::vector<IntPair> points = map.routes.FindScreenPath(floor, from, to, {0, PathOffsetY});
    for (size_t i = 1; i < points.size(); ++i) PushCommand(AgentCommand::Step(points[i]));
}

// False means that nothing was queued: either the target is no longer valid, or no route was found
// and the state is now Lost.
bool Agent::PlanNextLeg() {
    if (!HasValidTarget()) return false;

    const MapCell* cell = FindGroundCell();
    if (cell && cell->GetRegion() == targetCell->GetRegion()) {
        PlanLastLeg();
        return true;
    }
    // Legs kept from an earlier call may be out of date: the link may be gone, or the passenger
    // may be on another floor than its entry. The whole rest is dropped then and searched anew.
    if (!routeLegs.empty()) {
        const FacingAnchorEntry& next = routeLegs.front();
        if (!IsStanding(next.anchor) || next.anchor.GetEntryCell(next.way).GetFloor() != floor)
            routeLegs.clear();
    }
    // The test for a null cell must come first, since FindRoute needs the cell's region to start
    // from.
    if (!cell || (routeLegs.empty() && !FindRoute(*cell))) {
        DropPlan();
        SetState(AgentState::Lost);
        return false;
    }

    MergeLiftLegs();
    // A copy, not a reference, because the erase on the next line would leave a reference pointing
    // at the wrong leg.
    const FacingAnchorEntry leg = routeLegs.front();
    routeLegs.erase(routeLegs.begin());
    TakeLeg(leg);
    PushCommand(AgentCommand::Decide());
    return true;
}

void Agent::PlanLastLeg() {
    SetState(AgentState::Walking);
    if (HasFlag(AgentFlag::Leaving)) {
        PushCommand(AgentCommand::PathWalk(targetCell->GetScreenPoint()));
        PushCommand(AgentCommand::End());
        return;
    }
    // A platform cell whose definition has ratings is reserved as a facility, not as a platform.
    const bool isPlatform = targetCell->GetKindEx(Occupant::Excluded) == ObjectKind::Platform &&
                            !targetCell->HasDefinitionFlag(ObjectFlag::HasRatings);
    ReserveAndGo(isPlatform ? ReservationKind::Platform : ReservationKind::Facility, *targetCell);
}

// Works in two stages, first the chain of regions and then the links that join them. It is called
// with routeLegs empty, so a failure in either stage leaves it empty and gives false.
bool Agent::FindRoute(const MapCell& from) {
    const std::vector<int> regions = map.routes.FindRegionRoute(from.GetRegion(), targetCell->GetRegion());
    if (regions.empty()) return false;
    if (auto legs = map.routes.BuildLinkRoute(regions)) routeLegs = std::move(*legs);
    return !routeLegs.empty();
}

/// Of a ride through several storeys of one shaft, only the first and the last stay.
void Agent::MergeLiftLegs() {
    // Four legs A, B, C, D in one shaft shrink to A and D. After an erase the index stays, because
    // the next leg has moved into its place; the bound also covers lists of fewer than three legs.
    for (size_t i = 1; i + 1 < routeLegs.size();) {
        const FacingAnchor& middle = routeLegs[i].anchor;
        if (AreInOneShaft(routeLegs[i - 1].anchor, middle) && AreInOneShaft(middle, routeLegs[i + 1].anchor))
            routeLegs.erase(routeLegs.begin() + static_cast<ptrdiff_t>(i));
        else
            ++i;
    }
}

// A lift has to be reserved before it is used, while other links are queued directly as a ride
// from their entry cell.
void Agent::TakeLeg(const FacingAnchorEntry& leg) {
    SetState(AgentState::Walking);
    currentLink = leg.anchor;
    MapCell& entry = leg.anchor.GetEntryCell(leg.way);
    if (leg.anchor.linkType == LinkType::Lift)
        ReserveAndGo(ReservationKind::Lift, entry);
    else
        PushCommand(AgentCommand::Ride(GetRideOp(leg), {entry.GetX(), entry.GetY()}, floor));
}

}  // namespace game
