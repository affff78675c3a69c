/*
 * Carries passengers over stairs, steps, escalators and plain links, and works out how high and
 * how deep they are drawn meanwhile. DoRide needs currentLink to be set and hands the command to
 * the handler of its kind, which goes by the phase kept in the command. ApproachLink puts a walk
 * in front of the ride, RideTo moves the passenger and begins the next phase on arrival, and
 * FinishRide clears the flags and the link. The flag OnFloorLink, set on the way, tells
 * GroundHeight, UpdateDepth and IsInSight that the link counts and not just the cell beneath.
 */
#include <algorithm>
#include <array>
#include <cstdlib>

#include "game/context/GameContext.h"
#include "game/data/ids/Pose.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/routes/UpperEnd.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {
namespace {

using vorel::GridDirection;
using vorel::IntPair;
using Op = AgentCommand::Op;
using ByFacing = FacingAnchor::ByFacing;

// The phases of a ride. An escalator has one more: the walk from before it to its first step.
enum : int32_t { Approaching, Crossing };
// Shares its numbers with the enum above: phase 1 is Crossing on stairs and Mounting on an
// escalator. A ride is over at 2 on stairs and at 3 on an escalator. Phases are stored in saves,
// so the numbers must stay.
enum : int32_t { Mounting = 1, Riding };

constexpr int LinkHeight = 12;  // of the floor on which stairs and steps stand

// Where a ride begins, from the centre of the cell before the link
constexpr ByFacing ClimbNudges{{{-7, -4}, {7, -4}, {7, 4}, {-7, 4}}};
constexpr ByFacing StairDescentNudges{{{0, 0}, {0, 0}, {-7, -4}, {7, -4}}};
constexpr ByFacing EscalatorDescentNudges{{{0, 0}, {-7, -4}, {-7, -4}, {7, -4}}};

// The two ends of a walk over steps, from the centres of their cells
constexpr IntPair StepsFoot{0, 7};
constexpr IntPair StepsHead{11, 9};

// Who is on stairs belongs to the other floor beyond this point, from the centre of the second cell passed
constexpr ByFacing ClimbThresholds{{{0, 0}, {-15, -7}, {15, -7}, {-15, -7}}};
constexpr ByFacing DescentThresholds{{{30, -15}, {0, 0}, {0, 0}, {-30, -15}}};

/// A stretch of stairs: its length across the screen, and its rise.
struct Flight {
    int length, rise;
};
using Flights = std::array<Flight, 4>;
// Both tables cover 114 pixels across and rise by 90 in all, and differ in how the flights and
// landings share them.
constexpr Flights FlightsTowardsViewer{{{42, 40}, {20, 6}, {42, 40}, {10, 4}}};
constexpr Flights FlightsAwayFromViewer{{{46, 40}, {14, 4}, {46, 40}, {8, 6}}};

// Across the screen from the centre of the lowest cell to the first step, by the facing of the stairs
constexpr std::array<int, 4> FirstStepGoingUp{7, 22, -8, -22};
constexpr std::array<int, 4> FirstStepGoingDown{15, 7, -22, -7};

/// The grid direction in which one walks. The facing of stairs is the side of their foot.
int GetHeading(const FacingAnchor& link, LinkWay way) {
    return way == LinkWay::Up ? Opposite(link.facing) : link.facing;
}

IntPair GetPointBeside(const MapCell& cell, IntPair cells) {
    return CellToScreenPoint(cell.GetX() + cells.x, cell.GetY() + cells.y);
}

IntPair GetApproachPoint(const FacingAnchor& link, LinkWay way, const ByFacing& descentNudges) {
    const bool up = way == LinkWay::Up;
    const ByFacing& offsets = up ? FacingAnchor::ClimbApproachOffsets : FacingAnchor::DescendApproachOffsets;
    // Stairs and escalators are climbed from the same points. They differ only in where a descent
    // begins, which the caller passes in.
    return GetPointBeside(link.GetEntryCell(way), offsets[link.facing]) +
           (up ? ClimbNudges : descentNudges)[link.facing];
}

bool HasPassedMiddleOfStairs(const FacingAnchor& link, LinkWay way, float x, float y) {
    const auto [dx, dy] = GridDirection::NeighbourOffsets[GetHeading(link, way)];
    const IntPair threshold = GetPointBeside(link.GetEntryCell(way), {dx, dy}) +
                              (way == LinkWay::Up ? ClimbThresholds : DescentThresholds)[link.facing];
    // The factors give the sign of the movement on the screen. For a heading of (1, 0) both are 1,
    // so the passenger must be right of and below the threshold. For (0, 1) they are -1 and 1, so
    // left of and below it. Exactly on it does not count.
    const float beyondX = (x - static_cast<float>(threshold.x)) * static_cast<float>(dx - dy);
    const float beyondY = (y - static_cast<float>(threshold.y)) * static_cast<float>(dx + dy);
    return beyondX > 0 && beyondY > 0;
}

bool HasPassedMiddleOfEscalator(const FacingAnchor& link, LinkWay way, const MapCell& reached) {
    const MapCell& entry = link.GetEntryCell(way);
    const auto [dx, dy] = GridDirection::NeighbourOffsets[GetHeading(link, way)];
    // Cells covered along the heading; movement to the side adds nothing. Going up takes two of
    // them, going down one.
    const int cells = (reached.GetX() - entry.GetX()) * dx + (reached.GetY() - entry.GetY()) * dy;
    return cells > (way == LinkWay::Up ? 1 : 0);
}

/// Where a ride on an escalator begins or ends.
IntPair GetRidePoint(const FacingAnchor& link, LinkWay way, RideEnd end) {
    // The top is the end of a ride up and the start of a ride down. Its point lies 12 pixels
    // further down the screen.
    const bool isTop = (way == LinkWay::Up) == (end == RideEnd::End);
    return link.GetUseScreenPoint(way, end) +
           FacingAnchor::GetAnchorOffset(link.facing, way, end, link.GetDefinition()) +
           IntPair{0, isTop ? LinkHeight : 0};
}

int GetRise(const Flights& flights, int distance) {
    int rise = 0;
    for (const Flight& flight : flights) {
        // At a distance of 50 towards the viewer, the first flight is given 50 of its 42 pixels,
        // the second 8 of 20 and the third -34 of 42. The sum relies on EaseValue keeping to its
        // end values outside the length.
        rise += vorel::IntCurveMath::EaseValue(0, flight.rise, flight.length, distance, 0);
        distance -= flight.length;
    }
    return rise;
}

}  // namespace

