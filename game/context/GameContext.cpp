#include "game/context/GameContext.h"

#include "game/context/Settings.h"
#include "game/context/accounts/HistoryStore.h"
#include "game/context/accounts/Income.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/packs/Sheets.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Random.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/messages/UnreadNews.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/effects/DrawList.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/effects/TimedSpriteAnimations.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFleet.h"

namespace game {

/// Made in this order, and ended in the reverse.
struct GameContext::Members {
    explicit Members(GameContext& context) : context(context) {}

    GameContext& context;
    Profile profile;
    GameRecord game;
    Random random;
    Sheets sheets{context};
    Sounds sounds{context};
    Settings settings{context};
    Calendar calendar{context};
    Wallet wallet{context};
    HistoryStore history;
    Levels levels{context};
    Income income{context};
    Unlocks unlocks{context};
    StageRecords stages{context};
    Crew crew{context};
    Visitors visitors{context};
    Notices notices{context};
    StatusMeterPanel meter{context};
    MissionTracker missions{context};
    MasterDataTables tables{context};
    Scripts scripts{context};
    MessageQueue messages{context};
    HintMessages hints{context};
    ProjectBoard projects{context};
    RewardLists rewards{context};
    UnreadNews unreadNews{context};
    TrainServiceList services{context};
    ShownFloors shownFloors{context};
    FormationTable formations{context};
    TrainFleet fleet{context};
    FloatingSpritePool floatingSprites{context};
    TimedSpriteAnimations timedSprites{context};
    DrawList drawList{context};
    Simulation simulation{context};
    Saves saves{context};
};

GameContext::GameContext(Presenter& presenter)
    : members(std::make_unique<Members>(*this)),
      presenter(presenter),
      profile(members->profile),
      game(members->game),
      random(members->random),
      sheets(members->sheets),
      sounds(members->sounds),
      settings(members->settings),
      calendar(members->calendar),
      wallet(members->wallet),
      history(members->history),
      levels(members->levels),
      income(members->income),
      unlocks(members->unlocks),
      stages(members->stages),
      crew(members->crew),
      visitors(members->visitors),
      notices(members->notices),
      meter(members->meter),
      missions(members->missions),
      tables(members->tables),
      scripts(members->scripts),
      messages(members->messages),
      hints(members->hints),
      projects(members->projects),
      rewards(members->rewards),
      unreadNews(members->unreadNews),
      services(members->services),
      shownFloors(members->shownFloors),
      formations(members->formations),
      fleet(members->fleet),
      floatingSprites(members->floatingSprites),
      timedSprites(members->timedSprites),
      drawList(members->drawList),
      simulation(members->simulation),
      saves(members->saves) {
    if (instance) throw vorel::Error("game context: there is one already");
    instance = this;
}

GameContext::~GameContext() {
    // What lives on the map may ask for the context to the last.
    fleet.Reset();
    map.reset();
    instance = nullptr;
}

void GameContext::SetFirstMap(std::shared_ptr<GridMap> newMap) {
    map = std::move(newMap);
}

void GameContext::RaiseNoMap() {
    throw vorel::NullError("map: no game is running");
}

}  // namespace game
