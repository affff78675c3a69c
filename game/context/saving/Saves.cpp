#include "game/context/saving/Saves.h"

#include <chrono>
#include <new>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/accounts/HistoryStore.h"
#include "game/context/packs/Sheets.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/saving/Sections.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/Formatting.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/messages/UnreadNews.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::Bytes;
using vorel::DebugLog;
using vorel::OutputStream;
using vorel::Text;

namespace {

/// What `write` makes of its subject.
Bytes ToBlock(const auto& subject, auto write) {
    vorel::ByteArrayOutputStream output;
    std::invoke(write, subject, output);
    return output.ToByteArray();
}

void WriteAgents(const GridMap& map, OutputStream& output) {
    WriteCount(output, map.GetAgents().size());
    for (const vorel::Ref<Agent>& agent : map.GetAgents()) agent->Write(output);
}

void WriteAtlasListing(const vorel::TextureAtlas& atlas, OutputStream& output) {
    BinarySerializer::WriteInt32(output, atlas.PageCount());
    for (int32_t number = 0; number < atlas.PageCount(); ++number) {
        const vorel::TextureAtlasPage* page = atlas.GetPage(number);
        BinarySerializer::WriteInt32(output, number);
        BinarySerializer::WriteString(output, page ? page->BuildIndexLines() : Text(u""));
    }
}

// What a profile holds beside the play

constexpr ProfileInt Preferences[] = {
    ProfileInt::DataVersion,
    ProfileInt::DownloadFlags,
    ProfileInt::DownloadVersion,
    ProfileInt::MusicVolume,
    ProfileInt::SoundVolume,
    ProfileInt::StartsUntilVersionCheck,
    ProfileInt::Orientation,
    ProfileInt::SpareSetting,
    ProfileInt::BannerHidden,
    ProfileInt::FastSpeed,
    ProfileInt::CompactFloorButtons,
    ProfileInt::LightingWasOn,
    ProfileInt::CrowdThinning,
    ProfileInt::DepthSorting,
    ProfileInt::AutosaveOff,
    ProfileInt::BriefNotices,
};
constexpr ProfileText Logs[] = {ProfileText::Log, ProfileText::LastSaveFailure};
constexpr ProfileBlock PictureBlocks[] = {ProfileBlock::AtlasListing, ProfileBlock::AtlasIndex};

bool WasEverStored(const Profile& profile) {
    return profile[ProfileInt::FirstSavedVersion] != -1;
}

void CopyAllButPlay(const Profile& from, const Profile& to) {
    if (!WasEverStored(from)) return;  // the player has chosen nothing in it yet
    for (const ProfileInt slot : Preferences) to[slot] = from[slot];
    for (const ProfileText slot : Logs) to[slot] = from[slot];
    for (const ProfileBlock slot : PictureBlocks) to[slot] = from[slot];
}

}  // namespace

Saves::~Saves() {
    if (pendingWrite.valid()) pendingWrite.wait();
}

void Saves::LockedStep() {
    WriteProfile();
}

void Saves::MainThreadRun(Task) {
    SaveGameWithRetry();
}

bool Saves::StoreProfile() {
    bool written = false;
    RunOnMainThread([&] { written = WriteProfile(); });
    return written;
}

bool Saves::WriteProfile() {
    FinishWriting();
    const bool isWritten = vorel::RunAndLogErrors([this] {
        const Bytes bytes = MakeProfileBytesToStore();
        SaveFiles::OfProfile().Write(bytes);
        SaveFiles::OfProfile().WritePlatformCopy(bytes);
    });
    if (!isWritten) NoteFailure();
    return isWritten;
}

Bytes Saves::MakeProfileBytesToStore() {
    const bool holdsUnsavedPlay = context.game.IsRunning() || !WasEverStored(context.profile);
    const Profile stored = holdsUnsavedPlay ? ReadStoredProfile() : Profile();
    return stored.IsLoaded() ? stored.GetRecord()->ToBytes() : MakeProfileBytes();
}