Agent::Flow Agent::DoRide() {
    const auto ride = [this](Flow (Agent::*handler)(LinkWay), LinkWay way) {
        if (!currentLink) return AbortRide();
        // Whoever is on the link already finishes the ride without the test. Before that, a link
        // that has been removed or turned sends the passenger back.
        return HasFlag(AgentFlag::OnFloorLink) || IsStanding(*currentLink) ? (this->*handler)(way)
                                                                           : TurnBackFromLink();
    };
    switch (Head().op) {
        case Op::StairUp:
            return ride(&Agent::DoStair, LinkWay::Up);
        case Op::StairDown:
            return ride(&Agent::DoStair, LinkWay::Down);
        // Crossing has no up or down of its own. Forward borrows the way up, from the lower entry
        // cell.
        case Op::CrossForward:
            return ride(&Agent::DoCross, LinkWay::Up);
        case Op::CrossBack:
            return ride(&Agent::DoCross, LinkWay::Down);
        case Op::EscalatorUp:
            return ride(&Agent::DoEscalator, LinkWay::Up);
        case Op::EscalatorDown:
            return ride(&Agent::DoEscalator, LinkWay::Down);
        case Op::LinkUp:
            return ride(&Agent::DoPlainLink, LinkWay::Up);
        case Op::LinkDown:
            return ride(&Agent::DoPlainLink, LinkWay::Down);
        default:
            // The command is not removed, so the queue stands still until something else changes
            // it.
            return Flow::Hold;  // `Halt`, and what no version knows
    }
}

