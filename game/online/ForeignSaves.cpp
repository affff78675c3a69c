/*
 * Checks saves that came from elsewhere and puts them in place of the player's own. ReplaceSaves
 * takes a whole set: it adjusts the profile, writes the files as one bundle and then loads that
 * profile. ReplaceFirstStation takes a single station and brings the profile in use into line with
 * it. Both call FinishWriting before they write, so that a write still under way can't land on top
 * of the new files.
 */
#include "game/online/ForeignSaves.h"

#include <algorithm>
#include <array>

#include "game/context/CollectionUtil.h"
#include "game/context/DataFile.h"
#include "game/context/GameContext.h"
#include "game/context/Records.h"
#include "game/context/Saves.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::Bytes;
using vorel::SaveDataFile;

namespace game {
namespace {

using Files = std::map<int32_t, Bytes>;

std::array<int32_t, 3> ListCopies(const SaveFiles& files) {
    return {files.GetMainFile(), files.GetSecondFile(), files.GetBackupFile()};
}

bool HoldsWithoutError(auto condition) {
    try {
        return condition();
    } catch (const vorel::Error&) {
        return false;
    }
}

// One readable copy of the three is enough. A coming file is judged in place of the stored one,
// which it will replace; a stored one that can't be loaded counts as no save.
bool WillHaveSave(int stage, const Files& coming) {
    return std::ranges::any_of(ListCopies(SaveFiles::OfStage(stage)), [&](int32_t file) {
        if (coming.contains(file)) return IsSavedGame(coming.at(file));
        return HoldsWithoutError([&] { return IsSavedGame(SaveDataFile::LoadData(SaveFileKind, file)); });
    });
}

/// A station that the profile counts as saved can't be begun, so it must not name one that is gone.
Bytes WithoutLostStations(const Bytes& bytes, const Files& coming) {
    Profile profile;
    profile.Install(Profile::Parse(bytes));
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        if (!WillHaveSave(stage, coming))
            profile.GetStage(stage)[StageInt::SaveDate] = StageSummary::NeverSaved;
    return profile.GetRecord()->ToBytes();
}

void WriteTogether(const Files& files) {
    vorel::ByteArrayOutputStream bundle;
    bundle.WriteByte(static_cast<int32_t>(vorel::BundleForm::Plain));
    for (const auto& [file, bytes] : files) {
        vorel::BinarySerializer::WriteInt32(bundle, file);
        vorel::BinarySerializer::WriteByteArray(bundle, bytes);
    }
    SaveDataFile::ImportAll(bundle.ToByteArray());
}

}  // namespace

bool FitsSaveFile(int32_t file, const Bytes& bytes) {
    const bool isOfProfile = Contains(ListCopies(SaveFiles::OfProfile()), file);
    return isOfProfile ? IsProfile(bytes) : IsSavedGame(bytes);
}

void ReplaceSaves(GameContext& context, Files files) {
    context.saves.FinishWriting();
    const SaveFiles profileFiles = SaveFiles::OfProfile();
    // Without the main profile file `at` throws here, before a file of the set is written. The
    // main and second copies then get the same adjusted bytes, whatever the set held for the
    // second.
    const Bytes profile = WithoutLostStations(files.at(profileFiles.GetMainFile()), files);
    files[profileFiles.GetMainFile()] = files[profileFiles.GetSecondFile()] = profile;
    WriteTogether(files);

    // Else the next write would bring the old ones back
    vorel::WebResourceClient::GetInstance().ClearStarted();
    context.saves.LoadProfile(profile);
}

void ReplaceFirstStation(GameContext& context, const Bytes& station) {
    GameRecord game;
    // Parsed before the station is written, and needed again below for its name.
    game.Install(GameRecord::Parse(station));
    context.saves.FinishWriting();
    SaveFiles::OfStage(0).Write(station);

    const StageSummary summary = context.profile.GetStage(0);
    // The profile must count the stage as saved: a date below 1 becomes 1, while one of 37 stays.
    // The summary writes through to the profile, which StoreProfile then saves.
    summary[StageInt::SaveDate] = std::max(summary[StageInt::SaveDate], 1);
    summary[StageText::StationName] = game[GameText::StationName];
    context.saves.StoreProfile();
}

}  // namespace game
