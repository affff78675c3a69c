#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Visitors.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/map/GridMap.h"
#include "game/map/zones/MapZone.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/passengers/Queues.h"

namespace game {
namespace {

using vorel::GridDirection;

constexpr int FirstArrivalHour = 6;
constexpr int LastArrivalHour = 20;

int GetFacingIntoMap(const MapCell& entrance) {
    if (entrance.GetX() == 0) return GridDirection::Right;
    if (entrance.GetX() == entrance.GetMap().GetFloorWidth(entrance.GetFloor()) - 1)
        return GridDirection::Left;
    return entrance.GetY() == 0 ? GridDirection::Down : GridDirection::Up;
}

void SendToTicketMachine(Agent& passenger, const MapCell& entrance, const RatedMapObject& machine) {
    const StationZone* platform = PickPlatform(entrance.GetMap().context, &entrance);
    if (!platform) return passenger.PushCommand(AgentCommand::End());

    passenger.SetTarget(*machine.GetAnchorCell());
    passenger.SetZoneKey(platform->GetKey());
    passenger.GetTypeDefinition().IncrementPresentCount();
}

void SendDownTheStreet(Agent& passenger, const MapCell& entrance) {
    const GridMap& map = entrance.GetMap();
    const auto isOtherEnd = [&](const MapCell* cell) {
        return cell->GetRegion() == entrance.GetRegion() && cell->GetX() != entrance.GetX();
    };
    if (const MapCell* exit =
            PickRandomOrNull(map.context.random, Filter(map.GetEntranceCells(), isOtherEnd))) {
        passenger.PushCommand(AgentCommand::PathWalk(exit->GetScreenPoint()));
        passenger.SetFlag(AgentFlag::PassingThrough);
    }
    passenger.PushCommand(AgentCommand::End());
}

}  // namespace

void Simulation::SpawnArrivingPassenger() {
    const int hour = context.calendar.CurrentHour();
    if (hour < FirstArrivalHour || hour > LastArrivalHour) return;

    GridMap& map = context.FirstMap();
    const MapCell* entrance = PickRandomOrNull(context.random, map.GetEntranceCells());
    const vorel::Ref<Agent> passenger = entrance ? context.visitors.SpawnRandomVisitor(map) : nullptr;
    if (!passenger) return;

    passenger->SetFloor(entrance->GetFloor());
    passenger->SetPosition(entrance->GetScreenPoint(), GetFacingIntoMap(*entrance));
    passenger->SetFlag(AgentFlag::Departing);
    if (const RatedMapObject* machine = PickTicketMachine(*entrance))
        SendToTicketMachine(*passenger, *entrance, *machine);
    else
        SendDownTheStreet(*passenger, *entrance);
}

}  // namespace game
