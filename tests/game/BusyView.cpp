#include "tests/game/BusyView.h"

#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/effects/TimedSpriteAnimations.h"
#include "tests/bot/BusyStation.h"
#include "tests/game/RichStation.h"

namespace game {

void EnterBusyStation(PlayedGame& game, int passengers, int stage) {
    game.EnterStage(stage);
    MakeBusyStation(game.GetContext(), passengers);
    game.GetContext().timedSprites.Reset();  // the dust of all that building
    CloseWindows(game);
}

void CloseAnyWindows(PlayedGame& game) {
    if (game.GetManager().CountOpenWindows() > 0) CloseWindows(game);
}

FieldScreen& GetField() {
    return PlayedGame::GetManager().GetFieldScreen();
}

void LookAtStation(PlayedGame& game) {
    const GridMap& map = game.GetContext().FirstMap();
    vorel::IntPair sum;
    int count = 0;
    for (const MapCell* cell : map.GetFloorCells(map.GroundFloorIndex())) {
        if (!cell->HasDefinitionFlag(ObjectFlag::BuildableOn)) continue;
        sum = sum + vorel::IntPair{cell->GetScreenX(), cell->GetScreenY()};
        ++count;
    }
    if (count > 0) GetField().camera.CenterOn({sum.x / count, sum.y / count});
}

void ShowFloorsAboveGround(GameContext& context) {
    const GridMap& map = context.FirstMap();
    for (int floor = map.GroundFloorIndex(); floor < map.GetFloorCount(); ++floor)
        context.shownFloors.RevealFloor(floor);
}

void SetHour(GameContext& context, int hour) {
    context.game[GameInt::SecondOfDay] = HoursToSeconds(hour);
}

}  // namespace game
