#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "game/map/routes/FacingAnchor.h"
#include "game/simulation/facilities/PendingAmount.h"
#include "game/simulation/passengers/AgentCommand.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"

namespace game {

struct CharacterDefinition;
class GameContext;
class GridMap;
class MapCell;
struct ObjectDefinition;
class RatedMapObject;
struct UseScriptRow;

/// Stored in saves.
enum class AgentFlag : int32_t {
    OnFloorLink = 0x1,
    Leaving = 0x2,    // heads for an exit; not counted as present
    CrowdPace = 0x4,  // boards a train: the more people there are, the faster
    HiddenInside = 0x8,
    Departing = 0x10,  // came from the street and pays at the gate; the others came by train
    ZoneChosen = 0x20,
    FacilityChosen = 0x40,  // on the way to an exit gate
    Satisfied = 0x80,
    PassingThrough = 0x100,  // walks from entrance to entrance; not counted as present
    ServiceGuest = 0x200,    // came with a charter
    DecidedAtNight = 0x400,
    InsideObject = 0x800,
    RidingUp = 0x1000,
    RidingDown = 0x2000,
    OnEscalator = 0x4000,
    NotDrawn = 0x8000,  // by the setting that thins the crowd
};

/// What a passenger waits for at the reserved cell. Stored in saves.
enum class ReservationKind : int32_t { None = -1, Platform = 1, Facility = 2, Lift = 3 };

/// Where a passenger is bound; also the picture of the ring under a member of the crew.
enum class DisplayCategory { Entering, Leaving, Strolling, BoundForTrain, ResidentLeaving };

/// A passenger: a point that walks the station, steered by a queue of commands. The map owns it.
class Agent : public std::enable_shared_from_this<Agent> {
public:
    /// Of one map. Only those who come with a charter are let in beyond it.
    static constexpr int MaxAgents = 2048;

    Agent(GridMap& map, int32_t id, int typeIndex);
    /// For `Read` to fill.
    explicit Agent(GridMap& map);

    // Who and where

    int32_t GetId() const { return id; }
    int GetTypeIndex() const { return typeIndex; }
    CharacterDefinition& GetTypeDefinition() const { return *type; }
    /// A celebrity who came with a charter, for the station to win.
    bool IsGuestToWin() const;
    DisplayCategory GetDisplayCategory() const;

    AgentState GetState() const { return state; }
    void SetState(AgentState newState);
    bool HasFlag(AgentFlag flag) const { return (flags & static_cast<int32_t>(flag)) != 0; }
    void SetFlag(AgentFlag flag) { flags |= static_cast<int32_t>(flag); }
    void ClearFlag(AgentFlag flag) { flags &= ~static_cast<int32_t>(flag); }

    /// Map pixels, as if on the lowest floor.
    float GetX() const { return x; }
    float GetY() const { return y; }
    vorel::IntPair GetPoint() const { return {static_cast<int32_t>(x), static_cast<int32_t>(y)}; }
    int GetDirection() const { return direction; }
    void SetPosition(vorel::IntPair point, int facing);
    int GetFloor() const { return floor; }
    void SetFloor(int floorIndex) { floor = floorIndex; }
    bool IsOnMarkedFloor() const;
    /// On an object: its anchor cell.
    MapCell* FindCellUnder() const;

    /// The platform that the passenger is bound to.
    int GetZoneKey() const { return zoneKey; }
    void SetZoneKey(int key) { zoneKey = key; }

    // Needs and satisfaction

    int32_t GetBudget() const { return budget; }
    int32_t GetSpent() const { return spent; }
    void ScaleBudget(int percent) { budget = percent * budget / 100; }
    void ScaleStamina(int percent) { stamina = percent * stamina / 100; }
    bool HasReachedNeed(int32_t gain) const;
    int EarnedPercent() const;
    bool IsEarnedFull() const { return earnedFull; }
    bool HasPendingGains() const { return !pendingGains.empty(); }
    void AddEarning(int32_t amount);

    /// For the statistics and the mission: once, on entering by a gate or getting off a train.
    void CountAsServed() const;

    // The step

    void UpdateState();
    /// False: the passenger has left, and is to be taken off the map.
    bool Tick();

    // Commands

    /// At the end of the queue; while a command runs, right behind it and those it has pushed.
    void PushCommand(const AgentCommand& command);
    void InsertFirst(const AgentCommand& command);
    const AgentCommand* HeadCommand() const { return commands.empty() ? nullptr : &commands.front(); }
    void RemoveCommand(AgentCommand::Op op);
    void ClearQueue();
    /// Two straight stretches along the grid.
    void PushCornerWalk(vorel::IntPair from, vorel::IntPair to, AgentCommand::Corner corner);

