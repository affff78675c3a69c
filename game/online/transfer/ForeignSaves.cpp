/*
 * Checks saves that come from elsewhere, tries them out and puts them in place of the player's.
 * CanContinue comes before ReplaceSaves: it loads the profile and each station into the context,
 * then brings the own profile back. ReplaceSaves writes the files first and changes the profile in
 * use only after that has succeeded.
 */
#include "game/online/transfer/ForeignSaves.h"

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
    // Done after success and failure alike, since the trial leaves a foreign profile, and perhaps
    // a foreign station, in the context.
    context.saves.EndGame();
    context.profile = own;
    return canContinue;
}

bool ReplaceSaves(GameContext& context, ForeignSaves files) {
    // A write of the old game that is still under way could otherwise land on top of the new
    // files.
    context.saves.FinishWriting();
    const SaveFiles profileFiles = SaveFiles::OfProfile();
    Profile newProfile;
    newProfile.Install(Profile::Parse(files.at(profileFiles.GetMainFile())));
    NameSavedStations(newProfile,
                      [&](int32_t file) { return files.contains(file) ? files.at(file) : Bytes(0); });
    // Turned into bytes only after the stations were named, so that both copies and the profile
    // loaded below agree.
    const Bytes profile = newProfile.GetRecord()->ToBytes();
    files[profileFiles.GetMainFile()] = files[profileFiles.GetSecondFile()] = profile;
    if (!vorel::RunAndLogErrors<vorel::Error>([&] { SaveFiles::WriteAnotherGame(files); })) return false;

    // Else the next write would bring the old ones back
    vorel::WebResourceClient::GetInstance().ClearStarted();
    context.saves.LoadProfile(profile);
    return true;
}

bool ReplaceFirstStation(GameContext& context, const Bytes& station) {
    // LoadProfile below reads the profile from the disk again, so what has changed in memory must
    // be stored first.
    context.saves.StoreProfile();
    const int32_t file = SaveFiles::OfStage(0).GetMainFile();
    if (!vorel::RunAndLogErrors<vorel::Error>([&] { SaveDataFile::SaveData(SaveFileKind, file, station); }))
        return false;
    context.saves.LoadProfile();  // takes it in, as it does when the player has put one there
    return true;
}

}  // namespace game
