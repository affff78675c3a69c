#pragma once

#include <gtest/gtest.h>

#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/RecordIds.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/FormationTable.h"
#include "tests/game/map/FiveFloors.h"

namespace game {

/// The five floors with nobody in them but those whom a test puts there: no resident comes from the street,
/// and nobody gets off the trains. There is no crew, and nobody is in season.
struct TestStation : FiveFloors {
    static constexpr int Washroom = 114, WaterTap = 112, TeaUrn = 113, CafeUnit = 130, RedCarpet = 240;
    static constexpr int Trip = 1500;  // steps that are enough to get anywhere

    TestStation() {
        for (ObjectDefinition& object : context.tables.objects) object.AddStock(20);
        for (CharacterDefinition& character : context.tables.characters) {
            character.isResident = false;
            character.season = Season::Summer;
            character.firstHour = character.lastHour = HoursPerDay;
        }
        for (int slot = 0; slot < Crew::SlotCount; ++slot) context.crew.ClearSlot(slot);
        game.Step();  // the welcome
    }

    void SetClock(int hour, int minute = 0) const {
        context.game[GameInt::SecondOfDay] = HoursToSeconds(hour) + MinutesToSeconds(minute);
    }

    RatedMapObject& Add(int definitionId, CellPosition anchor, int rotation = Down) {
        if (!Build(definitionId, anchor, rotation)) throw vorel::Error("test station: no room to build");
        return *map.RequireCell(anchor).GetOccupant();
    }

    /// The station owns them: the name expires when they have left.
    vorel::Weak<Agent> AddPassenger(CellPosition at, int character = CharacterId::DefaultTraveller) const {
        const vorel::Ref<Agent> passenger = context.visitors.CreateVisitorAgent(map, character);
        passenger->SetFloor(at.floor);
        passenger->SetPosition(map.RequireCell(at).GetScreenPoint(), Down);
        return passenger;
    }

    vorel::Weak<Agent> SendTo(const RatedMapObject& facility, CellPosition from,
                              int character = CharacterId::DefaultTraveller) const {
        const vorel::Weak<Agent> passenger = AddPassenger(from, character);
        passenger.lock()->SetTarget(*facility.GetAnchorCell());
        return passenger;
    }

    bool StepUntilEmpty(int mostSteps = 2 * Trip) {
        return game.StepUntil([&] { return map.GetAgents().empty(); }, mostSteps);
    }
};

}  // namespace game
