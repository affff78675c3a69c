#include "tests/bot/Audit.h"

#include <string>
#include <unordered_set>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/map/GridMap.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "tests/bot/Selections.h"
#include "tests/game/TestGame.h"

namespace game {

namespace {

constexpr int VanishingSteps = 10;
constexpr int CheckPeriod = 250;  // steps

void Require(bool condition, const char* fault, int64_t subject) {
    if (!condition) throw vorel::Error(std::string("audit: ") + fault + " (" + std::to_string(subject) + ")");
}

void CheckPlacedCounts(GameContext& context) {
    const GridMap& map = context.FirstMap();
    for (const ObjectDefinition* type : ListBuildable(context, ObjectKind::Facility)) {
        const int onMap = CountWhere(map.GetPlacedObjects(),
                                     [&](const auto& object) { return &object->GetDefinition() == type; });
        Require(type->GetPlacedCount() == onMap, "an object's count differs from the map", type->id);
    }
    for (const vorel::Ref<RatedMapObject>& object : map.GetPlacedObjects())
        for (const MapCell* cell : object->GetFootprint())
            Require(
                cell->GetOccupant() == object.get(), "an object has lost a cell", object->GetDefinition().id);
}

void CheckPlacesAndQueues(const GridMap& map) {
    std::unordered_set<int32_t> present;
    int waiting = 0;
    for (const vorel::Ref<Agent>& passenger : map.GetAgents()) {
        Require(
            present.insert(passenger->GetId()).second, "two passengers share a number", passenger->GetId());
        if (passenger->GetReservedCell()) ++waiting;
    }
    for (const vorel::Ref<RatedMapObject>& object : map.GetPlacedObjects())
        for (const int32_t user : object->ListUserIds())
            Require(present.contains(user), "a passenger who has left still holds a place", user);

    for (int floor = 0; floor < map.GetFloorCount(); ++floor)
        for (const MapCell* cell : map.GetFloorCells(floor))
            waiting -= static_cast<int>(cell->GetReservers().size());
    Require(waiting == 0, "the queues differ from those who wait", waiting);
}

}  // namespace

void Audit::Watch() {
    ++step;
    if (step % VanishingSteps == 0) CountThoseWhoGiveUp();
    if (step % CheckPeriod != 0) return;
    CheckMovement();
    CheckPlacedCounts(context);
    CheckPlacesAndQueues(context.FirstMap());
}

void Audit::CountThoseWhoGiveUp() {
    givenUp += CountWhere(context.FirstMap().GetAgents(), [](const vorel::Ref<Agent>& passenger) {
        const AgentCommand* command = passenger->HeadCommand();
        return command && command->op == AgentCommand::Op::Rise && command->counter > 0;
    });
}

void Audit::CheckMovement() {
    std::unordered_map<int32_t, Rest> now;
    for (const vorel::Ref<Agent>& passenger : context.FirstMap().GetAgents()) {
        const auto before = rests.find(passenger->GetId());
        const bool hasMoved = before == rests.end() || before->second.point != passenger->GetPoint();
        const Rest rest = hasMoved ? Rest{passenger->GetPoint(), step} : before->second;
        Require(step - rest.sinceStep < StepsPerMonth,
                "a passenger has stood still for a month",
                passenger->GetId());
        now.emplace(passenger->GetId(), rest);
    }
    rests = std::move(now);
}

}  // namespace game