/// With all that isn't play as it is now. What was received from the server is saved with the purse that it
/// went into, or not at all. Not loaded: none is stored.
Profile Saves::ReadStoredProfile() {
    Profile stored;
    const auto parse = [&](const Bytes& bytes) { stored.Install(Profile::Parse(bytes)); };
    if (SaveFiles::OfProfile().Recover(parse) == LoadResult::Unreadable)
        throw vorel::IoError("profile: the stored one can't be read, so it isn't replaced");
    if (!stored.IsLoaded()) return stored;

    GatherProgramBlocks();
    CopyAllButPlay(context.profile, stored);
    Bytes& clientState = stored[ProfileBlock::WebClient];
    if (vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance(); client.IsStarted())
        clientState = client.SaveStateWithEarningsOf(clientState);
    return stored;
}

/// Whose station could not be saved may leave it all the same, and finds it as it was. So the purse must be
/// as it was too, or what was paid since would be lost.
void Saves::GiveUpUnsavedPlay(int nextStage) {
    if (!context.game.IsRunning() || !WasEverStored(context.profile)) return;
    const Profile saved = ReadStoredProfile();
    if (!saved.IsLoaded()) return;
    saved.GetStage(nextStage)[StageInt::Unlocked] = context.profile.GetStage(nextStage)[StageInt::Unlocked];
    context.profile = saved;
    LoadEarnings();
}

void Saves::GatherProgramBlocks() {
    const Profile& profile = context.profile;
    if (vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance(); client.IsStarted())
        profile[ProfileBlock::WebClient] = client.SaveState();
    profile[ProfileBlock::AtlasListing] = ToBlock(vorel::TextureAtlas::Instance(), WriteAtlasListing);
}

Bytes Saves::MakeProfileBytes() {
    GatherProgramBlocks();
    if (!WasEverStored(context.profile)) context.profile[ProfileInt::FirstSavedVersion] = DataVersion;
    return context.profile.GetRecord()->ToBytes();
}

bool Saves::SaveGameWithRetry() {
    return Save(Writing::Now);
}

void Saves::RunRequestedAutosave() {
    if (!autosaveRequested || !context.settings.IsAutosaveOn()) return;
    autosaveRequested = false;
    Save(Writing::OnWorker);
}

bool Saves::Save(Writing writing) {
    FinishWriting();
    try {
        try {
            SaveGame(writing);
        } catch (const std::bad_alloc&) {
            context.sheets.ReleaseRegisteredTextures();
            SaveGame(writing);
        }
    } catch (const std::exception& error) {
        ReportFailedSave(error);
        return false;
    }
    isCheckDue = savesChecked;
    return true;
}

void Saves::SaveGame(Writing writing) {
    saveStep = 0;
    if (!WasEverStored(context.profile) && context.stages.CountUsedStages() == 0)
        beginsAnotherGame = HasAnyStation();
    context.FirstMap().zones.LayFinishedWorks();
    context.game[GameInt::WasSaved] = 1;
    context.visitors.NoteAcquaintances();  // the profile of an older save names nobody
    GatherProfileBlocks();
    GatherGameBlocks();
    context.calendar.UpdatePlayTime();

    const Bytes station = context.game.GetRecord()->ToBytes();
    SaveFiles::OfStage(currentSlot).WritePlatformCopy(station);
    ++saveStep;

    int32_t& lastSavedStage = context.profile[ProfileInt::LastSavedStage];
    if (!context.stages.IsStageRecordUsed(currentSlot)) stageBeforeFirstSave = lastSavedStage;
    lastSavedStage = currentSlot;
    context.stages.WriteSummary(currentSlot, station);
    const Bytes profile = MakeProfileBytes();
    SaveFiles::OfProfile().WritePlatformCopy(profile);
    ++saveStep;

    // Nothing may lie in the way of a first one
    const bool clearsTown = refusedStages.contains(currentSlot) || stageBeforeFirstSave;
    const auto write = [=, stage = currentSlot, isAnother = beginsAnotherGame] {
        const SaveFiles stationFiles = SaveFiles::OfStage(stage), profileFiles = SaveFiles::OfProfile();
        if (isAnother)
            return SaveFiles::WriteAnotherGame({{stationFiles.GetMainFile(), station},
                                                {stationFiles.GetSecondFile(), station},
                                                {profileFiles.GetMainFile(), profile},
                                                {profileFiles.GetSecondFile(), profile}});
        if (clearsTown) SetAside(stationFiles.GetFiles());
        SaveFiles::WriteGame(stage, station, profile);
    };
    if (writing == Writing::OnWorker) {
        pendingWrite = std::async(std::launch::async, write);
        return;
    }
    write();
    EndWrite();
}

