#include "game/online/transfer/ForeignSaves.h"

#include <ranges>

#include "game/context/GameContext.h"
#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/values/CollectionUtil.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/SaveDataFile.h"

using vorel::Bytes;
using vorel::SaveDataFile;

namespace game {
namespace {

/// False: that failed, and none was replaced.
bool Replace(const ForeignSaves& files) {
    return vorel::RunAndLogErrors<vorel::Error>([&] {
        CopySavesAside(ToList(std::views::keys(files)));
        SaveDataFile::SaveTogether(Map(files, [](const auto& file) {
            return SaveDataFile::Record{{file.first}, file.second};
        }));
    });
}

}  // namespace

bool FitsSaveFile(int32_t file, const Bytes& bytes) {
    const bool isOfProfile = Contains(SaveFiles::OfProfile().GetFiles(), file);
    return isOfProfile ? IsProfile(bytes) : IsSavedGame(bytes);
}

bool CanContinue(GameContext& context, const ForeignSaves& files) {
    const Profile own = context.profile;
    const bool canContinue = vorel::RunAndLogErrors([&] {
        context.saves.LoadProfile(files.at(SaveFiles::OfProfile().GetMainFile()));
        for (int stage = 0; stage < SaveSlotCount; ++stage) {
            const auto station = files.find(SaveFiles::OfStage(stage).GetMainFile());
            if (station != files.end()) context.saves.LoadGame(stage, station->second);
        }
    });
    context.saves.EndGame();
    context.profile = own;
    return canContinue;
}

bool ReplaceSaves(GameContext& context, ForeignSaves files) {
    context.saves.FinishWriting();
    for (int32_t file = 0, count = SaveDataFile(SaveFileKind).GetCount(); file < count; ++file)
        files.try_emplace(file, Bytes(0));
    const SaveFiles profileFiles = SaveFiles::OfProfile();
    Profile newProfile;
    newProfile.Install(Profile::Parse(files.at(profileFiles.GetMainFile())));
    NameSavedStations(newProfile, files);
    const Bytes profile = newProfile.GetRecord()->ToBytes();
    files[profileFiles.GetMainFile()] = files[profileFiles.GetSecondFile()] = profile;
    if (!Replace(files)) return false;

    // Else the next write would bring the old ones back
    vorel::WebResourceClient::GetInstance().ClearStarted();
    context.saves.LoadProfile(profile);
    return true;
}

bool ReplaceFirstStation(GameContext& context, const Bytes& station) {
    context.saves.FinishWriting();
    const SaveFiles files = SaveFiles::OfStage(0);
    if (!Replace({{files.GetMainFile(), station}, {files.GetSecondFile(), station}})) return false;

    context.profile.GetStage(0).Adopt(station);
    context.saves.StoreProfile();
    return true;
}

}  // namespace game
