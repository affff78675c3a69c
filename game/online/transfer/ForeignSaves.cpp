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

using Files = std::map<int32_t, Bytes>;

/// False: that failed, and none was replaced.
bool Replace(const Files& files) {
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

bool ReplaceSaves(GameContext& context, Files files) {
    context.saves.FinishWriting();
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