/// A route outlasts the stairs that it was planned over.
bool Agent::IsStanding(const FacingAnchor& link) const {
    const MapCell* anchor = map.GetCell(link.position);
    if (!anchor || anchor->GetTileId() != link.definitionId || anchor->IsFootprintPart()) return false;
    // Stairs rebuilt on the same cell with another facing have the same tile, but their ends lie
    // elsewhere.
    return link.linkType != LinkType::Stairs ||
           anchor->GetRotation() == StairsRotation::OfLowerEnd(link.facing);
}

Agent::Flow Agent::DoStair(LinkWay way) {
    const FacingAnchor& link = *currentLink;
    if (Head().phase == Approaching) return ApproachLink(GetApproachPoint(link, way, StairDescentNudges));
    // This resets currentLink, so the reference above must not be used afterwards.
    if (Head().phase != Crossing) return FinishRide();

    StepOntoLink(way);
    const ByFacing& exitOffsets =
        way == LinkWay::Up ? FacingAnchor::ClimbExitPixelOffsets : FacingAnchor::DescendExitPixelOffsets;
    const bool arrived = RideTo(link.GetExitCell(way).GetScreenPoint() + exitOffsets[link.facing]);
    // Arrival changes the floor even if the threshold was never seen to be passed.
    if (arrived || HasPassedMiddleOfStairs(link, way, x, y)) ChangeFloorOnce(way);
    return Flow::Hold;
}

Agent::Flow Agent::DoCross(LinkWay way) {
    const FacingAnchor& link = *currentLink;
    const bool up = way == LinkWay::Up;
    if (Head().phase == Approaching)
        return ApproachLink(link.GetEntryCell(way).GetScreenPoint() + (up ? StepsFoot : StepsHead));
    if (Head().phase != Crossing) return FinishRide();

    RideTo(link.GetExitCell(way).GetScreenPoint() + (up ? StepsHead : StepsFoot));
    // Going back looks one movement ahead, so the flag comes before the cell is entered. The floor
    // is not changed on steps.
    if (up ? FindGroundCell() == link.lowerEntryCell : FindCellAhead() == link.lowerExitCell)
        SetFlag(AgentFlag::OnFloorLink);
    return Flow::Hold;
}

Agent::Flow Agent::DoEscalator(LinkWay way) {
    const FacingAnchor& link = *currentLink;
    switch (Head().phase) {
        case Approaching:
            // Set before the walk to the escalator, and kept until FinishRide. EscalatorDepth
            // reads the lane from RidingUp.
            SetFlag(way == LinkWay::Up ? AgentFlag::RidingUp : AgentFlag::RidingDown);
            SetFlag(AgentFlag::OnEscalator);
            return ApproachLink(GetApproachPoint(link, way, EscalatorDescentNudges));
        case Mounting:
            RideTo(GetRidePoint(link, way, RideEnd::Start));
            return Flow::Hold;
        case Riding: {
            // In the step that comes onto the escalator the walking pose is kept. In the others
            // the passenger stands and is carried.
            if (!StepOntoLink(way)) StandOnLink();
            const bool arrived = RideTo(GetRidePoint(link, way, RideEnd::End));
            const MapCell* ahead = FindCellAhead();
            if (arrived || (ahead && HasPassedMiddleOfEscalator(link, way, *ahead))) ChangeFloorOnce(way);
            return Flow::Hold;
        }
        default:
            return FinishRide();
    }
}

Agent::Flow Agent::DoPlainLink(LinkWay way) {
    const FacingAnchor& link = *currentLink;
    if (Head().phase == Approaching) return ApproachLink(GetPointBeside(link.GetEntryCell(way), {1, 0}));
    if (Head().phase != Crossing) return FinishRide();

    if (!StepOntoLink(way)) StandOnLink();
    // The floor changes on arrival and not halfway, as there is no middle to pass here.
    if (RideTo(link.GetExitCell(way).GetScreenPoint())) ChangeFloorOnce(way);
    return Flow::Hold;
}

