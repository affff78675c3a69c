#include "game/context/Saves.h"

#include <chrono>
#include <new>
#include <utility>

#include "game/context/Calendar.h"
#include "game/context/Crew.h"
#include "game/context/Formatting.h"
#include "game/context/GameContext.h"
#include "game/context/HistoryStore.h"
#include "game/context/Sections.h"
#include "game/context/Settings.h"
#include "game/context/Sheets.h"
#include "game/context/StageRecords.h"
#include "game/context/StatusMeterPanel.h"
#include "game/context/StoredArrays.h"
#include "game/data/ProjectBoard.h"
#include "game/data/RewardLists.h"
#include "game/data/Scripts.h"
#include "game/map/GridMap.h"
#include "game/map/Zones.h"
#include "game/simulation/Agent.h"
#include "game/simulation/TrainFleet.h"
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
        const Bytes bytes = MakeProfileBytes();
        SaveFiles::OfProfile().Write(bytes);
        SaveFiles::OfProfile().WritePlatformCopy(bytes);
    });
    if (!isWritten) NoteFailure();
    return isWritten;
}

Bytes Saves::MakeProfileBytes() {
    const Profile& profile = context.profile;
    if (vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance(); client.IsStarted())
        profile[ProfileBlock::WebClient] = client.SaveState();
    profile[ProfileBlock::AtlasListing] = ToBlock(vorel::TextureAtlas::Instance(), WriteAtlasListing);
    if (profile[ProfileInt::FirstSavedVersion] == -1) profile[ProfileInt::FirstSavedVersion] = DataVersion;
    return profile.GetRecord()->ToBytes();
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
    context.FirstMap().zones.LayFinishedWorks();
    context.game[GameInt::WasSaved] = 1;
    GatherProfileBlocks();
    GatherGameBlocks();
    context.calendar.UpdatePlayTime();

    const SaveFiles stationFiles = SaveFiles::OfStage(currentSlot), profileFiles = SaveFiles::OfProfile();
    const Bytes station = context.game.GetRecord()->ToBytes();
    if (writing == Writing::Now) stationFiles.Write(station);
    stationFiles.WritePlatformCopy(station);
    ++saveStep;

    int32_t& lastSavedStage = context.profile[ProfileInt::LastSavedStage];
    if (writing == Writing::OnWorker && !context.stages.IsStageRecordUsed(currentSlot))
        stageBeforeFirstSave = lastSavedStage;
    lastSavedStage = currentSlot;
    context.stages.WriteSummary(currentSlot);
    const Bytes profile = MakeProfileBytes();
    profileFiles.WritePlatformCopy(profile);
    ++saveStep;

    if (writing == Writing::Now) {
        profileFiles.Write(profile);
        isFailing = false;
        return;
    }
    pendingWrite = std::async(std::launch::async, [=] {
        stationFiles.Write(station);
        profileFiles.Write(profile);
    });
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

    vorel::WebResourceClient& client = vorel::WebResourceClient::GetInstance();
    store(GameBlock::WebClient, client.IsStarted() ? client.SaveGameState() : Bytes(0));
}

void Saves::FinishWriting() {
    if (!pendingWrite.valid()) return;
    try {
        std::exchange(pendingWrite, {}).get();
        isFailing = false;
        stageBeforeFirstSave.reset();
    } catch (const std::exception& error) {
        ReportFailedSave(error);
    }
}

/// The profile may name a station's save only when there is one.
void Saves::ForgetFirstSave() {
    if (!stageBeforeFirstSave) return;
    context.stages.GetStageRecord(currentSlot)[StageInt::SaveDate] = StageSummary::NeverSaved;
    context.profile[ProfileInt::LastSavedStage] = *std::exchange(stageBeforeFirstSave, std::nullopt);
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
