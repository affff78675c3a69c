#include "game/context/saving/SavesAside.h"

#include <algorithm>
#include <vector>

#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/SaveFiles.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/storage/files/SaveDataFile.h"

namespace game {

using vorel::Bytes;
using vorel::SaveDataFile;
using vorel::StoragePaths;
using vorel::Text;

namespace {

constexpr Text AsidePrefix = u"set-aside-";

struct KeptFile {
    Text name, asideName;
};

StoragePaths OpenFolder() {
    return StoragePaths(vorel::DataKind::Saves);
}

bool IsStored(int32_t file) {
    return SaveDataFile(SaveFileKind).GetSize(file) > 0;
}

std::vector<int32_t> ListStoredFiles() {
    std::vector<int32_t> files = ToList(SaveFiles::OfProfile().GetFiles());
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        files = Concat(files, SaveFiles::OfStage(stage).GetFiles());
    return Filter(files, IsStored);
}

/// Null: it can't be read.
Bytes ReadSave(int32_t file) {
    Bytes bytes;
    vorel::RunAndLogErrors<vorel::Error>([&] { bytes = SaveDataFile::LoadData(SaveFileKind, file); });
    return bytes;
}

bool IsSoundStation(int32_t file) {
    return !Contains(SaveFiles::OfProfile().GetFiles(), file) && IsSavedGame(ReadSave(file));
}

/// Files that are kept together get the same number.
std::vector<KeptFile> ChooseAsideNames(const std::vector<int32_t>& files) {
    const StoragePaths folder = OpenFolder();
    std::vector<Text> names =
        Map(files, [](int32_t file) { return SaveDataFile::GetFileName(SaveFileKind, file); });
    if (folder.Exists(SaveDataFile::UnfinishedName)) names.push_back(SaveDataFile::UnfinishedName);
    for (int round = 1;; ++round) {
        const std::vector<KeptFile> chosen = Map(names, [round](const Text& name) {
            return KeptFile{name, AsidePrefix + FormatNumber(round) + u"-" + name};
        });
        if (std::ranges::none_of(chosen, [&](const KeptFile& file) { return folder.Exists(file.asideName); }))
            return chosen;
    }
}

}  // namespace

bool HasAnySave() {
    return !ListStoredFiles().empty() || OpenFolder().Exists(SaveDataFile::UnfinishedName);
}

Bytes FindStation(int stage, const std::map<int32_t, Bytes>& coming) {
    for (const int32_t file : SaveFiles::OfStage(stage).GetFiles()) {
        const Bytes bytes = coming.contains(file) ? coming.at(file) : ReadSave(file);
        if (IsSavedGame(bytes)) return bytes;
    }
    return nullptr;
}

void SetSavesAside() {
    const std::vector<KeptFile> files =
        ChooseAsideNames(Filter(ListStoredFiles(), std::not_fn(IsSoundStation)));
    const StoragePaths folder = OpenFolder();
    try {
        for (const KeptFile& file : files) folder.Rename(file.name, file.asideName);
    } catch (const vorel::Error&) {
        for (const KeptFile& file : files)
            vorel::RunAndLogErrors<vorel::Error>([&] {
                if (folder.Exists(file.asideName)) folder.Rename(file.asideName, file.name);
            });
        throw;
    }
}

void CopySavesAside(std::span<const int32_t> files) {
    const StoragePaths folder = OpenFolder();
    folder.WriteTogether(Map(ChooseAsideNames(Filter(files, IsStored)), [&](const KeptFile& file) {
        return StoragePaths::NamedBytes{file.asideName, folder.ReadBytes(file.name)};
    }));
}

void NameSavedStations(const Profile& profile, const std::map<int32_t, Bytes>& coming) {
    int32_t& last = profile[ProfileInt::LastSavedStage];
    const bool isLastNamed = profile.GetStage(last)[StageInt::SaveDate] != StageSummary::NeverSaved;
    int32_t furthest = last;
    for (int stage = 0; stage < SaveSlotCount; ++stage) {
        const StageSummary summary = profile.GetStage(stage);
        const Bytes station = FindStation(stage, coming);
        if (station.IsNull()) {
            summary[StageInt::SaveDate] = StageSummary::NeverSaved;
            continue;
        }
        furthest = stage;
        if (summary[StageInt::SaveDate] == StageSummary::NeverSaved) summary.Adopt(station);
    }
    const bool isLastThere = profile.GetStage(last)[StageInt::SaveDate] != StageSummary::NeverSaved;
    if (!isLastNamed || !isLastThere) last = furthest;
}

}  // namespace game