    // Target and route

    void SetTarget(MapCell& cell);
    void ClearTarget();
    MapCell* GetTargetCell() const { return targetCell; }
    /// Drops a target on which something else stands by now.
    bool HasValidTarget();
    bool IsAtTargetArea();
    /// The stairs, steps and lifts that are still to be taken.
    std::span<const FacingAnchorEntry> GetRouteLegs() const { return routeLegs; }
    /// Pushes the way to the next floor link, or to the target itself. False: there is none.
    bool PlanNextLeg();
    /// Looks for another facility, best near `lastUsed`, or turns for home.
    void DecideFromCell(MapCell* cell, RatedMapObject* lastUsed = nullptr);

    // The place in a queue

    ReservationKind GetReservationKind() const { return reservationKind; }
    MapCell* GetReservedCell() const { return reservedCell; }
    /// 0 is the front; -1: in no queue.
    int GetQueuePlace() const { return queuePlace; }
    bool IsAtQueueSpot() const { return atQueueSpot; }
    /// Also gives up the place in a facility.
    void ReleaseReservation();
    /// Forgets commands, target and reservation.
    void DropPlan();

    // For the painter

    /// The animation among the characters' poses, and its frame.
    int GetPose() const { return rowOverride.value_or(animationRow); }
    int GetFrame() const { return frame; }
    int GetAlpha() const { return alpha; }
    /// On a floor that is shown, or on stairs that lead to one: these are seen whole from either floor.
    bool IsInSight() const;
    /// Pixels above the plane of the lowest floor.
    int GroundHeight() const;
    /// Where the figure stands in the picture of the map: a little beside the passenger's own point.
    vorel::IntPair GetFeet() const;
    int GetDepth() const { return depth; }
    void UpdateDepth();

    /// `Read` expects the map to be whole: it takes the place in queue and facility again.
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    /// Whether the queue goes on in the same step.
    enum class Flow { Continue, Hold };
    enum class UsePhase : int32_t { Enter, Approach, TakePlace, Face, Use, StepBack, Leave };
    enum class UseProgress { Finished, NextPhase, Busy };
    enum class ZoneChoice { NearestAtNight, AnyTime };
    struct Use;

    MapCell* FindGroundCell() const;  // also under an object

    // AgentCommands.cpp
    bool RunCommandQueue();
    Flow RunHead();
    AgentCommand& Head() { return commands.front(); }
    Flow FinishCommand();
    bool IsHead(AgentCommand::Op op) const { return !commands.empty() && commands.front().op == op; }
    Flow DoTurn();
    Flow DoWait();
    Flow DoRise();
    void ShowRemark(int remark);
    bool IsEvery(int steps) const { return tickCount % steps == 0; }

    // AgentWalking.cpp
    float WalkSpeed() const;
    int WalkPercent() const;
    bool MoveToward(vorel::IntPair point, float speed);
    bool MoveTo(vorel::IntPair point) { return MoveToward(point, WalkSpeed()); }
    void PushPath(vorel::IntPair to);
    void PlanLastLeg();
    bool FindRoute(const MapCell& from);
    void MergeLiftLegs();
    void TakeLeg(const FacingAnchorEntry& leg);

    // AgentRiding.cpp
    Flow DoRide();
    Flow DoStair(LinkWay way);
    Flow DoCross(LinkWay way);
    Flow DoEscalator(LinkWay way);
    Flow DoPlainLink(LinkWay way);
    Flow ApproachLink(vorel::IntPair point);
    Flow FinishRide();
    Flow TurnBackFromLink();
    Flow AbortRide();
    bool IsStanding(const FacingAnchor& link) const;
    bool RideTo(vorel::IntPair point);
    bool StepOntoLink(LinkWay way);
    void StandOnLink();
    void ChangeFloorOnce(LinkWay way);
    MapCell* FindCellAhead() const;
    int StairHeight() const;
    int StairRampHeight(LinkWay way) const;
    int EscalatorDepth() const;

    // AgentWaiting.cpp
    void ReserveAndGo(ReservationKind kind, MapCell& cell);
    void Reserve(ReservationKind kind, MapCell& cell);
    void PushWayToReservation();
    Flow DoWaitAtReservation();
    void LeaveChangedCell();
    bool TakeQueuePlace();
    void LeaveLongQueue();
    Flow ServeAtFront();
    Flow WaitForTrain();
    Flow WaitForLift();
    void LeaveQueueAtNight();
    void MoveUpInQueue();
    bool UseReservedFacility();
    bool TakeUserSlot();
    bool TryBoardTrain();
    bool IsShutOutAtNight(const ObjectDefinition& definition) const;
    void Abandon();

