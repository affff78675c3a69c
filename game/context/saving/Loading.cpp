#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/Settings.h"
#include "game/context/accounts/HistoryStore.h"
#include "game/context/packs/DataFile.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/saving/Sections.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/messages/UnreadNews.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/routes/FloorLinks.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/SaveDataFile.h"

namespace game {

using vorel::Bytes;

namespace {

/// How machines name themselves that are to start without effects.
constexpr vorel::Text SilentDevice = u"silent";

void ReadBlock(const Bytes& block, auto& subject, auto read) {
    vorel::ByteArrayInputStream input(block);
    std::invoke(read, subject, input);
}

void ReadAgents(GridMap& map, vorel::InputStream& input) {
    for (int32_t left = ReadCount(input); left > 0; --left)
        map.GetAgents().emplace_back(vorel::MakeRef<Agent>(map))->Read(input);
}

Elevator* FindLiftAt(const GridMap& map, int floor, const MapCell* cell) {
    return cell ? map.links.FindElevator(floor, cell->GetX(), cell->GetY()) : nullptr;
}

void CallLiftAgain(const GridMap& map, Agent& agent) {
    if (Elevator* lift = FindLiftAt(map, agent.GetFloor(), agent.GetReservedCell())) {
        lift->Call(agent.GetFloor());
        return;
    }
    agent.DropPlan();
    agent.SetState(AgentState::Walking);
    agent.DecideFromCell(agent.FindCellUnder());
}

/// Lifts store neither their calls nor their riders.
void ReattachRidingAgents(const GridMap& map) {
    for (const vorel::Ref<Agent>& agent : map.GetAgents())
        if (agent->GetState() == AgentState::WaitingForLift) CallLiftAgain(map, *agent);
    for (const vorel::Ref<Agent>& agent : map.GetAgents()) {
        if (agent->GetState() != AgentState::InLift) continue;
        if (Elevator* lift = FindLiftAt(map, agent->GetFloor(), agent->FindCellUnder()))
            lift->AddRider(*agent);
    }
}

bool WereSavedAsOne(const Bytes& profile, int stage, const Bytes& station) {
    if (!IsProfile(profile)) return false;
    Profile parsed;
    parsed.Install(Profile::Parse(profile));
    return parsed.GetStage(stage).WasSavedWith(station);
}

}  // namespace

LoadResult Saves::LoadProfile() {
    FinishWriting();
    const LoadResult result =
        SaveFiles::OfProfile().Recover([this](const Bytes& bytes) { LoadProfile(bytes); });
    if (result == LoadResult::Restored) NameNewerStations();
    if (Succeeded(result)) SettleStations();
    return result;
}

/// An older copy of the profile doesn't know of a town that was entered since.
void Saves::NameNewerStations() {
    vorel::RunAndLogErrors<vorel::Error>([this] {
        for (int stage = 0; stage < SaveSlotCount; ++stage) {
            if (context.stages.IsStageRecordUsed(stage)) continue;
            const SaveFiles::Copy station = SaveFiles::OfStage(stage).ReadNewest();
            if (station.result == LoadResult::Loaded) context.profile.GetStage(stage).Adopt(station.bytes);
        }
        SaveFiles::OfProfile().Write(context.profile.GetRecord()->ToBytes());
    });
}

/// The player can have put a station in the place of another, and files of another game can lie about. Then
/// both copies hold what is to be played, and none but this game's stations are left. One that can't be read
/// just now waits for the next start.
void Saves::SettleStations() {
    const auto read = [](int32_t file) { return vorel::SaveDataFile::LoadData(SaveFileKind, file); };
    std::vector<int32_t> strangeFiles;
    for (int stage = 0; stage < SaveSlotCount; ++stage) {
        const SaveFiles files = SaveFiles::OfStage(stage);
        vorel::RunAndLogErrors<vorel::Error>([&] {
            const Bytes main = read(files.GetMainFile()), second = read(files.GetSecondFile());
            // One that the player has paid to start over is, until the new one is saved
            const bool isOfGame =
                context.stages.IsStageRecordUsed(stage) || context.profile.GetStage(stage).WasSavedWith(main);
            if (!std::ranges::equal(main, second) && IsSavedGame(main))
                TakeInStation(stage, main);
            else if (isOfGame && main.Length() == 0 && second.Length() > 0)  // a save was cut off
                vorel::SaveDataFile::SaveData(SaveFileKind, files.GetMainFile(), second);
            else if (!isOfGame)
                strangeFiles = Concat(strangeFiles, files.GetFiles());
        });
    }
    vorel::RunAndLogErrors<vorel::Error>([&] { SetAside(strangeFiles); });
}

/// Until its second copy is written, each start does this anew.
void Saves::TakeInStation(int stage, const Bytes& station) {
    const SaveFiles files = SaveFiles::OfStage(stage);
    const StageSummary summary = context.profile.GetStage(stage);
    if (context.stages.IsStageRecordUsed(stage))
        summary.NoteSave(station);
    else
        summary.Adopt(station);
    SetSecondAside(files);
    SaveFiles::OfProfile().Write(context.profile.GetRecord()->ToBytes());
    vorel::SaveDataFile::SaveData(SaveFileKind, files.GetSecondFile(), station);
}

void Saves::LoadProfile(const Bytes& bytes) {
    context.profile.Install(Profile::Parse(bytes));
    context.profile[ProfileInt::WasLoaded] = 1;
    context.calendar.StartPlayPeriod();  // the time since it was stored was not played
}

void Saves::CreateFreshProfile() {
    context.profile.Install(Profile::MakeFresh());
    if (vorel::GameConfig::AskHostAtStart && vorel::GameConfig::DeviceText.StartsWith(SilentDevice))
        context.profile[ProfileInt::SoundVolume] = 0;
}

bool Saves::BeginAnew() {
    FinishWriting();
    if (!vorel::RunAndLogErrors<vorel::Error>(SetSavesAside)) return false;
    CreateFreshProfile();
    NameSavedStations(context.profile);
    return true;
}

/// A profile with which no game was saved yet has empty blocks.
void Saves::ReloadProfileSections() {
    for (const auto& [table, block] : ProfileSectionList(context.tables))
        if (context.profile[block].Length() > 0) ReadSection(table, StateOf::Profile, context.profile[block]);
}

void Saves::ReadProfileBlocks() {
    // Only the profile knows of these, and it may be another than that of the last game.
    context.missions.Reset();
    for (MissionDefinition& mission : context.tables.missions) mission.Reset();
    for (HintDefinition& hint : context.tables.hints) hint.Reset();

    ReloadProfileSections();
    if (const Bytes& block = context.profile[ProfileBlock::MissionTracker]; block.Length() > 0)
        ReadBlock(block, context.meter, &StatusMeterPanel::ReadProfileState);
    if (const Bytes& block = context.profile[ProfileBlock::Rewards]; block.Length() > 0)
        ReadBlock(block, context.rewards, &RewardLists::ReadProfileEntries);
}

LoadResult Saves::Continue() {
    return Enter(context.profile[ProfileInt::LastSavedStage], Start::WhereLeft);
}

LoadResult Saves::EnterStage(int stage, Start start) {
    const LoadResult result = Enter(stage, start);
    if (Succeeded(result)) RequestAutosave();
    return result;
}

LoadResult Saves::Enter(int stage, Start start) {
    StoreProfile();
    if (!vorel::RunAndLogErrors<vorel::Error>([&] { GiveUpUnsavedPlay(stage); }))
        return LoadResult::Unreadable;
    const bool isSaved = start == Start::WhereLeft && context.stages.IsStageRecordUsed(stage);
    const LoadResult result = isSaved ? LoadStage(stage) : StartStage(stage);
    if (!Succeeded(result)) {
        EndGame();
        return result;
    }
    context.presenter.LoadBackground(context.calendar.CurrentSeason());
    return result;
}

/// What was received from the server goes with the purse.
void Saves::LoadEarnings() {
    vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance();
    if (!client.IsStarted()) return;
    vorel::RunAndLogErrors<vorel::Error>(
        [&] { client.LoadEarnings(context.profile[ProfileBlock::WebClient]); });
}

LoadResult Saves::LoadStage(int stage) {
    const LoadResult result =
        SaveFiles::OfStage(stage).Recover([&](const Bytes& bytes) { LoadCopy(stage, bytes); });
    if (!Succeeded(result)) {
        refusedStages.insert(stage);
        return result;
    }
    refusedStages.erase(stage);
    if (context.stages.GetStageRecord(stage)[StageInt::SaveDate] == StageSummary::SavedElsewhere)
        context.unlocks.UnlockFromStation();
    return result;
}

/// When only the one before is left of the station or of the profile, the other goes back with it: else coins
/// would be lost, or come back. Only what the player has put back belongs to no profile.
void Saves::LoadCopy(int stage, const Bytes& station) {
    const SaveFiles files = SaveFiles::OfStage(stage);
    const StageSummary summary = context.profile.GetStage(stage);
    if (summary.WasSavedWith(station) || std::ranges::equal(station, files.ReadPutBack()))
        return LoadGame(stage, station);
    if (summary.WasSavedWith(files.ReadBackup()))
        throw vorel::Error("saves: this copy of the station is newer than the profile");

    const Bytes profileBefore = SaveFiles::OfProfile().ReadBackup();
    if (!WereSavedAsOne(profileBefore, stage, station)) return LoadGame(stage, station);
    const Profile newer = context.profile;
    LoadProfile(profileBefore);
    try {
        LoadGame(stage, station);
    } catch (...) {
        context.profile = newer;
        throw;
    }
    SaveFiles::OfProfile().GoBackTo(profileBefore);
    LoadEarnings();
    StoreProfile();  // the account may be newer
}

LoadResult Saves::StartStage(int stage) {
    LoadResult result = LoadResult::Damaged;  // in what the profile holds of the tables
    vorel::RunAndLogErrors<vorel::Error>(
        [&] { result = NewGame(stage) ? LoadResult::Started : LoadResult::NoMap; });
    if (result == LoadResult::Started) vorel::RunAndLogErrors<vorel::Error>([&] { TakeOverEarnings(stage); });
    return result;
}

/// What the player had not been given yet in the station that this one replaces.
void Saves::TakeOverEarnings(int stage) {
    const SaveFiles::Copy former = SaveFiles::OfStage(stage).ReadNewest();
    if (former.result != LoadResult::Loaded) return;
    if (!context.profile.GetStage(stage).WasSavedWith(former.bytes)) return;  // it is another game's
    GameRecord game;
    game.Install(GameRecord::Parse(former.bytes));
    ReadNews(game);
    StatusMeterPanel formerMeter(context);  // whose block also has the notices that are still passing
    ReadBlock(game[GameBlock::StatusMeter], formerMeter, &StatusMeterPanel::ReadGameState);
    context.messages.DeliverNotices();
    context.messages.Reset();
    context.notices.Reset();
    context.services.Reset();
    context.rewards.KeepEarnings();
    context.unreadNews.KeepEarnings();
}

void Saves::LoadGame(int stage, const Bytes& bytes) {
    const vorel::Ref<vorel::TypedRecord> record = GameRecord::Parse(bytes);
    BeginGame(stage);
    context.game.Install(record);
    ReadProfileBlocks();
    ReadGameBlocks();
    SettleLoadedGame();

    // The next save makes them all anew.
    for (Bytes& block : record->ByteArrays()) block = Bytes(0);
    gameStarted = true;
}

void Saves::ReadGameBlocks() {
    const GameRecord& game = context.game;
    for (const auto& [table, block] : GameSectionList(context.tables))
        ReadSection(table, StateOf::Game, game[block]);

    context.SetFirstMap(vorel::MakeRef<GridMap>(context));
    GridMap& map = context.FirstMap();
    ReadBlock(game[GameBlock::Map], map, &GridMap::Read);
    CheckRange(map.GetStageIndex(), currentSlot, currentSlot, "the town of this station");

    ReadBlock(game[GameBlock::Trains], context.fleet, &TrainFleet::Read);
    context.history.Read(game[GameBlock::History]);
    ReadBlock(game[GameBlock::Crew], context.crew, &Crew::Read);
    ReadBlock(game[GameBlock::StatusMeter], context.meter, &StatusMeterPanel::ReadGameState);
    ReadBlock(game[GameBlock::ProjectBoard], context.projects, &ProjectBoard::Read);
    ReadBlock(game[GameBlock::ScriptRequests], context.scripts, &Scripts::ReadRequests);
    ReadNews(game);

    map.RebuildRuntimeData();  // passengers come onto the finished map
    ReadBlock(game[GameBlock::Agents], map, ReadAgents);
    if (vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance(); client.IsStarted())
        client.LoadGameState(game[GameBlock::WebClient]);
}

void Saves::ReadNews(const GameRecord& game) {
    ReadBlock(game[GameBlock::Rewards], context.rewards, &RewardLists::ReadGameEntries);
    if (const Bytes& block = game[GameBlock::UnreadNews]; block.Length() > 0)  // older saves have none
        ReadBlock(block, context.unreadNews, &UnreadNews::Read);
}

/// Makes anew what a save doesn't hold.
void Saves::SettleLoadedGame() {
    ReattachRidingAgents(context.FirstMap());
    context.stages.ReadRecentIds();
    context.visitors.RecountCharactersOnMap();
    context.projects.ReapplyCharacterBonuses();
    context.calendar.StartPlayPeriod();
    context.settings.ApplyRenderScale();
    context.visitors.ApplyAgentMarking();
    context.levels.RestorePointsFloor();

    context.game[GameText::StationName] = context.stages.GetCurrentStageRecordName();
    context.profile[ProfileInt::WasLoaded] = 1;
    context.profile[ProfileInt::LightingWasOn] = context.settings.IsLightingOff() ? 0 : 1;
    if (!context.unlocks.IsCategoryUnlocked(MenuEntry::Facilities))
        context.unlocks.UnlockCategory(MenuEntry::Facilities, NewMark::Yes);
}

}  // namespace game