Agent::Flow Agent::ApproachLink(IntPair point) {
    // Must come before the insertion, after which the head is the walk and no longer the ride.
    // When the walk is done, the ride is at the head again with its next phase.
    ++Head().phase;
    InsertFirst(AgentCommand::PathWalk(point));
    return Flow::Hold;
}

/// Arriving begins the next phase, without a halt in the walk.
bool Agent::RideTo(IntPair point) {
    if (!MoveTo(point)) return false;
    ++Head().phase;
    coastTicks = 1;
    return true;
}

/// True in the step in which the passenger comes onto the link.
bool Agent::StepOntoLink(LinkWay way) {
    if (HasFlag(AgentFlag::OnFloorLink)) return false;
    const int startFloor = Head().value;
    // Looks on the floor where the ride began, as the passenger's own floor may change on the way.
    // Going down there is no such test, and the first call already counts.
    if (way == LinkWay::Up && map.CellAtScreenPoint(startFloor, x, y) != currentLink->lowerEntryCell)
        return false;
    SetFlag(AgentFlag::OnFloorLink);
    return true;
}

void Agent::StandOnLink() {
    // The standing rows follow one another by direction, so the facing is simply added.
    rowOverride = Pose::Stand + direction;
    AdvanceFrame(*rowOverride);
}

void Agent::ChangeFloorOnce(LinkWay way) {
    // May run in several steps of one ride, and sets the same floor each time.
    floor = currentLink->GetExitCell(way).GetFloor();
}

MapCell* Agent::FindCellAhead() const {
    return map.CellAtScreenPoint(floor, x + velocityX, y + velocityY);
}

Agent::Flow Agent::FinishRide() {
    // A flag left behind would give the passenger the height and depth of a link that is no longer
    // there.
    for (const AgentFlag flag :
         {AgentFlag::OnFloorLink, AgentFlag::OnEscalator, AgentFlag::RidingUp, AgentFlag::RidingDown})
        ClearFlag(flag);
    currentLink.reset();
    return FinishCommand();
}

/// The decision that follows every ride plans another route.
Agent::Flow Agent::TurnBackFromLink() {
    routeLegs.clear();
    // Finishing lets the next command in the queue run within the same call.
    return FinishRide();
}

Agent::Flow Agent::AbortRide() {
    DropPlan();
    SetState(AgentState::Walking);
    DecideFromCell(FindCellUnder());
    // Holds without finishing, as the head may by now belong to the new plan.
    return Flow::Hold;
}

bool Agent::IsInSight() const {
    if (IsOnMarkedFloor()) return true;
    if (!currentLink || !HasFlag(AgentFlag::OnFloorLink)) return false;
    // On a link the passenger passes between two floors, and is seen if either of them is shown.
    return std::ranges::any_of(
        std::array{currentLink->lowerEntryCell, currentLink->upperExitCell},
        [&](const MapCell* end) { return context.shownFloors.IsFloorShown(end->GetFloor()); });
}

int Agent::GroundHeight() const {
    const int floorHeight = map.FloorOffsetPixels(floor);
    const MapCell* cell = FindGroundCell();
    if (!cell) return floorHeight;

    if (currentLink && HasFlag(AgentFlag::OnFloorLink)) {
        // StairHeight serves escalators as well. Links that are neither stairs nor doors fall
        // through to the ground beneath.
        if (currentLink->linkType == LinkType::Stairs) return StairHeight();
        if (currentLink->linkType == LinkType::Door) return floorHeight + LinkHeight;
    }
    // A part standing on the cell decides before the ground of the cell does.
    if (const ObjectDefinition* beneath = cell->GetPartDefinition()) return floorHeight + beneath->height;

    const ObjectDefinition& ground = cell->CellDefinition();
    const bool isInDoorway = ground.kind == ObjectKind::Track && HasFlag(AgentFlag::CrowdPace);
    return floorHeight + ground.height + (isInDoorway ? LinkHeight : 0);
}