    // AgentDecisions.cpp
    void UpdateIdle();
    void UpdateOnPlatform();
    void UpdateAtLiftDoor();
    void UpdateInLift();
    void UpdateLost();
    void RestartTowardsPlatform();
    Flow DoDecide();
    Flow DoDecideWithMood();
    bool DecideQuick();
    Mood GetMood() const;
    void DecideByMood(MapCell* cell, Mood mood);
    bool ChooseFacility(MapCell& cell, RatedMapObject* lastUsed);
    bool CanUseObject(const RatedMapObject& object) const;
    bool ChooseExitGate(MapCell* cell);
    bool ChooseZone(MapCell* cell, ZoneChoice choice);
    bool GoToZone();
    bool HeadForPlatform(MapCell* cell, ZoneChoice choice = ZoneChoice::NearestAtNight);
    bool TargetLinkedObject(const MapCell& cell);
    void GoElsewhere(MapCell* cell);
    void GoToExit();
    void GiveUp();
    void ReportGuestLeaving() const;

    // AgentUse.cpp
    Flow DoUseObject();
    UseProgress UseObjectStep();
    MapCell* GetUsableTargetCell() const;
    UseProgress EnterObject(const Use& use);
    UseProgress TakePlace(const Use& use);
    UseProgress UseAtPlace(const Use& use);
    UseProgress StepBack(const Use& use);
    UseProgress LeaveObject(const Use& use);
    UseProgress GoToPhase(UsePhase phase);
    bool RunUseScript(const Use& use);
    bool RunUseStep(const Use& use, const UseScriptRow& row);
    void PayForUse(const RatedMapObject& object);
    void EarnFromUse(const RatedMapObject& object);
    void StepOutOfObject();
    void UpdateEarnings();
    void ReportGuestWon() const;
    void TellOfGuest(const vorel::Text& news) const;
    void ShowGoodwill() const;

    // AgentStep.cpp
    void FaceAlongVelocity();
    void AdvanceFrame(int pose);
    void Move();
    void KeepApart();
    void CountCellCost();
    int CountFrames(int pose) const;

    // AgentSaving.cpp
    void ReadBody(vorel::InputStream& input);
    void ReadNeeds(vorel::InputStream& input);
    void ReadRoute(vorel::InputStream& input);
    void ReadTarget(vorel::InputStream& input);
    void ReadReservation(vorel::InputStream& input);

    GameContext& context;
    GridMap& map;
    int32_t id = 0;
    int typeIndex = 0;
    CharacterDefinition* type = nullptr;
    AgentState state = AgentState::Walking;
    int32_t flags = 0;
    int32_t tickCount = 0;

    float x = 0, y = 0;
    int floor = 0;
    int direction = 0;
    float velocityX = 0, velocityY = 0;  // pixels, in this step
    float lastVelocityX = 0, lastVelocityY = 0;
    int coastTicks = 0;  // steps in which the last movement is repeated

    std::vector<AgentCommand> commands;
    std::optional<size_t> insertCursor;  // set while a command runs

    MapCell* targetCell = nullptr;
    const ObjectDefinition* targetDefinition = nullptr;  // what stood there; outlasts the target
    MapCell* homeCell = nullptr;                         // where to go when a plan breaks; null: to an exit
    int zoneKey = 0;
    std::vector<FacingAnchorEntry> routeLegs;
    std::optional<FacingAnchor> currentLink;

    ReservationKind reservationKind = ReservationKind::None;
    MapCell* reservedCell = nullptr;
    int reservedTileId = -1;
    int reservedFacing = -1;  // -1: as the passenger arrives
    int queuePlace = -1;
    int slotIndex = -1;  // among the users of the reserved facility
    bool atQueueSpot = false;

    int32_t budget = 0;  // pennies
    int32_t stamina = 0;
    int32_t spent = 0;  // stamina used up; shown to developers
    const MapCell* lastCountedCell = nullptr;
    int32_t earned = 0;  // satisfaction
    bool earnedFull = false;
    std::vector<PendingAmount> pendingGains;
    std::vector<int32_t> usedDefinitions;  // or given up on: none is chosen twice

    int animationRow = 0;
    std::optional<int> rowOverride;  // the pose of a ride or a use, for one step
    int frame = 0;
    int alpha = 255;
    int depth = 0;
    vorel::IntPair sidestep;  // along the two axes of the grid, in pixels across the screen
};

}  // namespace game