void Saves::EndWrite() {
    isFailing = false;
    refusedStages.erase(currentSlot);
    stageBeforeFirstSave.reset();
    beginsAnotherGame = false;
}

void Saves::GatherProfileBlocks() {
    const auto store = [this](ProfileBlock block, const Bytes& bytes) {
        context.profile[block] = bytes;
        ++saveStep;
    };
    for (const auto& [table, block] : ProfileSectionList(context.tables))
        store(block, WriteSection(table, StateOf::Profile));
    store(ProfileBlock::MissionTracker, ToBlock(context.meter, &StatusMeterPanel::WriteProfileState));
    store(ProfileBlock::Rewards, ToBlock(context.rewards, &RewardLists::WriteProfileEntries));
}

void Saves::GatherGameBlocks() {
    const auto store = [this](GameBlock block, const Bytes& bytes) {
        context.game[block] = bytes;
        ++saveStep;
    };
    for (const auto& [table, block] : GameSectionList(context.tables))
        store(block, WriteSection(table, StateOf::Game));
    store(GameBlock::Map, ToBlock(context.FirstMap(), &GridMap::Write));
    store(GameBlock::Trains, ToBlock(context.fleet, &TrainFleet::Write));
    store(GameBlock::History, context.history.Write());
    store(GameBlock::Crew, ToBlock(context.crew, &Crew::Write));
    store(GameBlock::StatusMeter, ToBlock(context.meter, &StatusMeterPanel::WriteGameState));
    store(GameBlock::ProjectBoard, ToBlock(context.projects, &ProjectBoard::Write));
    store(GameBlock::Rewards, ToBlock(context.rewards, &RewardLists::WriteGameEntries));
    store(GameBlock::ScriptRequests, ToBlock(context.scripts, &Scripts::WriteRequests));
    store(GameBlock::Agents, ToBlock(context.FirstMap(), WriteAgents));
    store(GameBlock::UnreadNews, ToBlock(context.unreadNews, &UnreadNews::Write));

    vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance();
    store(GameBlock::WebClient, client.IsStarted() ? client.SaveGameState() : Bytes(0));
}

void Saves::FinishWriting() {
    if (!pendingWrite.valid()) return;
    try {
        std::exchange(pendingWrite, {}).get();
        EndWrite();
    } catch (const std::exception& error) {
        ReportFailedSave(error);
    }
}

/// The profile may name a station's save only when there is one. Without any it is still a fresh one, and
/// what is stored belongs to the game before.
void Saves::ForgetFirstSave() {
    beginsAnotherGame = false;
    if (!stageBeforeFirstSave) return;
    context.stages.GetStageRecord(currentSlot)[StageInt::SaveDate] = StageSummary::NeverSaved;
    context.profile[ProfileInt::LastSavedStage] = *std::exchange(stageBeforeFirstSave, std::nullopt);
    if (context.stages.CountUsedStages() == 0) context.profile[ProfileInt::FirstSavedVersion] = -1;
}

void Saves::ReportFailedSave(const std::exception& error) {
    DebugLog::LogObject(error);
    NoteFailure();
    ForgetFirstSave();
    context.profile[ProfileText::LastSaveFailure] =
        u"step " + FormatNumber(saveStep) + u": " + Text::FromUtf8(error.what());
    WriteProfile();
}

/// Only a whole game that is saved ends a run of failures: a profile may fit where a station doesn't.
void Saves::NoteFailure() {
    if (!std::exchange(isFailing, true)) isFailureUntold = true;
}

bool Saves::TakeWriteFailure() {
    if (pendingWrite.valid() && pendingWrite.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        FinishWriting();
    return std::exchange(isFailureUntold, false);
}

}  // namespace game
