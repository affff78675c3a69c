#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/Settings.h"
#include "game/context/accounts/HistoryStore.h"
#include "game/context/accounts/Income.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/Sections.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/ids/ObjectId.h"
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
#include "game/map/storage/NewMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/effects/DrawList.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/effects/TimedSpriteAnimations.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/services/client/WebResourceClient.h"

namespace game {

namespace {

constexpr int32_t StartHour = 7;
/// The first view has the booking hall beside the status panel then, and the train that stops shows how many
/// are aboard above the line with the first hint.
constexpr vorel::IntPair CameraFromCellOrigin{95, 66};

void ForEachGameRecord(const MasterDataTables& tables, void (DataRecord::*action)()) {
    for (const Section<GameBlock>& section : GameSectionList(tables))
        for (int position = 0; position < section.table.GetSize(); ++position)
            if (DataRecord* record = section.table.FindRecord(position)) (record->*action)();
}

/// The first of them goes to the platform.
void OpenFirstLines(GameContext& context, int stage, StationZone& platform) {
    for (MapSpotDefinition& line : context.tables.lines) {
        const bool servesTown = line.reputationNeeded.at(static_cast<size_t>(stage)) > 0;
        if (servesTown && line.HasFlag(LineFlag::StartsUnlocked)) line.SetUnlocked(true);
    }
    const auto first = std::ranges::find_if(context.tables.lines, &MapSpotDefinition::IsUnlocked);
    if (first != context.tables.lines.end()) platform.SetKind(first->id);
}

void AimCameraAtGates(GameContext& context) {
    const GridMap& map = context.FirstMap();
    const MapCell* start = map.FindCellInRect(
        map.GroundFloorIndex(), [](const MapCell& cell) { return cell.GetTileId() == ObjectId::Threshold; });
    if (!start) return;
    context.game[GameInt::CursorX] = start->GetScreenX() + CameraFromCellOrigin.x;
    context.game[GameInt::CursorY] = start->GetScreenY() + CameraFromCellOrigin.y;
}

/// False when the stage has no layout, or that no platform.
bool BuildStation(GameContext& context, int stage) {
    context.SetFirstMap(CreateFromStage(context, stage));
    if (!context.FindFirstMap()) return false;
    GridMap& map = context.FirstMap();
    InitFloorsForNewGame(map);
    if (map.zones.GetStationZones().empty()) return false;

    context.game[GameInt::Points] = map.GetStageDefinition().startPoints;
    StationZone& platform = *map.zones.GetStationZones().front();
    context.formations.CreateStarterTrain(platform);
    OpenFirstLines(context, stage, platform);
    context.projects.Rebuild(UnlockProjects::Yes);
    map.RebuildRuntimeData();
    InitZoneRecordsForNewGame(map);
    AimCameraAtGates(context);
    return true;
}

}  // namespace

void Saves::ResetSessionState() {
    context.presenter.ResetFieldScreen();  // first: it names cells of the map
    context.simulation.Reset();
    context.fleet.Reset();
    context.formations.Reset();
    context.projects.Reset();
    context.history.Reset();
    context.messages.Reset();
    context.floatingSprites.Reset();
    context.services.Reset();
    context.hints.Reset();
    context.drawList.Reset();
    context.timedSprites.Reset();
    context.rewards.Reset();
    context.unreadNews.Reset();
    context.scripts.Reset();
    context.notices.Reset();
    context.income.Reset();
    context.shownFloors.Reset();
    context.stages.ResetRecentIds();
    gameStarted = autosaveRequested = false;
}

void Saves::ResetGameSections() {
    context.meter.Reset();
    ForEachGameRecord(context.tables, &DataRecord::Reset);
}

void Saves::NotifyProfileLoaded() {
    ForEachGameRecord(context.tables, &DataRecord::AfterProfileRead);
}

void Saves::EndGame() {
    ResetSessionState();
    context.SetFirstMap(nullptr);
    context.game.Install(nullptr);
}

/// Leaves a blank game in place of the running one.
void Saves::BeginGame(int stage) {
    EndGame();
    currentSlot = stage;
    context.profile[ProfileInt::CurrentStage] = stage;
    context.game.Install(GameRecord::MakeFresh());
    ResetGameSections();
}

bool Saves::NewGame(int stage) {
    BeginGame(stage);
    context.game[GameText::StationName] = context.stages.GetStageRecordName(stage);
    context.game[GameInt::Season] = ToIndex(Season::Winter);
    context.game[GameInt::SecondOfDay] = HoursToSeconds(StartHour);

    ReadProfileBlocks();
    if (context.profile.HasPlay()) NotifyProfileLoaded();
    context.unlocks.UnlockStartCategories();
    context.crew.ResetCharacterSlots();
    if (!BuildStation(context, stage)) return false;

    context.stages.BuildStageRanking();
    if (vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance(); client.IsStarted())
        client.OnNewGame();
    context.calendar.UpdatePlayTime();
    context.settings.ApplyRenderScale();
    gameStarted = true;
    return true;
}

}  // namespace game