int Agent::StairHeight() const {
    const FacingAnchor& link = *currentLink;
    // Read from the facing and not from the command. Any direction but the heading up counts as
    // down.
    const LinkWay way = direction == GetHeading(link, LinkWay::Up) ? LinkWay::Up : LinkWay::Down;
    const MapCell& foot = way == LinkWay::Up ? *link.lowerEntryCell : *link.lowerExitCell;
    const int footHeight = map.FloorOffsetPixels(foot.GetFloor()) + LinkHeight;
    if (link.GetDefinition().HasFlag(ObjectFlag::Escalator)) return footHeight + StairRampHeight(way);

    const int firstStep =
        foot.GetScreenPoint().x + (way == LinkWay::Up ? FirstStepGoingUp : FirstStepGoingDown)[link.facing];
    const bool towardsViewer = link.facing == GridDirection::Up || link.facing == GridDirection::Left;
    // The distance is measured from the foot whichever way one walks, so one table serves for
    // climbing and descending.
    return footHeight + GetRise(towardsViewer ? FlightsTowardsViewer : FlightsAwayFromViewer,
                                std::abs(GetPoint().x - firstStep));
}

/// How high an escalator has carried the passenger, or has yet to carry down.
int Agent::StairRampHeight(LinkWay way) const {
    const int start = GetRidePoint(*currentLink, way, RideEnd::Start).x;
    const int length = std::abs(GetRidePoint(*currentLink, way, RideEnd::End).x - start);
    const int ridden = std::abs(GetPoint().x - start);
    // With 30 of 100 pixels ridden, the height is that of 30 on the way up and that of 70 on the
    // way down.
    return vorel::IntCurveMath::EaseValue(
        0, map.FloorOffsetPixels(1), length, way == LinkWay::Up ? ridden : length - ridden, 0);
}

/// The upper flight is drawn with its own floor, and would cover those who are still below it.
static bool IsBeforeUpperFlight(const FacingAnchor& link, int height) {
    constexpr int HeadReachesIt = 20;
    const bool climbsAway = link.facing == GridDirection::Right || link.facing == GridDirection::Down;
    const MapCell& foot = *link.lowerEntryCell;
    // True from 12 + 20 = 32 pixels above the floor of the foot.
    return link.linkType == LinkType::Stairs && climbsAway &&
           height >= foot.GetMap().FloorOffsetPixels(foot.GetFloor()) + LinkHeight + HeadReachesIt;
}

/// Between the balustrades of the lane.
int Agent::EscalatorDepth() const {
    constexpr int FarLane = 100, NearLane = 600;
    const FacingAnchor& link = *currentLink;
    const LinkWay way = HasFlag(AgentFlag::RidingUp) ? LinkWay::Up : LinkWay::Down;
    // The second test moves the passenger to the upper end while the floor is still the lower one.
    const bool isAtUpperEnd =
        floor != link.lowerEntryCell->GetFloor() || IsBeforeUpperFlight(link, GroundHeight());
    const MapCell* end = isAtUpperEnd ? FindUpperEnd(link) : nullptr;
    // Also the fallback when no upper end is found.
    if (!end) end = &link.lowerEntryCell->GetAnchorCell();

    const bool upLaneIsNear = link.facing == GridDirection::Up || link.facing == GridDirection::Right;
    // With the facing Up or Right, those who ride up get 600 and those who ride down 100. With the
    // other two facings it is the reverse.
    return end->GetDrawKey() - StairRampHeight(way) +
           (upLaneIsNear == (way == LinkWay::Up) ? NearLane : FarLane);
}

void Agent::UpdateDepth() {
    const bool isOnLink = currentLink && HasFlag(AgentFlag::OnFloorLink);
    if (isOnLink && HasFlag(AgentFlag::OnEscalator)) {
        depth = EscalatorDepth();
        return;
    }
    // Off the upper flight, the cell is looked up 4 pixels below the passenger's point.
    const MapCell* cell = isOnLink && IsBeforeUpperFlight(*currentLink, GroundHeight())
                              ? FindUpperEnd(*currentLink)
                              : map.CellAtScreenPointAnchored(floor, x, y + 4);
    // Without a cell the last depth stays.
    if (cell) depth = cell->GetDrawKeyAt(GetFeet().y);
}

}  // namespace game
